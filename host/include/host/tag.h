#pragma once

#include <array>
#include <vector>

#include "host/node.h"

namespace host {

class Material;

class Tag : public Node, public Listed<Tag> {
 public:
  Object* GetObject() const;

 protected:
  friend class NodeFactory;
  explicit Tag(int32_t type) : Node(type) {}
};

// Where the material goes is in the parameters param::kTexture*.
class TextureTag final : public Tag {
 public:
  // None when it was deleted, or when the tag is in no document.
  Material* GetMaterial() const;
  void SetMaterial(const Material* material);

 private:
  friend class NodeFactory;
  TextureTag() : Tag(type::kTextureTag) {}
};

// Texture coordinates: one for each corner of each polygon.
class UvwTag final : public Tag {
 public:
  std::vector<std::array<Vector, 4>>& Corners() { return corners_; }
  const std::vector<std::array<Vector, 4>>& Corners() const { return corners_; }

 private:
  friend class NodeFactory;
  UvwTag() : Tag(type::kUvwTag) {}
  void CopyOwnValues(Node& target) const override;
  void WriteOwnValues(SequentialFile& file) const override;
  void ReadOwnValues(SequentialFile& file) override;

  std::vector<std::array<Vector, 4>> corners_;
};

// Some of the polygons of its object, under the tag's name.
class SelectionTag final : public Tag {
 public:
  void Select(size_t polygon, bool on = true);
  bool Contains(size_t polygon) const { return polygon < selected_.size() && selected_[polygon]; }
  size_t Count() const;
  void Clear() { selected_.clear(); }
  // Up to the highest polygon that was ever selected.
  const std::vector<bool>& Polygons() const { return selected_; }

 private:
  friend class NodeFactory;
  SelectionTag() : Tag(type::kSelectionTag) {}
  void CopyOwnValues(Node& target) const override;
  void WriteOwnValues(SequentialFile& file) const override;
  void ReadOwnValues(SequentialFile& file) override;

  std::vector<bool> selected_;
};

// The general form creates any type; none when it is refused.
std::unique_ptr<Tag> NewTag(int32_t type);
std::unique_ptr<TextureTag> NewTextureTag(const Material* material);
std::unique_ptr<UvwTag> NewUvwTag(size_t polygons);
std::unique_ptr<SelectionTag> NewSelectionTag(std::string name);
std::unique_ptr<Tag> CopyOf(const Tag& tag, Copy copy = Copy::kForUser);

}  // namespace host
