// The materials that the module makes, and putting them on objects.
//
// They belong to the document and are found there by their names, so that everything alike shares one. Only
// the main thread can make or change one; on others what isn't there yet is null.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry/vector3d.h"
#include "host/document.h"
#include "projectordatabase/records/slot_face_group.h"

namespace halvo {

constexpr std::int32_t kDbTextureShaderType = 1069828;
namespace db_texture_param {
constexpr std::int32_t kTexture = 1000;  // of the catalogue
constexpr std::int32_t kAlbedo = 1001;
constexpr std::int32_t kTint = 1002;
// With a body width the shader draws a casing instead. Metres.
constexpr std::int32_t kBodyWidth = 1003;
constexpr std::int32_t kBodyHeight = 1004;
constexpr std::int32_t kBodyDepth = 1005;
constexpr std::int32_t kLensX = 1006;
constexpr std::int32_t kLensY = 1007;
constexpr std::int32_t kLensDiameter = 1008;
constexpr std::int32_t kUnbranded = 1009;
}  // namespace db_texture_param

// In the container of such a material: what it is for.
constexpr std::int32_t kMaterialMark = 1070099;
namespace material_mark {
constexpr std::int32_t kBody = 1;    // of a projector of the catalogue, and of a casing
constexpr std::int32_t kOther = 2;   // any other that the catalogue describes
constexpr std::int32_t kLensOn = 3;  // the lit lens of one projector
}  // namespace material_mark

// In the container of a material that belongs to one projector: a link to it.
constexpr std::int32_t kMaterialOwner = 1067157;

// Parameters of a standard material that the host's own headers don't name.
namespace material_param {
constexpr std::int32_t kPreviewSize = 500;  // a power of two: 11 for 2048 pixels
constexpr std::int32_t kOwnPreview = 504;
constexpr std::int32_t kRefraction = 1005;
constexpr std::int32_t kTransparencyBrightness = 2401;
constexpr std::int32_t kTransparencyMode = 2403;
constexpr std::int32_t kLuminanceBrightness = 2301;
constexpr std::int32_t kLuminanceMix = 2302;
constexpr std::int32_t kLuminanceMixMode = 2303;
}  // namespace material_param

// A material of the current catalogue. Null for an unknown id, or one without a label.
host::Material* MakeProjectorMaterial(host::Document* document, quern::RowId id, std::int32_t mark,
                                      const Vector3D& tint);

// Puts a shader under the material and has a parameter refer to it. False without a shader.
bool LinkShader(host::Material& material, std::int32_t parameter, std::unique_ptr<host::Shader> shader);

// "#RRGGBB", with or without the sign; two more digits are ignored.
std::optional<Vector3D> ParseHexColour(std::string_view text);

// Covers a selection of polygons, or everything without one. Goes first without a predecessor. Null when the
// host refuses it.
host::TextureTag* AddMaterialTag(host::Object& object, const host::Material& material,
                                 const std::string& selection = {}, const host::Tag* predecessor = nullptr);

// Nothing happens without such a material.
void ApplyDatabaseMaterial(host::Object& object, host::Document* document, quern::RowId id,
                           std::int32_t mark = material_mark::kOther, const Vector3D& tint = {1, 1, 1});

// A material for each group of faces, over those that the object has. Where the lit one applies, a
// projector's own lens material takes its place, if there is one.
void AddMaterialZones(host::Object& object, host::Document* document,
                      const std::vector<quern::SlotFaceGroup>& zones, bool emitting,
                      const host::Material* own_lens_on);

// The lit lens material that belongs to this projector; null when it has none.
host::Material* LinkedLensOnMaterial(const host::Object& projector);

}  // namespace halvo
