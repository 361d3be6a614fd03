/*
 * Renders one picture of the report from a copy of the scene. FrameRender::Start makes or takes
 * over a copy, sets its projectors as the request wants them, puts a camera of its own into it and
 * hands it to a render thread. Finish waits for that thread, joins it, writes the plan labels and
 * gives the bitmap away. From the start of the thread until the join, the copy and the bitmap
 * belong to the render. Afterwards the copy can serve another Start, which first takes out the
 * camera left by the frame before.
 */
#include "report/pages/frame_render.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <new>
#include <system_error>
#include <utility>

#include "host/ids.h"
#include "host/plugin.h"
#include "host/render.h"
#include "host/viewport.h"
#include "interaction/camera_mapping.h"
#include "projector/slides/slide_update.h"
#include "report/document/scene_data.h"
#include "report/pages/plan_drawing.h"
#include "rules/projector/parameters.h"
#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"
#include "rules/report/report_text.h"
#include "scene/convert.h"
#include "scene/manager_state.h"
#include "scene/mapped_cameras.h"
#include "scene/rig_search.h"
#include "scene/scene_bounds.h"

namespace halvo {
namespace {

constexpr char kOutOfMemory[] = "Out of memory.";

// One text for all frames. Start clears it and PlaceCamera fills it, both on the calling thread;
// the render thread doesn't touch it. A Start that fails before its camera is placed leaves it
// empty.
std::string framing_log;

// Seconds by a steady clock, so a change of the system time neither shortens nor stretches a time
// limit.
double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

bool IsListed(const std::vector<std::string>& keys, const std::string& key) {
  return std::find(keys.begin(), keys.end(), key) != keys.end();
}

std::string TextOf(const Vector3D& v, int decimals = 1) {
  return RbFixed(v.x, decimals) + " / " + RbFixed(v.y, decimals) + " / " + RbFixed(v.z, decimals);
}

void LogFraming(const host::Object& camera, const SpaceBox& bounds) {
  const host::Matrix place = camera.Global();
  framing_log = bounds.IsEmpty() ? ""
                                 : "bounds " + TextOf(bounds.low) + " to " + TextOf(bounds.high) +
                                       " cm, centre " + TextOf(bounds.Centre()) + ", ";
  // With empty bounds there is no centre to measure from, so only the camera itself is logged.
  framing_log += "camera " + TextOf(FromHost(place.off)) + " cm";
  if (!bounds.IsEmpty())
    framing_log += ", distance " + RbFixed((FromHost(place.off) - bounds.Centre()).Length(), 1) + " cm";
  framing_log += ", focal length " + RbFixed(camera.Data().GetReal(host::param::kFocalLength), 1) +
                 " mm, aperture " + RbFixed(camera.Data().GetReal(host::param::kApertureWidth), 1) +
                 " mm, looking along " + TextOf(FromHost(place.v3), 2);
}

// Above the scene, with its depth running up the picture, and far enough that heights hardly show.
void LookFromTop(host::Object& camera, const SpaceBox& bounds, double aspect) {
  constexpr double kFocal = 100, kFilm = 36, kMargin = 1.04;
  const Vector3D half = bounds.HalfSize();
  // Half the width the picture must show. A scene of 800 x 600 cm in a 4:3 picture has half.x =
  // 400 and half.z * 4/3 = 400, with the margin 416. The 1.0 keeps a scene without extent from
  // putting the camera right on it.
  const double half_width = std::max({half.x, half.z * aspect, 1.0}) * kMargin;
  camera.Data().Set(host::param::kFocalLength, kFocal);
  camera.Data().Set(host::param::kApertureWidth, kFilm);
  host::Vector place = ToHost(bounds.Centre());
  // At distance d the camera sees a width of d * film / focal. For a half width of 416 that makes
  // 416 * 2 * 100 / 36 = 2311 cm, counted from the top of the scene, so that its highest parts fit
  // too.
  place.y = bounds.high.y + half_width * 2 * kFocal / kFilm;
  camera.SetGlobal({place, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}});
  // Even light, by which a plan is read. It goes with the camera.
  auto light = host::NewObject(host::type::kLight);
  if (!light) return;
  light->Data().Set(host::param::kLightBrightness, 0.8);
  camera.InsertFirst(std::move(light));
}

// A frame of another shape shows the whole picture and more around it.
void FitPicture(const host::Container& projector, double frame_aspect, host::Object& camera) {
  const double width = projector.GetInt(param::kUsedMatrixH), height = projector.GetInt(param::kUsedMatrixV);
  // Without a picture size there is no shape to fit, and the division below would have no meaning.
  // The lens stays as it was copied.
  if (width < 1 || height < 1) return;
  const double growth = frame_aspect / (width / height);
  const auto scale = [&](std::int32_t id, double factor) {
    camera.Data().Set(id, camera.Data().GetReal(id) * factor);
  };
  // A 1920 x 1080 picture in a 2:1 frame gives a growth of 1.125. The aperture goes from 36 to
  // 40.5 mm, which leaves the visible height at 20.25 mm. The offset counts in picture widths, so
  // it shrinks by the same factor to stay in place.
  if (growth > 1) {
    scale(host::param::kApertureWidth, growth);
    scale(host::param::kFilmOffsetX, 1 / growth);
  } else {
    // The aperture is a width, so a taller frame gains height without a change to it. Only the
    // vertical offset has to shrink: in a 4:3 frame the picture above fills 0.75 of the height.
    scale(host::param::kFilmOffsetY, growth);
  }
}

// A value that SetSwitches alters for a frame has to be listed here. Otherwise a reused copy would
// keep it for the next frame, and the comparison wouldn't see the change.
constexpr std::array kSwitches = {param::kSlideOn, param::kShowsSlide, param::kSlideFile,
                                  param::kSolo,    param::kMuted,      param::kKeepLight};

// The projector's own switches, changed as the frame wants them. False when the copy has them already.
bool SetSwitches(const host::Container& own, host::Object& copy, const FrameRequest& request) {
  // Works on a second container and starts each switch from the scene's value, not from the
  // copy's, which may still hold the test pattern or solo of an earlier frame.
  host::Container wanted = copy.Data();
  for (const param::Id id : kSwitches) {
    if (own.Has(id)) {
      wanted.Set(id, own.Get(id));
    } else {
      // What the scene doesn't set must be absent here too, or the value of an earlier frame would
      // stay.
      wanted.Remove(id);
    }
  }
  const std::string key = ProjectorKey(copy);
  // A key on both lists gets the test pattern, since the first branch wins. The second one spares
  // projectors with a slide file: they go on showing it.
  if (IsListed(request.test_pattern_keys, key)) {
    wanted.Set(param::kSlideOn, true);
    wanted.Set(param::kShowsSlide, true);
    wanted.Set(param::kSlideFile, host::FileName());
  } else if (IsListed(request.test_pattern_off_keys, key) && wanted.GetFileName(param::kSlideFile).empty()) {
    wanted.Set(param::kShowsSlide, false);
  }
  // With a solo key each projector's switch is written, on for the one and off for the others.
  // Without one the scene's own solo switches stay.
  if (!request.solo_key.empty()) wanted.Set(param::kSolo, key == request.solo_key);
  // Projectors' own lights know what stands in their way. The viewport has textures in place of some.
  wanted.Set(param::kKeepLight, true);

  // Compared before anything is written, so that a projector that already fits isn't marked as
  // changed.
  const bool has_them = std::all_of(kSwitches.begin(), kSwitches.end(),
                                    [&](param::Id id) { return wanted.Get(id) == copy.Data().Get(id); });
  if (has_them) return false;
  copy.Data() = std::move(wanted);
  copy.MarkChanged(host::change::kData);
  return true;
}

// A built rig as the frame wants it.
void SetRig(host::Object& rig, int machines, bool is_looked_through) {
  // Both values are set outright, not multiplied or toggled, so a rig in a reused copy can pass
  // through here again. Two machines get 0.5 each and add up to 1; bodies hidden for an earlier
  // frame come back with kInherit.
  ForEachMachinePart(rig, [&](host::Object& part) {
    // Machines of a stack throw one picture: it is to be read as if it came from one.
    if (part.Type() == host::type::kLight) part.Data().Set(host::param::kLightBrightness, 1.0 / machines);
    // What the light passes by doesn't stand in the view either.
    if (IsMachineBody(part)) {
      part.render_visibility = is_looked_through ? host::Visibility::kOff : host::Visibility::kInherit;
    }
  });
}

// What a projector throws depends on its switches.
void PrepareProjectors(const host::Document& scene, host::Document& copy, const FrameRequest& request,
                       bool is_new) {
  RemoveModuleCamerasAndTags(copy.FirstObject());
  // The two lists are paired by position. That holds only while the copy has the same projectors
  // in the same order as the scene, one reason why a copy mustn't be reused after the scene has
  // changed.
  const std::vector<host::Object*> own = CollectProjectorsUnder(scene.FirstObject());
  const std::vector<host::Object*> projectors = CollectProjectorsUnder(copy.FirstObject());
  std::vector<host::Object*> changed;
  for (std::size_t i = 0; i < projectors.size(); ++i) {
    // SetSwitches stands first because it must run for each projector; behind is_new the short
    // circuit would skip it in a new copy.
    if (SetSwitches(own[i]->Data(), *projectors[i], request) || is_new) changed.push_back(projectors[i]);
  }
  if (!request.solo_key.empty()) ApplySoloToProjectors(projectors);
  // This makes slides for projectors that had none. Built as for the render, the rigs stand until then.
  const host::BuildHelp help{.flags = host::BuildHelp::kInternalRender};
  copy.Evaluate(true, true, &help);
  // Has to follow Evaluate, which makes the missing slides. In a reused copy only projectors with
  // altered switches need it.
  for (host::Object* projector : changed) {
    ApplyTestPatternLink(*projector);
    CopySlideImageSettings(*projector);
  }
  // Goes through all projectors, not just the changed ones: another source key alone changes whose
  // machine bodies are hidden.
  for (const host::Object* projector : projectors) {
    if (projector->Cache()) {
      SetRig(*projector->Cache(), CountStackUnits(*projector),
             ProjectorKey(*projector) == request.source_key);
    }
  }
}

// Null for the key of another camera.
const host::Object* FindProjector(const host::Document& scene, const std::string& key) {
  if (!IsProjectorKey(key)) return nullptr;
  const std::vector<host::Object*> projectors = CollectProjectorsUnder(scene.FirstObject());
  const auto found = std::ranges::find(
      projectors, key, [](const host::Object* projector) { return ProjectorKey(*projector); });
  return found == projectors.end() ? nullptr : *found;
}

// The camera of the scene that a key names. Null with the reason.
host::Object* FindSource(const host::Document& scene, const std::string& key, std::string& error) {
  // A projector that is found but has no camera ends the search with its own reason. A projector
  // key that is no longer in the scene falls through to the cameras and ends with the message at
  // the bottom.
  if (const host::Object* const projector = FindProjector(scene, key)) {
    host::Object* const camera = FindProjectorCamera(projector->Cache());
    if (!camera) error = "This projector has no camera yet: select it once so it is built.";
    return camera;
  }
  for (host::Object* camera : CollectSceneCameras(scene)) {
    if (CameraKey(*camera) == key) return camera;
  }
  error = "The camera of this frame is no longer in the scene.";
  return nullptr;
}

// Puts a camera for the frame into the copy. False with the reason.
bool PlaceCamera(host::Document& scene, const FrameRequest& request, std::string& error) {
  auto made = host::NewObject(host::type::kCamera);
  if (!made) {
    error = kOutOfMemory;
    return false;
  }
  // Measured before the new camera goes in. The top view is framed by these bounds; for the other
  // views they only serve the log.
  const SpaceBox bounds = BoundsOfScene(scene, host::Sight::kRender);
  const host::View& view = scene.ActiveView();
  if (request.source_key == kTopViewKey) {
    if (bounds.IsEmpty()) {
      error = "Nothing to render.";
      return false;
    }
    LookFromTop(*made, bounds, static_cast<double>(request.width) / request.height);
  } else if (request.source_key == kCurrentViewKey) {
    // This reads the view of the copy, so a reused copy must have its view settings back by now.
    // If the view looks through no scene camera, the new one keeps its initial lens.
    made->SetGlobal(view.CameraMatrix());
    if (host::Object* const seen = view.SceneCamera()) CopyCameraLens(*seen, *made);
  } else {
    host::Object* const source = FindSource(scene, request.source_key, error);
    if (!source) return false;
    made->SetGlobal(source->Global());
    CopyCameraLens(*source, *made);
    for (const std::int32_t id : {host::param::kNearClipOn, host::param::kNearClip}) {
      made->Data().Set(id, source->Data().Get(id));
    }
    // Only a projector has a picture of its own shape to fit. Other cameras keep the lens just
    // copied.
    if (const host::Object* const projector = FindProjector(scene, request.source_key))
      FitPicture(projector->Data(), static_cast<double>(request.width) / request.height, *made);
  }
  LogFraming(*made, bounds);
  // The document takes over the camera, and the view points to it. That is how RemoveFrameCamera
  // finds it later.
  scene.ActiveView().SetSceneCamera(scene.InsertObject(std::move(made)));
  return true;
}

// The copy is seen as its scene again.
void RemoveFrameCamera(const host::Document& scene, host::Document& copy) {
  // The camera goes first: once the settings are copied, the view no longer leads to it.
  if (host::Object* const camera = copy.ActiveView().SceneCamera()) camera->Remove();
  copy.ActiveView().CopySettings(scene.ActiveView());
}

std::int32_t EngineOf(const FrameRequest& request) {
  // An engine asked for by number, 0 included, outranks the quality.
  if (request.renderer >= 0) return request.renderer;
  return request.quality == kRealisticQuality ? host::render_engine::kStandard
                                              : host::render_engine::kHardwarePreview;
}

std::string FailureText(int code) {
  return "The render failed (code " + std::to_string(code) + ").";
}

}  // namespace

FrameRequest RequestOf(const QueuedFrame& frame) {
  FrameRequest request{
      .source_key = frame.source_key, .width = frame.width, .height = frame.height, .quality = frame.quality};
  // A projector's key goes on exactly one of the two lists. For other cameras the test pattern and
  // solo marks of the frame are ignored.
  if (IsProjectorKey(frame.source_key)) {
    (frame.test_pattern ? request.test_pattern_keys : request.test_pattern_off_keys) = {frame.source_key};
    if (frame.solo) request.solo_key = frame.source_key;
  }
  return request;
}

std::unique_ptr<FrameRender> FrameRender::Start(const host::Document& scene, const FrameRequest& request,
                                                std::string& error,
                                                std::unique_ptr<host::Document> earlier_copy) {
  error.clear();
  framing_log.clear();
  if (request.width < 1 || request.height < 1 || request.source_key.empty()) {
    error = "Nothing to render.";
    return nullptr;
  }
  const std::int32_t engine = EngineOf(request);
  if (engine != host::render_engine::kStandard && engine != host::render_engine::kHardwarePreview) {
    error = FailureText(host::kRenderFailed);  // never another engine's picture in its place
    return nullptr;
  }
  std::unique_ptr<FrameRender> render(new FrameRender);
  // Asked before the move below, which leaves earlier_copy empty. Whenever Start fails, a copy
  // passed to it is gone, and the next call has to make a new one.
  const bool is_new = !earlier_copy;
  render->copy_ = is_new ? scene.CopyForRender() : std::move(earlier_copy);
  render->bitmap_ = host::Bitmap::Create(request.width, request.height);
  if (!render->copy_ || !render->bitmap_) {
    error = kOutOfMemory;
    return nullptr;
  }
  if (!is_new) RemoveFrameCamera(scene, *render->copy_);
  // Rigs have other lights for an external renderer.
  render->copy_->ActiveRenderSettings().Data().Set(host::param::kRenderEngine, engine);
  // Evaluates the copy, so the engine must be set by now and the old frame camera must be out.
  PrepareProjectors(scene, *render->copy_, request, is_new);
  if (!PlaceCamera(*render->copy_, request, error)) return nullptr;
  // Worked out before the thread starts, while the copy still belongs to this one. Finish writes
  // the marks into the picture.
  if (request.source_key == kTopViewKey)
    render->marks_ = MarksOfProjectors(*render->copy_, request.width, request.height);

  render->started_ = Now();
  // The object stays where it is when the unique_ptr is handed on, and the destructor joins before
  // it goes, so this pointer holds for as long as the thread runs.
  FrameRender* const self = render.get();
  try {
    render->thread_ = std::thread([self, engine] {
      const host::RenderRequest how{.engine = engine, .stop = &self->stop_};
      try {
        self->result_ = host::RenderDocument(*self->copy_, how, *self->bitmap_);
      } catch (const std::bad_alloc&) {
        self->result_ = host::kRenderOutOfMemory;
      }
      // Set last: whoever sees it true also sees the result written before.
      self->finished_ = true;
    });
  } catch (const std::system_error&) {
    error = kOutOfMemory;
    return nullptr;
  }
  return render;
}

FrameRender::~FrameRender() {
  // The request comes before the join, which would otherwise last until the render is complete. A
  // std::thread destroyed while still joinable would end the program.
  stop_.RequestStop();
  if (thread_.joinable()) thread_.join();
}

double FrameRender::Seconds() const {
  return Now() - started_;
}

// The limit counts from Start, not from this call: with 10 s, a call 4 s after the start waits 6 s
// at most before it asks for a stop. The picture is moved out, so it can be had once.
std::unique_ptr<host::Bitmap> FrameRender::Finish(double timeout_s, std::string& error) {
  while (!finished_ && Seconds() < timeout_s) std::this_thread::sleep_for(std::chrono::milliseconds(2));
  // Kept before the stop, because a stopped thread sets finished_ as well and the reason would be
  // lost.
  const bool is_late = !finished_;
  if (is_late) stop_.RequestStop();
  // The result and the bitmap may be read only after this. It can outlast the limit a little,
  // until the render heeds the stop.
  if (thread_.joinable()) thread_.join();
  error.clear();
  // The result counts, not the clock: a render that still got done while it was being stopped
  // delivers its picture.
  if (result_ == host::kRenderOk) {
    WritePlanLabels(marks_, bitmap_);
    return std::move(bitmap_);
  }
  if (is_late) {
    error = "The render took longer than " + RbFixed(timeout_s, 0) + " s and was stopped.";
  } else if (result_ == host::kRenderStopped) {
    error = "Render cancelled.";
  } else if (result_ == host::kRenderOutOfMemory) {
    error = kOutOfMemory;
  } else {
    error = FailureText(result_);
  }
  return nullptr;
}

std::unique_ptr<host::Bitmap> RenderReportFrame(const host::Document& scene, const FrameRequest& request,
                                                double timeout_s, std::string& error) {
  const std::unique_ptr<FrameRender> render = FrameRender::Start(scene, request, error);
  return render ? render->Finish(timeout_s, error) : nullptr;
}

std::string LastFramingLog() {
  return framing_log;
}

}  // namespace halvo
