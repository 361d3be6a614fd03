#include "projector/rig/projection_light.h"

#include <cmath>

#include "host/include_list.h"
#include "rules/parameters/small_object_parameters.h"
#include "scene/convert.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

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
  light.SetParameter(host::param::kLightInnerAngle, angle);
  light.SetParameter(host::param::kLightOuterAngle, angle);
  light.SetParameter(host::param::kLightAspect, cone.max_v / cone.max_u);
  light.SetParameter(host::param::kLightBrightness, intensity);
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
  light->SetParameter(host::param::kLightType, host::kSquareSpot);
  light->SetParameter(host::param::kLightShadow, host::kHardShadow);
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
  light.SetParameter(host::param::kLightObjects, host::MakeValue(std::move(list)));
  light.SetParameter(host::param::kLightObjectsMode, host::kExcludeObjects);
}

void BuildProjectionLights(host::Object& machine, const host::Vector& direction, const LensImage& image,
                           double clearance, double intensity) {
  if (host::Object* light = FindChild(machine, host::type::kLight)) {
    AimLight(*light, direction, image, intensity);
  }
  if (host::Object* box = FindChild(machine, kOpenBoxType)) FitBox(*box, image, clearance);
}

}  // namespace halvo
