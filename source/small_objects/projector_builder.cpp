/*
 * Builds a custom projector from a casing and a lens under one null object, and saves either part
 * as a preset file. The parameters of the node feed three paths: Build makes the geometry,
 * OnMessage prepares the casing's material after an edit, and the two save buttons lead through
 * SaveBuilderPreset to WritePreset. All three read the shape with ReadBuilderFields and take the
 * lens position from LensPlacementCm, so preset, texture and geometry agree. The container holds
 * centimetres and radians, while presets hold metres and degrees.
 */
#include <cmath>
#include <exception>
#include <memory>
#include <numbers>

#include "drawing/command_icons.h"
#include "engine/geometry/units.h"
#include "host/application.h"
#include "host/description.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "host/questions.h"
#include "host/registration.h"
#include "projectordatabase/models/procedural_preset.h"
#include "rules/model/casing.h"
#include "rules/model/custom_preset.h"
#include "rules/projector/custom_projector_fields.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/materials/casing_material.h"
#include "scene/projector_builder_fields.h"
#include "scene/scene_objects.h"
#include "small_objects/small_objects.h"

namespace halvo {
namespace {

// Degrees in one radian: dividing degrees by it gives radians, so 90 becomes about 1.5708.
constexpr double kDegrees = 180 / std::numbers::pi;

// Without the noise that a multiplication leaves in the last digits.
double ToCentimetres(double metres) {
  // Rounds to six decimals of a centimetre. For example, 0.29 * 100 gives 28.999999999999996 in
  // floating point, which becomes 29 here.
  return std::round(metres * kCentimetres * 1e6) / 1e6;
}

// One of the two things that can be saved.
struct PresetKind {
  bool is_lens;
  const char* noun;
  const char* label;
  // Both are parameter ids: the name is read from the first, and the text about a successful save
  // is written to the second.
  std::int32_t name;
  std::int32_t status;
};
constexpr PresetKind kProjectorPreset{false, "projector", "Projector Name", builder_param::kProjectorName,
                                      builder_param::kProjectorSaved};
constexpr PresetKind kLensPreset{true, "lens", "Lens Name", builder_param::kLensName,
                                 builder_param::kLensSaved};

// Fills only the half of the preset that matches the kind and leaves the other at its defaults.
// Lengths are divided into metres; the rotation of the shape is already in degrees. The lens
// offsets of a body come from the computed placement, not straight from the offset parameters.
quern::ProceduralBodyPreset MakePreset(const PresetKind& kind, const std::string& name,
                                       const CasingPresetCm& shape) {
  quern::ProceduralBodyPreset preset;
  preset.name = name;
  if (kind.is_lens) {
    preset.kind = 1;
    preset.lens.type = shape.type;
    preset.lens.diameter = shape.diameter / kCentimetres;
    preset.lens.l1 = shape.l1 / kCentimetres;
    preset.lens.l2 = shape.l2 / kCentimetres;
    preset.lens.l3 = shape.l3 / kCentimetres;
    preset.lens.rotation_deg = shape.rotation_deg;
  } else {
    const CasingLensPlacement placement = LensPlacementCm(shape);
    preset.body.width = shape.width / kCentimetres;
    preset.body.height = shape.height / kCentimetres;
    preset.body.depth = shape.depth / kCentimetres;
    preset.body.lens_offset_x = placement.cx / kCentimetres;
    preset.body.lens_offset_y = placement.cy / kCentimetres;
  }
  return preset;
}

bool IsFile(const host::Location& place) {
  return host::KindOf(place) == host::ItemKind::kFile;
}

// Another projector or lens may have the same name.
bool MayReplace(const host::Location& file) {
  // The question appears only when the file exists; a free name is accepted without asking.
  return !IsFile(file) || host::AskYesNo("Replace this file?\n\n" + file.string());
}

// What was saved where. Nothing when the user didn't want it or was told why it wasn't.
std::optional<std::string> WritePreset(const host::Container& data, const PresetKind& kind) {
  const std::string refused = std::string("The ") + kind.noun + " preset was not saved: ";
  const std::string check_folder =
      "\n\nCheck that you are allowed to write in this folder and that the file is not open elsewhere.";
  const auto refuse = [](const std::string& text) {
    host::ShowMessage(text);
    return std::nullopt;
  };

  const host::Location folder = data.GetFileName(builder_param::kSaveFolder);
  if (folder.empty()) {
    return refuse(refused +
                  "no save folder is set.\n\nChoose a folder in \"Save Folder\" at the top of the "
                  "Projector Builder, then press Save again.");
  }
  if (host::KindOf(folder) != host::ItemKind::kDirectory) {
    return refuse(refused + "the save folder does not exist.\n\n" + folder.string() +
                  "\n\nCreate it, or choose another folder in \"Save Folder\".");
  }
  // The preset keeps the name as typed, while the file gets the cleaned form. A name can thus be
  // non-empty and still be refused, when cleaning leaves nothing of it.
  const std::string name = data.GetText(kind.name);
  const std::string stem = SanitizeFileName(name);
  if (stem.empty()) {
    return refuse(refused + "\"" + kind.label +
                  "\" is empty.\n\nThe file is named after it. Fill it in, then press Save again.");
  }

  const CasingPresetCm shape = ReadBuilderFields(data);
  std::string preset;
  // The whole text is made in memory before a file is touched, so a name that can't be written
  // leaves an existing preset as it was.
  try {
    preset = quern::WriteProceduralBodyPreset(MakePreset(kind, name, shape));
  } catch (const std::exception&) {
    return refuse(refused + "\"" + kind.label +
                  "\" holds something that isn't text.\n\nType it anew, then press Save again.");
  }
  const host::Location file = folder / (stem + ".json");
  const host::Location picture = folder / (stem + ".png");
  // A projector has two files but causes at most one question. If the preset exists, agreeing to
  // replace it covers the picture too; if only the picture exists, the question is about the
  // picture. A lens has no picture, so only its preset counts.
  if (!MayReplace(file) || (!kind.is_lens && !IsFile(file) && !MayReplace(picture))) return std::nullopt;
  if (!host::ReplaceFile(file, preset)) {
    return refuse(refused + "the file could not be written.\n\n" + file.string() + check_folder);
  }
  if (kind.is_lens) return "Saved " + file.string();

  // The preset is already on disk at this point and stays there if the picture fails. The caller
  // then gets nothing and records no success.
  if (!MakeCasingTextureBitmap(picture, shape, LensPlacementCm(shape))) {
    return refuse("The projector preset was saved, but its texture could not be written.\n\n" +
                  picture.string() + check_folder);
  }
  return "Saved " + file.string() + " and " + picture.string();
}

// The status is stored in the node only after a complete save, so a refused or cancelled one
// leaves the earlier text standing. The description is marked as changed because the status is one
// of the node's own parameters.
void SaveBuilderPreset(host::Node& node, const PresetKind& kind) {
  const auto saved = WritePreset(node.Data(), kind);
  if (!saved) return;
  node.Data().Set(kind.status, *saved);
  host::ShowStatus(*saved);
  node.MarkChanged(host::change::kDescription);
  host::PostChangeEvent();
}

class ProjectorBuilder : public host::GeneratorPlugin {
 public:
  bool Init(host::Node& node, bool is_copy) override {
    using namespace builder_param;
    if (is_copy) return true;
    const CustomProjectorFields fields;
    host::Container& data = node.Data();
    data.Set(kProjectorName, std::string("Custom Projector"));
    data.Set(kWidth, ToCentimetres(fields.body.width));
    data.Set(kHeight, ToCentimetres(fields.body.height));
    data.Set(kDepth, ToCentimetres(fields.body.depth));
    data.Set(kLensOffsetX, ToCentimetres(fields.body.lens_offset_x));
    data.Set(kLensOffsetY, ToCentimetres(fields.body.lens_offset_y));
    data.Set(kLensName, std::string("Custom Lens"));
    data.Set(kLensType, fields.lens.type);
    data.Set(kDiameter, ToCentimetres(fields.lens.diameter));
    data.Set(kL1, ToCentimetres(fields.lens.l1));
    data.Set(kL2, ToCentimetres(fields.lens.l2));
    data.Set(kL3, ToCentimetres(fields.lens.l3));
    // The container takes this angle in radians, unlike the lens fields, which give it in degrees.
    data.Set(kRotation, fields.lens.rotation_deg / kDegrees);
    return true;
  }

  void Describe(host::Node& node, host::Description& description) override {
    // The base class goes first, so that the description is there before parameters are hidden in
    // it.
    GeneratorPlugin::Describe(node, description);
    const std::int32_t type = node.Data().GetInt(builder_param::kLensType);
    // A straight lens shows neither L2, L3 nor the rotation. Of the others, only kBent180 shows L3
    // as well.
    description.Hide(builder_param::kL2, type == lens_type::kStraight);
    description.Hide(builder_param::kRotation, type == lens_type::kStraight);
    description.Hide(builder_param::kL3, type != lens_type::kBent180);
  }

  // A save button ends the call here and doesn't reach the base class. Edits go on to it after the
  // material has been made.
  bool OnMessage(host::Node& node, std::int32_t message, const host::MessageData& data) override {
    if (message == host::message::kButton) {
      if (data.parameter == builder_param::kSaveProjector)
        return SaveBuilderPreset(node, kProjectorPreset), true;
      if (data.parameter == builder_param::kSaveLens) return SaveBuilderPreset(node, kLensPreset), true;
    }
    // Builds can't make materials, so the one for the new shape is made here.
    const bool edited = message == host::message::kParameterEdited || message == host::message::kEdit;
    if (edited && host::IsMainThread()) {
      const CasingPresetCm shape = ReadBuilderFields(node.Data());
      // The document that comes with the message is preferred; the node's own is used when the
      // message has none.
      MakeCasingMaterial(data.document ? data.document : node.GetDocument(),
                         PlainCasingTexture(shape, LensPlacementCm(shape)));
    }
    return GeneratorPlugin::OnMessage(node, message, data);
  }

  // Its origin is where the light leaves the lens.
  host::BuildResult Build(host::Object& object, const host::BuildHelp* help) override {
    // The plugin is registered without kBuildsWhenChanged, unlike the other generators of
    // small_objects.h, and decides here whether the cached result still holds.
    if (!object.NeedsRebuild(help)) return host::BuildResult::KeepCache();
    const CasingPresetCm shape = ReadBuilderFields(object.Data());
    const CasingLensPlacement placement = LensPlacementCm(shape);
    // Everything is shifted by the negated exit point. With the exit at (0, 5, 30), the casing
    // moves by (0, -5, -30) and the exit lands on the origin. Casing and lens must get the same
    // shift, or they come apart.
    const Vector3D position = -placement.lens_exit;
    auto root = host::NewObject(host::type::kNull);
    if (!root) return {};
    root->SetName(object.Data().GetText(builder_param::kProjectorName));
    constexpr std::int32_t kNullShape = 1000;
    constexpr std::int32_t kNothingToSee = 14;
    root->SetParameter(kNullShape, kNothingToSee);

    const Vector3D size{shape.width, shape.height, shape.depth};
    // If no casing object can be made, a cube of the same size and position takes its place,
    // without the casing's material. A body or lens that fails altogether is left out, and the
    // root is still returned.
    auto body = MakeCasingObject(size, position);
    if (body) {
      ApplyCasingMaterial(*body, object.GetDocument(), shape, placement);
    } else {
      body = MakeBodyCube(size, position);
    }
    if (body) {
      body->SetName("Body");
      root->InsertLast(std::move(body));
    }
    if (auto lens = MakeLensObject(shape, placement, position)) {
      lens->SetName(object.Data().GetText(builder_param::kLensName));
      root->InsertLast(std::move(lens));
    }
    return root;
  }
};

}  // namespace

bool RegisterProjectorBuilder() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_generator);
  return host::RegisterGenerator({.id = kProjectorBuilderType,
                                  .name = "Projector Builder",
                                  .flags = host::plugin_flag::kGenerator,
                                  .description = "oprojectorbuilder",
                                  .icon = icon.get()},
                                 std::make_unique<ProjectorBuilder>);
}

}  // namespace halvo
