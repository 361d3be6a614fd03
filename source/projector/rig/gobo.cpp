/*
 * Bakes a projector's test card into image files on the RAM disk and returns where they are.
 * GoboTexture works out the wanted card, window and size, then asks one of two caches under a
 * single mutex. Renders share a list of full-size files that drops the one unused for longest.
 * Views keep one file for each machine and bake it small while the user is editing. A timer then
 * marks the affected projectors as changed, and their next build replaces the small file by a full
 * one.
 */
#include "projector/rig/gobo.h"

#include <algorithm>
#include <list>
#include <map>
#include <mutex>
#include <set>

#include "host/application.h"
#include "host/bitmap.h"
#include "host/clock.h"
#include "host/main_loop.h"
#include "projector/slides/slide_material.h"
#include "rules/test_card/card_window.h"
#include "scene/rig_search.h"
#include "shader/test_pattern_shader.h"
#include "shell/texture_ramdisk.h"

namespace halvo {
namespace {

constexpr std::uint32_t kPause = 500;  // milliseconds without a change
constexpr std::size_t kMostRenderGobos = 128;

struct Gobo {
  host::Container card;
  GoboWindow window;
  std::int32_t edge = 0;       // of the file, in pixels
  std::int32_t full_edge = 0;  // which it would have without a hurry
  std::string name;
  host::Location file;

  // Compares what is visible but not the size, which the callers check in their own ways. The file
  // must still exist, so that one deleted from outside is baked again.
  bool Shows(const host::Container& other_card, const GoboWindow& other) const {
    return window.u0 == other.u0 && window.v0 == other.v0 && window.side == other.side &&
           card == other_card && RamDiskTextureExists(name);
  }
};

struct GoboStore {
  std::mutex mutex;
  std::list<Gobo> of_renders;                                           // the one used last comes last
  using Unit = std::tuple<std::uint64_t, std::uint64_t, std::int32_t>;  // document, projector, machine
  std::map<Unit, Gobo> of_views;
  int files_written = 0;

  // Projectors whose gobos are small for now, with their documents.
  std::set<std::pair<std::uint64_t, std::uint64_t>> hurried;
  std::uint32_t last_change = 0;  // in ticks; 0: none yet
  host::Timer rebuild;            // posted while there is one
};

// Never destroyed: builds on other threads may still ask while the program ends.
GoboStore& TheStore() {
  static auto& store = *new GoboStore;
  return store;
}

void RunPendingRebuilds();

// The callers hold the store's mutex, which also guards the timer assigned here.
void PostRebuild(GoboStore& store, std::uint32_t delay) {
  const double seconds = delay * 0.001;
  store.rebuild = host::StartTimer(seconds, std::max(0.01, 0.1 * seconds), RunPendingRebuilds);
}

// The set takes a projector once, however often it is built. A timer that is already running isn't
// restarted; RunPendingRebuilds looks at the age of the last change and waits longer if needed.
void MarkHurried(GoboStore& store, const GoboRequest& request) {
  store.hurried.emplace(request.document.Id(), request.projector.Id());
  if (!store.rebuild) PostRebuild(store, kPause);
}

void RunPendingRebuilds() {
  GoboStore& store = TheStore();
  decltype(store.hurried) hurried;
  {
    const std::lock_guard lock(store.mutex);
    const std::uint32_t age = host::MillisecondTicks() - store.last_change;
    // Waits for the rest of the pause and a little more: 200 milliseconds after the last change,
    // the next try comes in 500 - 200 + 15 = 315.
    if (age < kPause) return PostRebuild(store, kPause - age + 15);
    // The timer is cleared and the set taken over while the mutex is held. Builds that follow can
    // then post a new timer, and the document is locked below without holding the store.
    store.rebuild.reset();
    hurried.swap(store.hurried);
  }
  host::Document* document = host::ActiveDocument();
  if (!document) return;
  const auto lock = document->Lock();
  bool any = false;
  for (host::Object* projector : CollectProjectorsUnder(document->FirstObject())) {
    if (!hurried.contains({document->Id(), projector->Id()})) continue;
    // The mark leads to a new build. ViewGobo then finds the same picture, still small, with the
    // pause over, and bakes it in full size.
    projector->MarkChanged(host::change::kData | host::change::kCache);
    any = true;
  }
  if (any) host::PostChangeEvent();
}

// Draws and writes one. Its file is empty when that fails.
Gobo Bake(GoboStore& store, const GoboRequest& request, host::Shader& card, Gobo gobo, double aspect) {
  const auto bitmap = host::Bitmap::Create(gobo.edge, gobo.edge);
  if (!bitmap || !RenderTestPattern(card, *bitmap, GoboCardWindow(gobo.window, aspect))) return gobo;
  // The number rises with each file, so a new file doesn't take the name of the one it replaces,
  // which may still be in use.
  const std::string number = std::to_string(++store.files_written);
  gobo.name = request.for_render ? "gobo_render_" + number + ".png"
                                 : "gobo_" + std::to_string(request.projector.Id()) + "_" +
                                       std::to_string(request.unit) + "_view_" + number + ".tif";
  WriteRamDiskTexture(bitmap.get(), gobo.name,
                      request.for_render ? host::ImageFormat::kPng : host::ImageFormat::kTiff, gobo.file);
  return gobo;
}

// Only full-size files count as a match. A match moves to the end of the list, which keeps the
// least recently used at the front, where the 129th file pushes it out. A failed bake leaves the
// list as it is.
host::Location RenderGobo(GoboStore& store, const GoboRequest& request, host::Shader& card,
                          const Gobo& wanted, double aspect) {
  auto& gobos = store.of_renders;
  const auto known = std::find_if(gobos.begin(), gobos.end(), [&](const Gobo& gobo) {
    return gobo.edge == wanted.full_edge && gobo.Shows(wanted.card, wanted.window);
  });
  if (known != gobos.end()) {
    gobos.splice(gobos.end(), gobos, known);
    return gobos.back().file;
  }
  Gobo fresh = Bake(store, request, card, wanted, aspect);
  if (fresh.file.empty()) return {};
  gobos.push_back(std::move(fresh));
  if (gobos.size() > kMostRenderGobos) {
    DeleteRamDiskTexture(gobos.front().name);
    gobos.pop_front();
  }
  return gobos.back().file;
}

// Deletes the files together with their entries. ViewGobo calls this only when a new unit appears,
// and before it takes a reference into the map.
void ForgetClosedDocuments(GoboStore& store) {
  std::erase_if(store.of_views, [](const auto& entry) {
    const bool is_closed = !host::FindDocument(std::get<0>(entry.first));
    if (is_closed) DeleteRamDiskTexture(entry.second.name);
    return is_closed;
  });
}

host::Location ViewGobo(GoboStore& store, const GoboRequest& request, host::Shader& card, Gobo wanted,
                        double aspect) {
  const GoboStore::Unit unit{request.document.Id(), request.projector.Id(), request.unit};
  if (!store.of_views.contains(unit)) ForgetClosedDocuments(store);
  Gobo& known = store.of_views[unit];
  // The wanted size is compared with full_edge and not with edge, so a small file still counts as
  // the same picture.
  const bool unchanged = known.full_edge == wanted.full_edge && known.Shows(wanted.card, wanted.window);
  if (unchanged && known.edge == known.full_edge) return known.file;

  // At least 1, because a last_change of 0 means that there was none yet.
  const std::uint32_t now = std::max(host::MillisecondTicks(), 1u);
  if (unchanged && store.last_change != 0 && now - store.last_change < kPause) {
    // The rebuild may have been taken on already, before the last change of another projector.
    MarkHurried(store, request);
    return known.file;
  }
  // A quarter of the size, but at least 256: 2048 becomes 512, and 512 becomes 256. At 256 nothing
  // would be gained, so the full size is baked at once. The first picture of a unit is also full,
  // as it has no name yet.
  const std::int32_t small_edge = std::max(wanted.full_edge / 4, 256);
  if (!unchanged && !known.name.empty() && small_edge < wanted.full_edge) {
    wanted.edge = small_edge;
    store.last_change = now;
    MarkHurried(store, request);
  }
  Gobo fresh = Bake(store, request, card, std::move(wanted), aspect);
  if (fresh.file.empty()) return {};
  // The old file goes only after the new one was written. If the bake fails, the old entry stays
  // and the next build tries again.
  DeleteRamDiskTexture(known.name);
  known = std::move(fresh);
  return known.file;
}

}  // namespace

host::Location GoboTexture(const GoboRequest& request, const LensImage& image) {
  host::Shader* card = FindTestPatternShader(request.projector, &request.document);
  if (!card) return {};
  const double aspect = PositiveOr1(image.aspect);
  const GoboWindow window = UntiltedGoboWindow({image.throw_ratio, aspect, image.shift_h, image.shift_v});
  const std::int32_t edge = GoboEdge(request.card_width, request.for_render, window.side);
  const Gobo wanted{
      .card = card->Data(), .window = window, .edge = edge, .full_edge = edge, .name = {}, .file = {}};

  GoboStore& store = TheStore();
  // Held through the whole bake, so builds on several threads write one file at a time and share
  // the caches and the file counter.
  const std::lock_guard lock(store.mutex);
  return request.for_render ? RenderGobo(store, request, *card, wanted, aspect)
                            : ViewGobo(store, request, *card, wanted, aspect);
}

}  // namespace halvo
