/*
 * Swaps the resolution in the active render settings when the view's camera becomes that of a
 * projector, and swaps it back afterwards. The user's values wait in a container under kUsersOwn,
 * whose presence is the sign that they were replaced. seen_ holds the last projector and chip
 * size, so evaluations without a change end early.
 */
#include "interaction/view_resolution.h"

#include "host/application.h"
#include "host/viewport.h"
#include "rules/projector/parameters.h"
#include "scene/projector_registry.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

namespace render_param {
constexpr std::int32_t kPreset = 6002;
constexpr std::int32_t kWidth = 5008;
constexpr std::int32_t kHeight = 5009;
constexpr std::int32_t kFilmAspect = 6006;
constexpr std::int32_t kPixelAspect = 6008;
constexpr std::int32_t kAll[] = {kPreset, kWidth, kHeight, kFilmAspect, kPixelAspect};
}  // namespace render_param

constexpr std::int32_t kUsersOwn = kInteractionHook;  // a container in the render settings

void CopyResolution(const host::Container& from, host::Container& to) {
  for (const std::int32_t id : render_param::kAll) to.Set(id, from.Get(id));
}

// True when something was written.
bool ApplyProjectorResolution(host::Container& settings, std::int32_t width, std::int32_t height) {
  // The whole container is compared afterwards, so writing equal values reports no change. The
  // film aspect is divided as double: 1920 by 1200 gives 1.6, where integers would give 1.
  const host::Container before = settings;
  const auto set = [&](std::int32_t id, const host::Value& value) { settings.Set(id, value); };
  set(render_param::kPreset, std::int32_t{0});
  set(render_param::kWidth, width);
  set(render_param::kHeight, height);
  set(render_param::kFilmAspect, static_cast<double>(width) / height);
  set(render_param::kPixelAspect, 1.0);
  return !(settings == before);
}

}  // namespace

host::Object* ProjectorOfCamera(host::Object* camera) {
  if (!camera || camera->Type() == kCustomProjectorType) return camera;
  for (host::Node* owner = camera->Owner(); owner; owner = owner->Owner()) {
    if (owner->Type() != kCustomProjectorType) continue;
    auto* projector = static_cast<host::Object*>(owner);
    // The nearest projector above decides. A camera below it that isn't the one of its rig belongs
    // to none.
    return FindProjectorCamera(projector->Cache()) == camera ? projector : nullptr;
  }
  return nullptr;
}

void ViewResolution::FollowViewProjectorResolution(host::Document& document) {
  const host::Object* projector = ProjectorOfCamera(document.ActiveView().SceneCamera());
  // Zeros differ from the -1 in a fresh Seen, so the first call goes on even without a projector.
  // That restores the user's values in a scene that was saved while they were replaced.
  Seen now{0, 0, 0};
  if (projector) {
    const host::Container& data = projector->Data();
    now = {projector->Id(), data.GetInt(param::kUsedMatrixH), data.GetInt(param::kUsedMatrixV)};
  }
  if (now == seen_) return;
  seen_ = now;

  host::Container& settings = document.ActiveRenderSettings().Data();
  const bool replaced = settings.Has(kUsersOwn);
  if (projector) {
    if (now.width <= 0 || now.height <= 0) return;
    // Saved only once: on going straight from one projector to another, the settings hold the
    // first one's resolution and not the user's.
    if (!replaced) {
      host::Container own;
      CopyResolution(settings, own);
      settings.Set(kUsersOwn, std::move(own));
    }
    const bool changed = ApplyProjectorResolution(settings, now.width, now.height);
    if (changed || !replaced) host::PostChangeEvent();
  } else if (replaced) {
    CopyResolution(settings.GetContainer(kUsersOwn), settings);
    settings.Remove(kUsersOwn);
    host::PostChangeEvent();
  }
}

}  // namespace halvo
