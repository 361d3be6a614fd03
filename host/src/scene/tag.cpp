/*
 * Lets a tag find its object, links a texture tag to a material through the tag's data, and
 * handles the per-polygon lists of UvwTag and SelectionTag. Those lists are members beside the
 * data, so both classes copy, write and read them themselves. Writing puts the count first,
 * because reading sizes the list from it before filling it in the same order.
 */
#include "host/tag.h"

#include <algorithm>

#include "host/material.h"
#include "host/object.h"
#include "host/sequential_file.h"

namespace host {

Object* Tag::GetObject() const {
  return static_cast<Object*>(Owner());
}

Material* TextureTag::GetMaterial() const {
  return Data().GetLink(param::kTextureMaterial).ResolveAs<Material>(GetDocument());
}

void TextureTag::SetMaterial(const Material* material) {
  Data().Set(param::kTextureMaterial, Link(material));
}

// The cast is unchecked, so the target has to be a UvwTag.
void UvwTag::CopyOwnValues(Node& target) const {
  static_cast<UvwTag&>(target).corners_ = corners_;
}

void UvwTag::WriteOwnValues(SequentialFile& file) const {
  file.Write(static_cast<int64_t>(corners_.size()));
  for (const auto& polygon : corners_) {
    for (const Vector& corner : polygon) file.Write(corner);
  }
}

void UvwTag::ReadOwnValues(SequentialFile& file) {
  corners_.resize(file.ReadCount());
  for (auto& polygon : corners_) {
    for (Vector& corner : polygon) corner = file.Read<Vector>();
  }
}

// The list grows only to switch a polygon on. With 3 entries, Select(5, true) makes 6 and leaves 3
// and 4 off, while Select(5, false) changes nothing.
void SelectionTag::Select(size_t polygon, bool on) {
  if (polygon >= selected_.size()) {
    if (!on) return;
    selected_.resize(polygon + 1);
  }
  selected_[polygon] = on;
}

size_t SelectionTag::Count() const {
  return static_cast<size_t>(std::count(selected_.begin(), selected_.end(), true));
}

void SelectionTag::CopyOwnValues(Node& target) const {
  static_cast<SelectionTag&>(target).selected_ = selected_;
}

void SelectionTag::WriteOwnValues(SequentialFile& file) const {
  file.Write(static_cast<int64_t>(selected_.size()));
  for (bool selected : selected_) file.Write(selected);
}

void SelectionTag::ReadOwnValues(SequentialFile& file) {
  selected_.resize(file.ReadCount());
  for (auto selected : selected_) selected = file.Read<bool>();
}

}  // namespace host
