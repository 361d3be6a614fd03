/*
 * Makes the standard light of a machine, aims it along the tilted cone of the lens, and fits the
 * projection box around the beam. With a gobo it first adds a light for the external renderer,
 * which takes its list of excluded objects from the standard one. SetProjectionLightExclusions
 * therefore has to run before BuildProjectionLights. Light and box are looked up by type among the
 * machine's children, and a missing one is passed over.
 */
#include "projector/rig/projection_light.h"

#include <cmath>
#include <numbers>

#include "host/include_list.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/convert.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

constexpr host::Vector kBeforeLens(0, 0, -0.00001);
constexpr double kCollarGrowth = 1.1;

// Looks at direct children alone and gives the first of that type, or null. The lights of a
// stack's machines, which lie deeper, aren't found from the root.
host::Object* FindChild(const host::Object& parent, std::int32_t type) {
  host::Object* child = parent.FirstChild();
  while (child && child->Type() != type) child = child->Next();
  return child;
}

// Of the external renderer's light.
namespace renderer_light {
constexpr std::int32_t kType = 10000;
constexpr std::int32_t kSpot = 2;
constexpr std::int32_t kObjectsMode = 10021;
constexpr std::int32_t kObjects = 10022;
constexpr std::int32_t kIntensity = 11004;
constexpr std::int32_t kTextureOn = 11007;
constexpr std::int32_t kAngle = 11019;
constexpr std::int32_t kSoftEdge = 11020;
const host::ParameterId kTexture({11001, 1036765, host::type::kRendererLight}, {1000, 131, 1036765});
}  // namespace renderer_light

// Does nothing unless the standard light is there, since the exclusions come from it.
void AddRendererLight(host::Object& machine, const host::Vector& direction, const LensImage& image,
                      const host::Location& gobo) {
  host::Object* standard = FindChild(machine, host::type::kLight);
  auto light = host::NewObject(host::type::kRendererLight);
  if (!standard || !light) return;
  // The tangent is that of half the cone, hence the doubled arc tangent below: 0.5 gives 0.927
  // radians, about 53 degrees.
  const double tangent =
      UntiltedGoboWindow({image.throw_ratio, PositiveOr1(image.aspect), image.shift_h, image.shift_v})
          .cone_tangent;
  light->SetName("ProjectionLight Redshift");
  light->SetParameter(renderer_light::kType, renderer_light::kSpot);
  light->SetParameter(renderer_light::kAngle, 2 * std::atan(tangent));
  light->SetParameter(renderer_light::kSoftEdge, 0.0);
  light->SetParameter(renderer_light::kTextureOn, 1);
  light->SetParameter(renderer_light::kIntensity, std::numbers::pi);
  light->SetParameter(renderer_light::kTexture, host::FileName{gobo.string()});
  const host::Value passed_by = standard->GetParameter(host::param::kLightObjects);
  // An empty value means that no exclusions were set; then the mode keeps its default too.
  if (passed_by != host::Value()) {
    light->SetParameter(renderer_light::kObjects, passed_by);
    light->SetParameter(renderer_light::kObjectsMode, host::kExcludeObjects);
  }
  // This light looks straight along the direction, while AimLight also turns its light by the
  // tilted cone. The lens shift enters here through the gobo window instead.
  host::Matrix place = LookAlong(BodyBeamFrame(ToEngineAxes(direction.Normalized())));
  place.off = kBeforeLens;
  light->SetLocal(place);
  light->editor_visibility = host::Visibility::kOff;
  // The new light takes over in the render, so the standard light and the box are hidden there, or
  // the picture would be thrown twice. Their visibility in the editor stays as it was.
  standard->render_visibility = host::Visibility::kOff;
  if (host::Object* box = FindChild(machine, kOpenBoxType)) box->render_visibility = host::Visibility::kOff;
  machine.InsertFirst(std::move(light));
}

// The axes of the cone are given relative to the beam, so each is turned by the beam's matrix into
// the rig's axes.
void AimLight(host::Object& light, const host::Vector& direction, const LensImage& image, double intensity) {
  const TiltedFrame cone = TiltedConeFrame(image, kConeMargin, kConeTangentCap);
  const host::Matrix beam = LookAlong(BodyBeamFrame(ToEngineAxes(direction.Normalized())));
  light.SetLocal(
      {kBeforeLens, beam.Turn(ToHost(cone.x)), beam.Turn(ToHost(cone.y)), beam.Turn(ToHost(cone.z))});
  // Equal inner and outer angles leave no soft edge. With max_u 0.5 and max_v 0.25 the angle is
  // about 53 degrees and the aspect 0.5.
  const double angle = 2 * std::atan(cone.max_u);
  light.SetParameter(host::param::kLightInnerAngle, angle);
  light.SetParameter(host::param::kLightOuterAngle, angle);
  light.SetParameter(host::param::kLightAspect, cone.max_v / cone.max_u);
  light.SetParameter(host::param::kLightBrightness, intensity);
}

void FitBox(host::Object& box, const LensImage& image, double clearance) {
  // Without corners the box keeps the shape that BuildSlideObject gave it.
  const auto corners = CollarCorners(image, clearance, kCollarGrowth);
  if (!corners) return;
  // The box looks along its own x axis, with y to the right and z up.
  std::int32_t id = box_param::kFirstCorner;
  for (const Vector3D& corner : *corners) {
    // The corners fill consecutive parameters. A corner at (1, 2, -5) becomes (5, 1, 2): what lies
    // ahead on -z goes to the box's x.
    box.SetParameter(id++, host::Vector(-corner.z, corner.x, corner.y));
  }
  // BuildSlideObject sized the box for kSlideClearance, so the scale is a ratio to the size there.
  box.SetParameter(box_param::kCollarScale, ProjectionGateScale(image, clearance) /
                                                OpenBoxCacheScale(image.throw_ratio, kSlideClearance));
}

}  // namespace

std::unique_ptr<host::Object> CreateProjectionLight() {
  auto light = host::NewObject(host::type::kLight);
  if (!light) return nullptr;
  light->SetName("ProjectionLight");
  light->SetParameter(host::param::kLightType, host::kSquareSpot);
  light->SetParameter(host::param::kLightShadow, host::kHardShadow);
  light->editor_visibility = light->render_visibility = host::Visibility::kOn;
  light->SetPosition(kBeforeLens);
  return light;
}

// Null entries are left out. If nothing remains, the light isn't touched, and AddRendererLight
// finds no list to copy.
void SetProjectionLightExclusions(host::Object& light, const std::vector<const host::Object*>& objects) {
  host::IncludeList list;
  for (const host::Object* object : objects) {
    if (object) list.entries.push_back({object, host::IncludeList::kWithChildren});
  }
  if (list.entries.empty()) return;
  light.SetParameter(host::param::kLightObjects, host::MakeValue(std::move(list)));
  light.SetParameter(host::param::kLightObjectsMode, host::kExcludeObjects);
}

void BuildProjectionLights(host::Object& machine, const host::Vector& direction, const LensImage& image,
                           double clearance, double intensity, const GoboRequest* gobo) {
  // The file is asked for only if there is a standard light, as AddRendererLight would give up
  // without one. If no file comes back, the standard light and the box stay visible in the render.
  if (gobo && FindChild(machine, host::type::kLight)) {
    const host::Location texture = GoboTexture(*gobo, image);
    if (!texture.empty()) AddRendererLight(machine, direction, image, texture);
  }
  if (host::Object* light = FindChild(machine, host::type::kLight)) {
    AimLight(*light, direction, image, intensity);
  }
  if (host::Object* box = FindChild(machine, kOpenBoxType)) FitBox(*box, image, clearance);
}

}  // namespace halvo
