/*
 * Reads the description of a set of elements from an indented text and answers questions about it.
 * Load fetches a file from the folder set beforehand and hands it to LoadText, which takes one
 * element per line through ReadElement and finds its parent from the indentation. Elements refer
 * to their parents by id, and FindVisible climbs these ids to see whether something above is
 * hidden.
 */
#include "host/description.h"
#include "headless/program.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "host/location.h"
#include "value_text.h"

namespace host {
namespace {

// The path is never destroyed, so it can still be used while other statics are being torn down.
std::filesystem::path& Folder() {
  static auto& folder = *new std::filesystem::path;
  return folder;
}

// 0: none.
int32_t FlagCalled(std::string_view word) {
  return word == "hidden"     ? element::kHidden
         : word == "readonly" ? element::kReadOnly
         : word == "summary"  ? element::kInSummary
                              : 0;
}

std::string FixedText(double value, int decimals) {
  // The largest double has 309 digits before the point, so there is room for these, a sign and a
  // few decimals.
  std::array<char, 400> text;
  const auto end = std::to_chars(text.begin(), text.end(), value, std::chars_format::fixed, decimals).ptr;
  return {text.begin(), end};
}

// A line without its indentation.
bool ReadElement(std::string_view line, DescriptionElement& element) {
  // A line such as: length 12 "Width" hidden columns=2 3="Wide" gives kind, id and name, then a
  // flag, a setting and a choice numbered 3.
  TextReader in(line);
  element.kind = in.Word();
  element.id = in.Integer<int32_t>();
  std::string name = in.Quoted();
  element.settings.Set(element::kShortName, name);
  element.settings.Set(element::kName, std::move(name));
  while (!in.AtEnd()) {
    const std::string_view word = in.Word();
    if (const int32_t flag = FlagCalled(word)) {
      element.settings.Set(flag, true);
      continue;
    }
    in.Expect('=');
    int32_t choice = 0;
    // A word that is a number throughout names a choice. The empty word is ruled out because
    // parsing it also stops at its end.
    if (std::from_chars(word.begin(), word.end(), choice).ptr == word.end() && !word.empty()) {
      element.choices.emplace_back(choice, in.Quoted());
    } else if (word == "columns") {
      element.settings.Set(element::kColumns, in.Integer<int32_t>());
    } else if (word == "data") {
      element.data_type = in.Word();
    } else if (word == "gui") {
      element.gui = in.Word();
    } else {
      in.Fail("unknown setting");
    }
  }
  return !in.HasFailed();
}

}  // namespace

std::string ReadableText(const DescriptionElement& element, const Value& value) {
  if (element.kind == "text") return AsText(value);
  // A length of 250 reads as "2.50 m", and a percent value of 0.5 as "50.0 %".
  if (element.kind == "length") return FixedText(AsReal(value) / 100, 2) + " m";
  if (element.kind == "percent") return FixedText(AsReal(value) * 100, 1) + " %";
  return FixedText(AsReal(value), element.kind == "int" ? 0 : 3);
}

void SetDescriptionFolder(const std::filesystem::path& folder) {
  Folder() = folder;
}

bool Description::Load(const std::string& resource) {
  const auto bytes = ReadFile(Folder() / (resource + ".txt"));
  return bytes && LoadText({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
}

bool Description::LoadText(std::string_view text) {
  std::vector<int32_t> groups;  // those that the current line is in
  while (!text.empty()) {
    const size_t end = std::min(text.find('\n'), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    // Counting "\r" as blank lets empty lines of files with Windows line ends be skipped.
    const size_t indent = line.find_first_not_of(" \r");
    if (indent == std::string_view::npos || line[indent] == '#') continue;
    DescriptionElement element;
    // A line may be at most one level deeper than the one before it. Two spaces make a level, and
    // an odd space is ignored.
    if (indent / 2 > groups.size() || !ReadElement(line.substr(indent), element)) return false;
    // Cutting the list back leaves the ancestors of this line. With indents 0, 2, 4, 2, the last
    // line drops the second and third ids and gets the first as its parent.
    groups.resize(indent / 2);
    if (!groups.empty()) element.parent = groups.back();
    groups.push_back(element.id);
    elements_.push_back(std::move(element));
  }
  loaded_ = true;
  return true;
}

DescriptionElement* Description::Find(int32_t id) {
  const auto found =
      std::find_if(elements_.begin(), elements_.end(), [&](const auto& element) { return element.id == id; });
  return found == elements_.end() ? nullptr : &*found;
}

const DescriptionElement* Description::FindVisible(int32_t id) {
  const DescriptionElement* const found = Find(id);
  // A parent of 0 marks the top. A chain that leads to an unknown id counts as not visible.
  for (const DescriptionElement* element = found; element; element = Find(element->parent)) {
    if (element->IsHidden()) return nullptr;
    if (element->parent == 0) return found;
  }
  return nullptr;
}

DescriptionElement& Description::Add(DescriptionElement element) {
  return elements_.emplace_back(std::move(element));
}

void Description::Hide(int32_t id, bool hidden) {
  if (DescriptionElement* element = Find(id)) element->settings.Set(element::kHidden, hidden);
}

}  // namespace host
