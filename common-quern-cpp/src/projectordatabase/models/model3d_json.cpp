#include "projectordatabase/models/model3d_json.h"

#include <cmath>
#include <cstdint>
#include <nlohmann/json.hpp>
#include <optional>

#include "projectordatabase/models/json_values.h"

namespace quern {
namespace {

using Json = nlohmann::json;

constexpr std::size_t kMaxVertices = 2'000'000;
constexpr std::size_t kMaxFaces = 4'000'000;
constexpr std::int32_t kMaxMaterials = 4096;

const Json* ArrayMember(const Json& object, const char* key) {
  const Json* member = JsonMember(&object, key);
  return member && member->is_array() ? member : nullptr;
}

const Json* Entry(const Json* array, std::size_t position) {
  return array && array->is_array() && position < array->size() ? &(*array)[position] : nullptr;
}

ModelPoint ReadTransform(const Json& object, const char* part, double fallback) {
  const Json* transform = JsonMember(JsonMember(&object, "transform"), part);
  return {JsonToDouble(JsonMember(transform, "x"), fallback),
          JsonToDouble(JsonMember(transform, "y"), fallback),
          JsonToDouble(JsonMember(transform, "z"), fallback)};
}

// Reads the meshes of one document into a single one.
class MeshReader {
 public:
  MeshReader(const Json& meshes, ParsedModel3D& model) : meshes_(meshes), model_(model) {}

  void Read() {
    bases_.resize(meshes_.size());
    for (std::size_t mesh = 0; mesh < meshes_.size() && !Full(); ++mesh) ReadVertices(mesh);
    ReadUvs();
    for (std::size_t mesh = 0; mesh < meshes_.size(); ++mesh) {
      if (bases_[mesh]) ReadFaces(meshes_[mesh], *bases_[mesh]);
    }
    if (!model_.face_materials.empty()) model_.face_materials.resize(model_.faces.size(), -1);
  }

 private:
  bool Full() const { return model_.vertices.size() >= kMaxVertices; }

  void ReadVertices(std::size_t mesh) {
    const Json* vertices = ArrayMember(meshes_[mesh], "vertices");
    if (!vertices || vertices->empty()) return;
    bases_[mesh] = static_cast<std::int64_t>(model_.vertices.size());
    const ModelPoint scale = ReadTransform(meshes_[mesh], "scale", 1);
    const ModelPoint position = ReadTransform(meshes_[mesh], "position", 0);
    for (const Json& vertex : *vertices) {
      if (Full()) return;
      // The exporter turns the positions of meshes by a quarter about y, but not their vertices.
      model_.vertices.push_back({JsonToDouble(Entry(&vertex, 0), 0) * std::abs(scale[0]) - position[2],
                                 JsonToDouble(Entry(&vertex, 1), 0) * std::abs(scale[1]) + position[1],
                                 JsonToDouble(Entry(&vertex, 2), 0) * std::abs(scale[2]) + position[0]});
    }
  }

  // The UVs of all meshes form one list. Unless it is as long as the list of vertices, it is of no use.
  void ReadUvs() {
    const std::size_t wanted = model_.vertices.size();
    model_.uvs.reserve(wanted);
    for (const Json& mesh : meshes_) {
      const Json* uvs = ArrayMember(mesh, "uvs");
      if (!uvs) continue;
      for (const Json& uv : *uvs) {
        if (model_.uvs.size() == wanted) return;
        model_.uvs.push_back({JsonToDouble(Entry(&uv, 0), 0), JsonToDouble(Entry(&uv, 1), 0)});
      }
    }
    if (model_.uvs.size() != wanted) model_.uvs = std::vector<ModelUv>();  // "{}" would keep the memory
  }

  // The vertex that an entry of a face names, if there is one.
  std::optional<std::int32_t> Corner(const Json& face, std::size_t entry, std::int64_t base) const {
    const std::int64_t vertex = base + JsonToInt(Entry(&face, entry), 0);
    if (vertex < 0 || vertex >= static_cast<std::int64_t>(model_.vertices.size())) return std::nullopt;
    return static_cast<std::int32_t>(vertex);
  }

  void ReadFaces(const Json& mesh, std::int64_t base) {
    const Json* faces = ArrayMember(mesh, "faces");
    if (!faces) return;
    const Json* materials = ArrayMember(mesh, "face_materials");
    for (std::size_t i = 0; i < faces->size() && model_.faces.size() < kMaxFaces; ++i) {
      const Json& face = (*faces)[i];
      const auto a = Corner(face, 0, base), b = Corner(face, 1, base), c = Corner(face, 2, base);
      if (!a || !b || !c) continue;
      const Json* fourth = Entry(&face, 3);
      const auto d = fourth && !fourth->is_null() ? Corner(face, 3, base) : std::nullopt;
      model_.faces.push_back({*a, *b, *c, d.value_or(-1)});
      if (!materials) continue;
      model_.face_materials.resize(model_.faces.size() - 1, -1);
      model_.face_materials.push_back(JsonToInt(Entry(materials, i), -1));
    }
  }

  const Json& meshes_;
  ParsedModel3D& model_;
  std::vector<std::optional<std::int64_t>> bases_;  // of each mesh: the position of its first vertex
};

void ReadMaterials(const Json& materials, std::vector<std::string>& names) {
  for (const Json& material : materials) {
    const std::int32_t index = JsonToInt(JsonMember(&material, "index"), -1);
    const Json* name = JsonMember(&material, "name");
    // An element that isn't an object has neither member.
    if (index < 0 || index >= kMaxMaterials || !name || !name->is_string()) continue;
    if (names.size() <= static_cast<std::size_t>(index)) names.resize(index + 1);
    names[index] = name->get<std::string>();
  }
}

void ReadNodePoints(const Json& nodes, ParsedModel3D& model) {
  for (const Json& node : nodes) {
    const Json* name = JsonMember(&node, "name");
    if (!name) continue;
    NodePoint* point = nullptr;
    if (*name == "BoxOrigin") point = &model.box_origin;
    if (*name == "Dir" || *name == "Direction_Projection") point = &model.direction_point;
    if (point && !point->found) *point = {true, ReadTransform(node, "position", 0)};
  }
}

}  // namespace

std::unique_ptr<ParsedModel3D> ParseModel3DText(std::string_view text) {
  const Json document = Json::parse(text, nullptr, false);
  auto model = std::make_unique<ParsedModel3D>();
  const Json* format = JsonMember(&document, "format");
  if (format && *format == kProceduralPresetFormat) {
    model->procedural = ParseProceduralBodyPreset(text, model->preset);
    return model->procedural ? std::move(model) : nullptr;
  }

  if (const Json* meshes = ArrayMember(document, "meshes")) MeshReader(*meshes, *model).Read();
  if (const Json* materials = ArrayMember(document, "materials"))
    ReadMaterials(*materials, model->material_names);
  if (const Json* nodes = ArrayMember(document, "nodes")) ReadNodePoints(*nodes, *model);
  const bool usable = !model->vertices.empty() || model->box_origin.found || model->direction_point.found;
  return usable ? std::move(model) : nullptr;
}

}  // namespace quern
