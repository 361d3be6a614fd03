/*
 * Gives a machine what it throws: a light if it emits, and a box with the slide if that is to be
 * shown. Both go in as first children, so the box, which comes second, stands before the light.
 * Neither is final here: BuildProjectionLights later finds them by their type, aims the light and
 * fits the box.
 */
#include "projector/rig/projection_group.h"

#include "projector/rig/projection_light.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/materials/module_materials.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

namespace display_param {
constexpr std::int32_t kShading = 1001;
constexpr std::int32_t kTextures = 1008;
}  // namespace display_param

}  // namespace

void BuildProjectionGroup(const ProjectionContext& context, host::Object& machine, const Point2& shift) {
  if (context.emits) {
    if (auto light = CreateProjectionLight()) {
      SetProjectionLightExclusions(*light, context.machine_parts);
      machine.InsertFirst(std::move(light));
    }
  }
  if (!context.shows_slide) return;
  auto box = host::NewObject(kOpenBoxType);
  if (!box) return;
  box->SetName(context.box_name);
  // The two shifts add up: a cell shifted by 0.5 with a lens centre of 0.1 gives 0.6.
  const Point2 centre = shift + context.lens_centre;
  BuildSlideObject(*box, context.slide_on, {context.throw_ratio, context.aspect, centre.x, centre.y},
                   context.slide);
  machine.InsertFirst(std::move(box));
}

void BuildSlideObject(host::Object& box, bool slide_on, const LensImage& image, const host::Material* slide) {
  const GateBox face =
      GateBoxScale(image.throw_ratio, image.aspect, image.shift_h, image.shift_v, kSlideClearance);
  box.SetParameter(box_param::kWidth, face.width);
  box.SetParameter(box_param::kHeight, face.height);
  box.SetParameter(box_param::kDepth, face.depth);
  box.SetParameter(box_param::kOffsetH, face.offset_h);
  box.SetParameter(box_param::kOffsetV, face.offset_v);
  box.SetParameter(box_param::kShowSlide, slide_on ? 1 : 0);
  if (host::Tag* display = box.MakeTag(host::type::kDisplayTag)) {
    display->SetParameter(display_param::kTextures, 1);
    display->SetParameter(display_param::kShading, 1);
  }
  // With the slide off, the box keeps its size and its display tag but gets no material.
  if (!slide || !slide_on) return;
  // On the front face alone, which the box selects under this name.
  constexpr const char* kFace = "diapo";
  host::TextureTag* worn = nullptr;
  // A tag with the right selection that isn't a texture tag casts to null, so the search goes on.
  // Reusing the tag that is found keeps a second call from putting another material on the same
  // face.
  for (host::Tag* tag = box.FirstTag(); tag && !worn; tag = tag->Next()) {
    if (tag->Data().GetText(host::param::kTextureSelection) == kFace)
      worn = dynamic_cast<host::TextureTag*>(tag);
  }
  if (worn) {
    worn->SetMaterial(slide);
    worn->SetParameter(host::param::kTextureProjection, host::kUvwProjection);
  } else {
    AddMaterialTag(box, *slide, kFace, box.LastTag());
  }
}

}  // namespace halvo
