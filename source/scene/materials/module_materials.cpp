/*
 * Turns material rows of the projector catalogue into materials of the host's document and puts
 * them on objects. MakeProjectorMaterial looks up the row, finds or builds the material under a
 * name made from label and tint, and restores a lost texture. ApplyDatabaseMaterial gives one to a
 * whole object, AddMaterialZones one to each group of faces. LinkShader and AddMaterialTag are the
 * last steps that drawn casings share. Materials are made and changed on the main thread only;
 * other threads get an existing one untouched.
 */
#include "scene/materials/module_materials.h"

#include <algorithm>
#include <bit>

#include "host/bitmap.h"
#include "host/main_loop.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/models.h"
#include "projectordatabase/catalogue/resolution.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/casing.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

using namespace host::param;

// The host's code for the size in which it shows a texture: the next power of two, within limits.
std::int32_t TextureSizeCode(const quern::ProjectorDatabase& catalogue, quern::RowId texture) {
  quern::TextureBlob blob;
  const auto picture = texture > 0 && LoadTextureBlob(catalogue, texture, blob)
                           ? host::Bitmap::Load(std::span<const std::uint8_t>(blob.FileData))
                           : nullptr;
  // Without a texture, or with one that can't be loaded, the code is 10, for 1024 pixels.
  if (!picture) return 10;
  const auto edge = static_cast<unsigned>(std::max(picture->Width(), picture->Height()));
  // Subtracting 1 keeps exact powers of two: an edge of 2048 gives bit_width(2047) = 11, one of
  // 2049 gives 12. The limits 6 and 13 stand for 64 and 8192 pixels.
  return std::clamp<std::int32_t>(std::bit_width(edge - 1), 6, 13);
}

std::unique_ptr<host::Shader> MakeDbTextureShader(const quern::PbrMaterialRow& row, const Vector3D& tint) {
  auto shader = host::NewShader(kDbTextureShaderType);
  if (!shader) return nullptr;
  shader->Data().Set(db_texture_param::kTexture, row.AlbedoTextureId);
  shader->Data().Set(db_texture_param::kTint, ToHost(tint));
  // Without a readable colour kAlbedo stays unset, and the shader keeps its own default.
  if (const auto albedo = ParseHexColour(row.AlbedoColor)) {
    shader->Data().Set(db_texture_param::kAlbedo, ToHost(*albedo));
  }
  return shader;
}

// Through a texture of the catalogue where it has one, else a plain colour. True with a texture.
bool SetChannel(host::Material& material, std::int32_t shader_parameter, std::int32_t colour_parameter,
                const quern::PbrMaterialRow& row, const Vector3D& tint) {
  // If the shader can't be made or linked, the plain colour below takes over, and the caller
  // learns from false that there is no texture.
  if (row.AlbedoTextureId > 0 && LinkShader(material, shader_parameter, MakeDbTextureShader(row, tint))) {
    return true;
  }
  if (const auto albedo = ParseHexColour(row.AlbedoColor)) {
    // Tint and albedo are multiplied component by component: 0.5 on 0.8 gives 0.4. When the row's
    // colour can't be read, the channel keeps the colour it had.
    material.SetParameter(colour_parameter,
                          host::Vector(tint.x * albedo->x, tint.y * albedo->y, tint.z * albedo->z));
  }
  return false;
}

std::unique_ptr<host::Material> NewProjectorMaterial(const quern::ProjectorDatabase& catalogue,
                                                     const quern::PbrMaterialRow& row, bool is_body,
                                                     const Vector3D& tint) {
  auto material = host::NewMaterial();
  if (!material) return nullptr;
  material->SetChannel(host::material_channel::kColour, true);
  if (is_body) {
    material->SetParameter(material_param::kOwnPreview, 1);
    material->SetParameter(material_param::kPreviewSize, TextureSizeCode(catalogue, row.AlbedoTextureId));
  }
  SetChannel(*material, kMaterialColourShader, kMaterialColour, row, tint);

  material->SetChannel(host::material_channel::kLuminance, true);
  const bool textured = SetChannel(*material, kMaterialLuminanceShader, kMaterialLuminance, row, tint);
  // There are three cases: a material that is no body gets the brightness, a textured body gets
  // brightness 0 and the mix instead, and a body without a texture keeps the host's values.
  if (!is_body) {
    material->SetParameter(material_param::kLuminanceBrightness, MaterialBrightness());
  } else if (textured) {
    material->SetParameter(material_param::kLuminanceBrightness, 0.0);
    material->SetParameter(material_param::kLuminanceMixMode, 1);
    material->SetParameter(material_param::kLuminanceMix, MaterialMix());
  }
  material->SetNodeBit(host::node_bit::kInternalNode);
  material->Update();
  return material;
}

// A material of that name which lost its texture, or never had one of the catalogue, gets it back.
void RestoreTexture(host::Material& material, const quern::ProjectorDatabase& catalogue,
                    const quern::PbrMaterialRow& row, const Vector3D& tint) {
  host::Shader* linked = nullptr;
  const host::Link link = host::AsLink(material.GetParameter(kMaterialColourShader));
  // The link is matched against the material's own shaders, so linked stays null when the channel
  // is empty or points elsewhere.
  for (host::Shader* shader = material.FirstShader(); shader; shader = shader->Next()) {
    if (host::Link(shader) == link) linked = shader;
  }
  if (linked && linked->Type() == kDbTextureShaderType) return;
  // The new shader is linked before the old one is removed. A failure returns ahead of the
  // removal, so the old shader stays.
  if (!LinkShader(material, kMaterialColourShader, MakeDbTextureShader(row, tint))) return;
  material.SetParameter(material_param::kPreviewSize, TextureSizeCode(catalogue, row.AlbedoTextureId));
  if (linked) material.RemoveShader(linked);
  material.Update();
}

}  // namespace

host::Material* MakeProjectorMaterial(host::Document* document, quern::RowId id, std::int32_t mark,
                                      const Vector3D& tint) {
  // row is a pointer obtained from the catalogue, so the handle is held until the function ends.
  const quern::CatalogueHandle catalogue = document && id > 0 ? quern::CurrentProjectorDatabase() : nullptr;
  const quern::PbrMaterialRow* row = catalogue ? FindPbrMaterial(*catalogue, id) : nullptr;
  if (!row || row->Label.empty()) return nullptr;

  const std::string name = ColourHexSuffix(row->Label, tint);
  host::Material* material = document->FindMaterial(name);
  // Off the main thread nothing may be created or restored: the result is the existing material,
  // or null.
  if (!host::IsMainThread()) return material;
  if (!material) {
    auto fresh = NewProjectorMaterial(*catalogue, *row, mark == material_mark::kBody, tint);
    if (!fresh) return nullptr;
    fresh->SetName(name);
    material = document->InsertMaterial(std::move(fresh));
  } else if (row->AlbedoTextureId > 0) {
    RestoreTexture(*material, *catalogue, *row, tint);
  }
  // The first mark stays: a material that is marked as a body does not become another kind through
  // a later call.
  if (material->Data().GetInt(kMaterialMark) == 0) material->Data().Set(kMaterialMark, mark);
  return material;
}

bool LinkShader(host::Material& material, std::int32_t parameter, std::unique_ptr<host::Shader> shader) {
  // Null is accepted, so the result of a function that makes a shader can be passed straight in.
  if (!shader) return false;
  // The shader has to belong to the material before a link can name it: InsertShader takes it over
  // and returns the pointer for the link.
  return material.SetParameter(parameter, host::Link(material.InsertShader(std::move(shader))));
}

std::optional<Vector3D> ParseHexColour(std::string_view text) {
  if (text.starts_with('#')) text.remove_prefix(1);
  // Six digits or eight, after an optional #. With eight, the last two are neither checked nor
  // used.
  if (text.size() != 6 && text.size() != 8) return std::nullopt;
  int digits[6];
  for (std::size_t i = 0; i < 6; ++i) {
    const char c = text[i];
    if (c >= '0' && c <= '9') {
      digits[i] = c - '0';
    } else if ((c | 0x20) >= 'a' && (c | 0x20) <= 'f') {
      // Setting the bit 0x20 turns capitals into small letters, so F and f both give 15.
      digits[i] = (c | 0x20) - 'a' + 10;
    } else {
      return std::nullopt;
    }
  }
  // Two digits make one component from 0 to 1: in "#FF8000" the middle pair is 8 * 16 + 0 = 128,
  // and 128 / 255 is about 0.502.
  const auto part = [&](int i) { return (digits[i] * 16 + digits[i + 1]) / 255.0; };
  return Vector3D{part(0), part(2), part(4)};
}

host::TextureTag* AddMaterialTag(host::Object& object, const host::Material& material,
                                 const std::string& selection, const host::Tag* predecessor) {
  host::TextureTag* tag = object.InsertTag(host::NewTextureTag(&material), predecessor);
  if (!tag) return nullptr;
  tag->SetParameter(kTextureProjection, host::kUvwProjection);
  if (!selection.empty()) tag->SetParameter(kTextureSelection, selection);
  return tag;
}

void ApplyDatabaseMaterial(host::Object& object, host::Document* document, quern::RowId id, std::int32_t mark,
                           const Vector3D& tint) {
  if (const auto* material = MakeProjectorMaterial(document, id, mark, tint)) {
    AddMaterialTag(object, *material);
  }
}

void AddMaterialZones(host::Object& object, host::Document* document,
                      const std::vector<quern::SlotFaceGroup>& zones, bool emitting,
                      const host::Material* own_lens_on) {
  if (!document) return;
  // New tags go behind those that the object has already. last then moves along, so the zones keep
  // their order and each texture tag follows its selection.
  const host::Tag* last = object.LastTag();
  for (const quern::SlotFaceGroup& zone : zones) {
    const quern::RowId id = FaceGroupMaterialId(zone, emitting);
    // True only when the zone's own lit material was chosen. A zone that gets another material
    // while emitting is not given own_lens_on.
    const bool lit = emitting && id > 0 && id == zone.id_pbr_material_on;
    const host::Material* material =
        lit && own_lens_on ? own_lens_on
                           : MakeProjectorMaterial(document, id, material_mark::kOther, {1, 1, 1});
    if (!material) continue;

    // The texture tag refers to its faces by this name, so the slot index has to tell the zones of
    // one object apart.
    auto selection = host::NewSelectionTag("MaterialZone " + std::to_string(zone.slot_index));
    if (!selection) continue;
    for (const std::int32_t face : zone.faces) selection->Select(static_cast<std::size_t>(face));
    const host::Tag* selected = last = object.InsertTag(std::move(selection), last);
    // When the texture tag is refused, last stays at the selection tag and the next zone goes
    // behind that.
    if (const host::Tag* tag = AddMaterialTag(object, *material, selected->Name(), selected)) last = tag;
  }
}

host::Material* LinkedLensOnMaterial(const host::Object& projector) {
  auto* material =
      projector.Data().GetLink(param::kLensOnMaterial).ResolveAs<host::Material>(projector.GetDocument());
  // The link alone is not enough: the material must also name this projector as its owner. One
  // that names another projector, or none, gives null.
  const bool own = material && material->Data().GetLink(kMaterialOwner) == host::Link(&projector);
  return own ? material : nullptr;
}

}  // namespace halvo
