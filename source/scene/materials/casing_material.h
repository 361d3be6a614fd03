// The drawn material of procedural casings.
#pragma once

#include <memory>
#include <optional>

#include "host/document.h"
#include "host/location.h"
#include "rules/model/casing.h"

namespace halvo {

// The document's material of that name, which is made when there is none yet. Only the main thread can make
// one: null on others.
host::Material* MakeCasingMaterial(host::Document* document, const CasingTextureParams& params);
std::unique_ptr<host::Shader> MakeCasingTextureShader(const CasingTextureParams& params);

// Gives a casing its plain material, or white where there is none.
void ApplyCasingMaterial(host::Object& object, host::Document* document, const CasingPresetCm& shape,
                         const CasingLensPlacement& placement);

// Writes the plain texture as a PNG file.
bool MakeCasingTextureBitmap(const host::Location& location, const CasingPresetCm& shape,
                             const CasingLensPlacement& placement);

// What the material of a custom projector's casing was last made for.
std::optional<CasingTextureParams> ReadStoredBodyRecord(const host::Container& projector);
void StoreBodyRecord(host::Container& projector, const CasingTextureParams& record);

}  // namespace halvo
