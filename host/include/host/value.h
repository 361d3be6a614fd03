// What a container holds under a number, and a parameter of a node is.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <variant>

#include "host/math.h"

namespace host {

class Container;
class Document;
class Node;
class SequentialFile;

// The identity of a node that is stored with the scene. All zero: none.
using Marker = std::array<uint8_t, 16>;

struct FileName {
  std::string path;  // UTF-8
  friend bool operator==(const FileName&, const FileName&) = default;
};

// A weak reference to a node. It can outlive its target, and finds the node of the same identity in
// whatever document it is asked for: the original in the scene, its counterpart in a copy for rendering.
class Link {
 public:
  Link() = default;
  Link(const Node* target);

  // None when the document is none or does not hold the target.
  Node* Resolve(const Document* document) const;
  template <typename T>
  T* ResolveAs(const Document* document) const {
    return dynamic_cast<T*>(Resolve(document));
  }

  const Marker& Target() const { return target_; }
  static Link To(const Marker& marker);

  friend bool operator==(const Link&, const Link&) = default;

 private:
  Marker target_{};
};

// Data of a type that a plug-in (or the host: the gradient) adds. Once inside a value it is shared and no
// longer changes: to edit it, copy it, change the copy and set that.
class CustomData {
 public:
  virtual ~CustomData() = default;
  virtual int TypeId() const = 0;
  // Below, equal to or above zero. Only ever called with data of the same type.
  virtual int Compare(const CustomData& other) const = 0;
  virtual bool Write(SequentialFile& file) const = 0;
  virtual bool Read(SequentialFile& file, int level) = 0;
};

// A shared, unchanging T that compares by content. Never empty.
template <typename T>
class Shared {
 public:
  explicit Shared(std::shared_ptr<const T> content) : content_(std::move(content)) {}
  const T& operator*() const { return *content_; }
  const T* operator->() const { return content_.get(); }
  const std::shared_ptr<const T>& Pointer() const { return content_; }

 private:
  std::shared_ptr<const T> content_;
};
bool operator==(const Shared<Container>& a, const Shared<Container>& b);
bool operator==(const Shared<CustomData>& a, const Shared<CustomData>& b);

// std::monostate: there is no value.
using Value = std::variant<std::monostate, bool, int32_t, int64_t, double, Vector, std::string, FileName,
                           Link, Shared<Container>, Shared<CustomData>>;

Value MakeValue(Container container);
template <typename T>
requires std::is_base_of_v<CustomData, T> Value MakeValue(T data) {
  return Shared<CustomData>(std::make_shared<const T>(std::move(data)));
}

// Truth values, integers and reals stand in for each other; a value of any other type gives the fallback.
// A real is cut towards zero and kept within the integer's range.
bool AsBool(const Value& value, bool fallback = false);
int32_t AsInt(const Value& value, int32_t fallback = 0);
int64_t AsInt64(const Value& value, int64_t fallback = 0);
double AsReal(const Value& value, double fallback = 0);
Vector AsVector(const Value& value, const Vector& fallback = {});
std::string AsText(const Value& value, const std::string& fallback = {});
std::string AsFileName(const Value& value, const std::string& fallback = {});
Link AsLink(const Value& value);
template <typename T>
std::shared_ptr<const T> AsCustom(const Value& value) {
  const auto* custom = std::get_if<Shared<CustomData>>(&value);
  return custom ? std::dynamic_pointer_cast<const T>(custom->Pointer()) : nullptr;
}

}  // namespace host
