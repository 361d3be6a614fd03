#include "projector/rig/projection_light.h"

#include <cmath>

#include "host/include_list.h"
#include "rules/parameters/small_object_parameters.h"
#include "scene/convert.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

namespace light_param {
constexpr std::int32_t kBrightness = 90001;
constexpr std::int32_t kType = 90002;
constexpr std::int32_t kShadow = 90003;
constexpr std::int32_t kOuterAngle = 90010;
constexpr std::int32_t kInnerAngle = 90011;
constexpr std::int32_t kAspect = 90022;
constexpr std::int32_t kObjects = 100000;
constexpr std::int32_t kObjectsMode = 100001;

constexpr std::int32_t kSquareSpot = 2;
constexpr std::int32_t kSharpShadow = 2;
constexpr std::int32_t kExclude = 1;
}  // namespace light_param

constexpr host::Vector kBeforeLens(0, 0, -0.00001);
constexpr double kCollarGrowth = 1.1;

host::Object* FindChild(const host::Object& parent, std::int32_t type) {
  host::Object* child = parent.FirstChild();
  while (child && child->Type() != type) child = child->Next();
  return child;
}

void AimLight(host::Object& light, const host::Vector& direction, const LensImage& image, double intensity) {
  const TiltedFrame cone = TiltedConeFrame(image, kConeMargin, kConeTangentCap);
  const host::Matrix beam = LookAlong(BodyBeamFrame(ToEngineAxes(direction.Normalized())));
  light.SetLocal(
      {kBeforeLens, beam.Turn(ToHost(cone.x)), beam.Turn(ToHost(cone.y)), beam.Turn(ToHost(cone.z))});
  const double angle = 2 * std::atan(cone.max_u);
  light.SetParameter(light_param::kInnerAngle, angle);
  light.SetParameter(light_param::kOuterAngle, angle);
  light.SetParameter(light_param::kAspect, cone.max_v / cone.max_u);
  light.SetParameter(light_param::kBrightness, intensity);
}

void FitBox(host::Object& box, const LensImage& image, double clearance) {
  const auto corners = CollarCorners(image, clearance, kCollarGrowth);
  if (!corners) return;
  // The box looks along its own x axis, with y to the right and z up.
  std::int32_t id = box_param::kFirstCorner;
  for (const Vector3D& corner : *corners) {
    box.SetParameter(id++, host::Vector(-corner.z, corner.x, corner.y));
  }
  box.SetParameter(box_param::kCollarScale, ProjectionGateScale(image, clearance) /
                                                OpenBoxCacheScale(image.throw_ratio, kSlideClearance));
}

}  // namespace

std::unique_ptr<host::Object> CreateProjectionLight() {
  auto light = host::NewObject(host::type::kLight);
  if (!light) return nullptr;
  light->SetName("ProjectionLight");
  light->SetParameter(light_param::kType, light_param::kSquareSpot);
  light->SetParameter(light_param::kShadow, light_param::kSharpShadow);
  light->editor_visibility = light->render_visibility = host::Visibility::kOn;
  light->SetPosition(kBeforeLens);
  return light;
}

void SetProjectionLightExclusions(host::Object& light, const std::vector<const host::Object*>& objects) {
  host::IncludeList list;
  for (const host::Object* object : objects) {
    if (object) list.entries.push_back({object, host::IncludeList::kWithChildren});
  }
  if (list.entries.empty()) return;
  light.SetParameter(light_param::kObjects, host::MakeValue(std::move(list)));
  light.SetParameter(light_param::kObjectsMode, light_param::kExclude);
}

void BuildProjectionLights(host::Object& machine, const host::Vector& direction, const LensImage& image,
                           double clearance, double intensity) {
  if (host::Object* light = FindChild(machine, host::type::kLight)) {
    AimLight(*light, direction, image, intensity);
  }
  if (host::Object* box = FindChild(machine, kOpenBoxType)) FitBox(*box, image, clearance);
}

}  // namespace halvo
