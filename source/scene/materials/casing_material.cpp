/*
 * Makes the drawn material of procedural casings and records what it was made for.
 * MakeCasingMaterial finds a material by the name derived from its parameters, or builds one with
 * a texture shader in both the colour and the luminance channel; ApplyCasingMaterial puts it on an
 * object. MakeCasingTextureBitmap paints a casing texture straight into a file, without a shader.
 * ReadStoredBodyRecord and StoreBodyRecord share one layout in the projector's container and have
 * to change together.
 */
#include "scene/materials/casing_material.h"

#include <algorithm>

#include "drawing/image_bitmap.h"
#include "host/bitmap.h"
#include "host/main_loop.h"
#include "rules/meshes/casing_texture.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/materials/module_materials.h"
#include "scene/scene_objects.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

constexpr std::int32_t kTexturePixels = 2048;

}  // namespace

std::unique_ptr<host::Shader> MakeCasingTextureShader(const CasingTextureParams& params) {
  auto shader = host::NewShader(kDbTextureShaderType);
  if (!shader) return nullptr;
  host::Container& data = shader->Data();
  data.Set(db_texture_param::kAlbedo, host::Vector(1));
  data.Set(db_texture_param::kTint, ToHost(params.colour));
  // The parameters are in centimetres and the shader takes metres: a width of 40 is stored as 0.4.
  data.Set(db_texture_param::kBodyWidth, params.width * 0.01);
  data.Set(db_texture_param::kBodyHeight, params.height * 0.01);
  data.Set(db_texture_param::kBodyDepth, params.depth * 0.01);
  data.Set(db_texture_param::kLensX, params.lens_x * 0.01);
  data.Set(db_texture_param::kLensY, params.lens_y * 0.01);
  data.Set(db_texture_param::kLensDiameter, params.lens_diameter * 0.01);
  data.Set(db_texture_param::kUnbranded, !params.branded);
  return shader;
}

host::Material* MakeCasingMaterial(host::Document* document, const CasingTextureParams& params) {
  if (!document) return nullptr;
  const std::string name = CustomCasingName(params);
  // The lookup comes before the thread test, so other threads can still get a material that
  // exists. It is returned as it is, without a look at its shaders.
  if (host::Material* existing = document->FindMaterial(name)) return existing;
  if (!host::IsMainThread()) return nullptr;
  auto material = host::NewMaterial();
  if (!material) return nullptr;

  material->SetName(name);
  material->SetChannel(host::material_channel::kColour, true);
  material->SetChannel(host::material_channel::kLuminance, true);
  material->SetParameter(material_param::kOwnPreview, 1);
  // 11 is the size code for 2048 pixels, as 2 to the power of 11; TextureSizeCode in
  // module_materials.cpp counts the same way.
  material->SetParameter(material_param::kPreviewSize, 11);
  LinkShader(*material, host::param::kMaterialColourShader, MakeCasingTextureShader(params));
  // Each channel needs a shader of its own, because LinkShader gives the shader away to the
  // material. The luminance settings are made only when that shader is in place.
  if (LinkShader(*material, host::param::kMaterialLuminanceShader, MakeCasingTextureShader(params))) {
    material->SetParameter(material_param::kLuminanceBrightness, 0.0);
    material->SetParameter(material_param::kLuminanceMixMode, 1);
    material->SetParameter(material_param::kLuminanceMix, MaterialMix());
  }
  material->Data().Set(kMaterialMark, material_mark::kBody);
  material->Update();
  // The document takes the material over here. The returned pointer is only borrowed, so the
  // caller must not delete it.
  return document->InsertMaterial(std::move(material));
}

void ApplyCasingMaterial(host::Object& object, host::Document* document, const CasingPresetCm& shape,
                         const CasingLensPlacement& placement) {
  // There is no material without a document, when the host can't create one, or off the main
  // thread when none of that name exists yet. The white display colour then takes its place.
  if (const auto* material = MakeCasingMaterial(document, PlainCasingTexture(shape, placement))) {
    AddMaterialTag(object, *material);
  } else {
    SetObjectDisplayColour(object, {1, 1, 1});
  }
}

bool MakeCasingTextureBitmap(const host::Location& location, const CasingPresetCm& shape,
                             const CasingLensPlacement& placement) {
  const BodyShape body{shape.width * 0.01, shape.height * 0.01, shape.depth * 0.01, placement.cx * 0.01,
                       placement.cy * 0.01};
  const GreyImage grey = PaintCasingTexture(body, kTexturePixels, false, shape.diameter * 0.01);
  const auto bitmap = BitmapOfImage(GreyToRgbImage(grey, 3, false));
  // A bitmap that could not be made and a failed save both give false.
  return bitmap && bitmap->Save(location, host::ImageFormat::kPng);
}

std::optional<CasingTextureParams> ReadStoredBodyRecord(const host::Container& projector) {
  const host::Vector body = projector.GetVector(param::kCasingBody);
  if (!projector.GetBool(param::kCasingStored)) return std::nullopt;
  // Written as a negated test so that NaN is refused along with 0 and negative sizes.
  if (!(body.x > 0 && body.y > 0 && body.z > 0)) return std::nullopt;
  const host::Vector lens = projector.GetVector(param::kCasingLens);
  // branded is not part of the record and keeps its default here. A missing colour reads as white.
  return CasingTextureParams{.width = body.x,
                             .height = body.y,
                             .depth = body.z,
                             .lens_x = lens.x,
                             .lens_y = lens.y,
                             .lens_diameter = lens.z,
                             .colour = FromHost(projector.GetVector(param::kCasingColour, host::Vector(1)))};
}

void StoreBodyRecord(host::Container& projector, const CasingTextureParams& record) {
  projector.Set(param::kCasingStored, true);
  projector.Set(param::kCasingBody, host::Vector(record.width, record.height, record.depth));
  // The lens diameter travels as z, where ReadStoredBodyRecord looks for it.
  projector.Set(param::kCasingLens, host::Vector(record.lens_x, record.lens_y, record.lens_diameter));
  projector.Set(param::kCasingColour, ToHost(record.colour));
}

}  // namespace halvo
