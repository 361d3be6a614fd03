#pragma once

#include <set>

#include "host/node.h"

namespace host {

// Channels of the standard material.
namespace material_channel {
inline constexpr int32_t kColour = 0;
inline constexpr int32_t kLuminance = 1;
inline constexpr int32_t kTransparency = 2;
inline constexpr int32_t kReflection = 3;
}  // namespace material_channel

class Material : public Node, public Listed<Material> {
 public:
  bool IsA(int32_t type) const override { return type == Type() || type == type::kBaseMaterial; }

  // Colour and reflection are on in a new one.
  bool IsChannelOn(int32_t channel) const { return channels_.contains(channel); }
  void SetChannel(int32_t channel, bool on);

  // Tells the host that values or shaders changed, so pictures of the material are made anew.
  void Update();

 private:
  friend class NodeFactory;
  explicit Material(int32_t type) : Node(type) {}
  uint32_t HierarchyChangesOf(uint32_t) const override { return hierarchy_change::kMaterial; }
  void CopyOwnValues(Node& target) const override;
  void WriteOwnValues(SequentialFile& file) const override;
  void ReadOwnValues(SequentialFile& file) override;

  std::set<int32_t> channels_{material_channel::kColour, material_channel::kReflection};
};

class Shader : public Node, public Listed<Shader> {
 private:
  friend class NodeFactory;
  explicit Shader(int32_t type) : Node(type) {}
  uint32_t HierarchyChangesOf(uint32_t) const override { return hierarchy_change::kMaterial; }
};

// None when the type is not known or the host refuses it. A copy takes its shaders along, and the links of
// the copied material point at the copied shaders.
std::unique_ptr<Material> NewMaterial(int32_t type = type::kStandardMaterial);
std::unique_ptr<Material> CopyOf(const Material& material, Copy copy = Copy::kForUser);
std::unique_ptr<Shader> NewShader(int32_t type);
std::unique_ptr<Shader> CopyOf(const Shader& shader, Copy copy = Copy::kForUser);

}  // namespace host
