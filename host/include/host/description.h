// The attribute page of a node, as data: what elements there are, and how each is shown.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "host/container.h"

namespace host {

// Keys of an element's settings.
namespace element {
inline constexpr int32_t kName = 1;
inline constexpr int32_t kShortName = 2;
inline constexpr int32_t kAnimatable = 10;
inline constexpr int32_t kHidden = 15;
inline constexpr int32_t kInSummary = 16;  // worth reading where a scene is only listed
inline constexpr int32_t kReadOnly = 17;   // a result
inline constexpr int32_t kColumns = 22;
inline constexpr int32_t kScaleHorizontally = 30;
inline constexpr int32_t kIconOn = 1000;
inline constexpr int32_t kIconOff = 1001;
}  // namespace element

struct DescriptionElement {
  int32_t id = 0;
  int32_t parent = 0;  // the id of a group; 0 at the top
  // "group", "separator", "button", "bool", "int", "real", "length", "angle", "percent", "colour", "vector",
  // "text", "file", "link", "gradient", "choice" or "custom".
  std::string kind;
  Container settings;
  std::vector<std::pair<int32_t, std::string>> choices;
  // Of a custom element, by the symbols that they were registered with: its type, and what shows it.
  std::string data_type;
  std::string gui;

  bool IsHidden() const { return settings.GetBool(element::kHidden); }
  std::string Name() const { return settings.GetText(element::kName); }
};

// A value of the element as people read it: lengths in metres, shares in percent.
std::string ReadableText(const DescriptionElement& element, const Value& value);

class Description {
 public:
  // Adds what the resource says. Each line of it is an element, indented by two blanks more than its group:
  // its kind, its id and its name in quotes, then choices as 2="Distance", `hidden`, `readonly`, `summary`,
  // columns=2, and for a custom one data=TYPE and gui=GUI. "#" starts a comment line. False when there is no
  // such resource or a line makes no sense.
  bool Load(const std::string& resource);
  bool LoadText(std::string_view text);
  // Something was loaded.
  bool IsLoaded() const { return loaded_; }

  DescriptionElement* Find(int32_t id);
  // None for an element that is hidden, or in a hidden group, or not there.
  const DescriptionElement* FindVisible(int32_t id);
  DescriptionElement& Add(DescriptionElement element);
  // An element that doesn't exist is skipped.
  void Hide(int32_t id, bool hidden = true);

  const std::vector<DescriptionElement>& Elements() const { return elements_; }

 private:
  std::vector<DescriptionElement> elements_;
  bool loaded_ = false;
};

}  // namespace host
