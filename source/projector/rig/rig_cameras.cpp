/*
 * Puts cameras into a rig that look out along the beam and see what the lens throws. The
 * projector's camera is carried over from the last rig, so it stays the same object through each
 * rebuild, while the camera of a stack's machine is made anew. Both take focal length, aperture
 * and film offsets from the same LensImage as the light.
 */
#include "projector/rig/rig_cameras.h"

#include "engine/geometry/image_window.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

// A camera that the user can't move by accident.
std::unique_ptr<host::Object> MakeProtectedCamera() {
  auto camera = host::NewObject(host::type::kCamera);
  if (!camera) return nullptr;
  camera->SetName(std::string(kProjectorCameraName));
  if (host::Tag* tag = camera->MakeTag(host::type::kProtectionTag))
    tag->SetNodeBit(host::node_bit::kInternalNode);
  return camera;
}

// Sets or clears all three locks; a camera without the tag is left alone.
void Protect(host::Object& camera, std::int32_t on) {
  host::Tag* tag = camera.FindTag(host::type::kProtectionTag);
  if (!tag) return;
  for (auto id : {host::param::kProtectPosition, host::param::kProtectRotation, host::param::kProtectScale}) {
    tag->Data().Set(id, host::Value(on));
  }
}

void ApplyCameraIntrinsics(host::Object& camera, const LensImage& image) {
  const CameraIntrinsics lens = ProjectorCameraIntrinsics(image);
  camera.SetParameter(host::param::kFocalLength, lens.focal_mm);
  camera.SetParameter(host::param::kApertureWidth, lens.sensor_mm);
  camera.SetParameter(host::param::kFilmOffsetX, lens.offset_x_widths);
  // The vertical offset changes its sign for the host: 0.25 heights become -0.25.
  camera.SetParameter(host::param::kFilmOffsetY, -lens.offset_y_heights);
}

host::Matrix LookOutOfBody(const host::Vector& direction) {
  return LookAlong(BodyBeamFrame(ToEngineAxes(direction)));
}

}  // namespace

void AddProjectorCamera(host::Object& rig, host::Object* last_rig, const host::Vector& direction,
                        const LensImage& image, double gate_clearance) {
  host::Object* last_camera = FindProjectorCamera(last_rig);
  // Removing the camera hands its ownership over from the old rig, so it can go into the new one.
  auto camera = last_camera ? last_camera->Remove() : MakeProtectedCamera();
  if (!camera) return;

  // The locks are lifted just for the new placement and set again right after it.
  Protect(*camera, 0);
  camera->SetLocal(LookOutOfBody(direction));
  Protect(*camera, 1);
  // The projection gate before the lens stays out of view.
  const double gate = ProjectionGateScale(image, gate_clearance);
  camera->SetParameter(host::param::kNearClipOn, int32_t{1});
  // Width times throw ratio is the distance: a gate scale of 10 at a ratio of 2 clips at 20.01,
  // just behind the gate.
  camera->SetParameter(host::param::kNearClip, gate * image.throw_ratio + 0.01);
  ApplyCameraIntrinsics(*camera, image);
  rig.InsertFirst(std::move(camera));
}

void AddStackMapCamera(host::Object& unit, const host::Vector& direction, const LensImage& image,
                       std::int32_t number) {
  auto camera = host::NewObject(host::type::kCamera);
  if (!camera) return;
  camera->SetName("StackMapCamera");
  camera->SetLocal(LookOutOfBody(direction));
  ApplyCameraIntrinsics(*camera, image);
  // The same number that the caller gives this machine's gobo request, by which the camera can be
  // told from those of other machines.
  camera->Data().Set(param::kCameraNumber, host::Value(number));
  camera->SetNodeBit(host::node_bit::kInternalObject);
  unit.InsertFirst(std::move(camera));
}

}  // namespace halvo
