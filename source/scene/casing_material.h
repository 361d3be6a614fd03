// The drawn material of procedural casings, and texture tags.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "host/document.h"
#include "host/location.h"
#include "projector/rules/casing.h"

namespace halvo {

constexpr std::int32_t kDbTextureShaderType = 1069828;

// In the container of a material that the module made: what for.
constexpr std::int32_t kMaterialMark = 1070099;
namespace material_mark {
constexpr std::int32_t kBody = 1;    // of a projector of the catalogue, and of a casing
constexpr std::int32_t kOther = 2;   // any other that the catalogue describes
constexpr std::int32_t kLensOn = 3;  // the lit lens of one projector
}  // namespace material_mark

// The document's material of that name, which is made when there is none yet. Only the main thread can make
// one: null on others.
host::Material* MakeCasingMaterial(host::Document* document, const CasingTextureParams& params);
std::unique_ptr<host::Shader> MakeCasingTextureShader(const CasingTextureParams& params);

// Gives a casing its plain material, or white where there is none.
void ApplyCasingMaterial(host::Object& object, host::Document* document, const CasingPresetCm& shape,
                         const CasingLensPlacement& placement);

// Covers a selection of polygons, or everything without one. Goes first without a predecessor. Null when the
// host refuses it.
host::TextureTag* AddMaterialTag(host::Object& object, const host::Material& material,
                                 const std::string& selection = {}, const host::Tag* predecessor = nullptr);

// Writes the plain texture as a PNG file.
bool MakeCasingTextureBitmap(const host::Location& location, const CasingPresetCm& shape,
                             const CasingLensPlacement& placement);

// What the material of a custom projector's casing was last made for.
std::optional<CasingTextureParams> ReadStoredBodyRecord(const host::Container& projector);
void StoreBodyRecord(host::Container& projector, const CasingTextureParams& record);

}  // namespace halvo
