/*
 * Connects the evaluation of a document with the jobs that bring its projectors up to date. On the
 * main thread Execute follows the view's resolution, the catalogue and the materials itself and
 * posts the projector update; on another thread it compares a key and at most asks for a redraw.
 * The update job either assigns lights and maps cameras or clears both away, depending on
 * SlidesAreLuminous. It then stores the keys that later evaluations compare, and posts a change
 * event when another round is needed.
 */
#include "interaction/projector_scene_hook.h"

#include "host/application.h"
#include "host/registration.h"
#include "projector/slides/projector_materials.h"
#include "projector/slides/slide_update.h"
#include "projector/state/projector_update.h"
#include "scene/change_key.h"
#include "scene/materials/preference_updates.h"
#include "scene/rig_search.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

constexpr int kPriority = 3000;

// Calls a method of a document's hook later, unless the document is closed by then.
template <class Method>
auto ForHookOf(const host::Document& document, Method method) {
  // The job holds the id and not a reference, because the document may be gone when it runs. The
  // hook is looked up again through the document for the same reason.
  return [id = document.Id(), method] {
    host::Document* open = host::FindDocument(id);
    const host::SceneHook* node = open ? open->FindSceneHook(kInteractionHook) : nullptr;
    if (auto* hook = node ? node->PluginAs<ProjectorSceneHook>() : nullptr) (hook->*method)(*open);
  };
}

std::uint64_t ProjectorWatchKey(const host::Document& document) {
  using namespace host::change;
  ChangeKey key;
  key.Add(std::uint64_t{SlidesAreLuminous()}).Add(static_cast<std::uint64_t>(OwnLightBudget()));
  for (const host::Object* projector : CollectProjectorsUnder(document.FirstObject())) {
    key.Add(projector->Id()).Add(std::uint64_t{projector->HasBits(host::bit::kSelected)});
    key.Add(std::uint64_t{projector->ChangeCount(kMatrix | kData | kCache)});
  }
  return key.Value();
}

std::uint64_t MaterialKey(const host::Document& document) {
  ChangeKey key;
  key.Add(std::uint64_t{document.HierarchyChangeCount(host::hierarchy_change::kMaterial)});
  return key.Add(MaterialMix()).Add(MaterialBrightness()).Value();
}

std::uint64_t ContentKey(const host::Document& document) {
  using namespace host::hierarchy_change;
  return ChangeKey()
      .Add(std::uint64_t{document.HierarchyChangeCount(kObject | kHierarchy | kMaterial)})
      .Value();
}

// The slides look otherwise since the preference changed.
void TouchProjectorSlides(host::Document& document) {
  for (host::Object* projector : CollectProjectorsUnder(document.FirstObject())) {
    projector->MarkChanged(host::change::kData);
    CopySlideImageSettings(*projector);
  }
}

}  // namespace

bool RegisterProjectorSceneHook() {
  return host::RegisterSceneHook(
      {.id = kInteractionHook, .name = "Projector Interaction", .level = 1, .priority = kPriority},
      std::make_unique<ProjectorSceneHook>);
}

void ProjectorSceneHook::AddToExecution(host::Node& hook, host::ExecutionList& list) {
  list.Add(hook, kPriority);
}

void ProjectorSceneHook::Execute(host::Node&, host::Document& document, const host::StopTest*, int, int) {
  if (&document != host::ActiveDocument()) return;
  // This is done on whichever thread evaluates, so it stands before the thread test.
  watched_.WatchProjectorsOnExecute(document);
  if (!host::IsMainThread()) return WatchFromOtherThread(document);

  view_resolution_.FollowViewProjectorResolution(document);
  FollowCatalogue(document);
  KeepMaterials(document);
  // Undo may have brought back what was cleared when the projectors took over.
  const bool is_clear = slides_ == Slides::kLitByProjectors && cleared_key_ == ContentKey(document);
  // Luminous slides get an update at every evaluation that comes this far. Otherwise one is posted
  // until a job has cleared the scene, and again once ContentKey differs from what that job
  // stored.
  if (SlidesAreLuminous() || !is_clear) PostDocumentProjectorUpdate(document);
}

bool ProjectorSceneHook::Draw(host::Node&, host::Document& document, host::View& view, int flags) {
  constexpr int kOverTheScene = 1;
  if ((flags & kOverTheScene) && &document.ActiveView() == &view) {
    DrawLumaMapOverlay(luma_map_, &document, &view);
  }
  return true;
}

bool ProjectorSceneHook::MouseInput(host::Node&, host::Document& document, host::View& view,
                                    const host::InputEvent& event) {
  return input_.Take(document, view, event, luma_map_.legend_shown);
}

std::optional<host::Cursor> ProjectorSceneHook::CursorAt(host::Node&, host::Document& document,
                                                         host::View& view, int x, int y) {
  return ViewportCursorAt(document, view, x, y, luma_map_.legend_shown);
}

// Whatever was solved without the catalogue, or with an older one, is solved again when it arrives. A scene
// that was saved with a catalogue keeps its numbers until then.
void ProjectorSceneHook::FollowCatalogue(host::Document& document) {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  // Neither owner coming before the other means that both share one control block. Unlike a
  // comparison of addresses, this holds even when the old catalogue has expired and its memory was
  // used again.
  const bool same = !catalogue_.owner_before(catalogue) && !catalogue.owner_before(catalogue_);
  if (!catalogue || same) return;
  catalogue_ = catalogue;
  // The first catalogue settles just the projectors that were solved without a model; a later,
  // different one settles them all. An empty handle has returned above, so losing the catalogue
  // doesn't make the same one look new when it comes back.
  const bool is_update = std::exchange(knows_catalogue_, true);
  for (host::Object* object : CollectProjectorsUnder(document.FirstObject())) {
    const auto projector = AsProjector(*object);
    if (projector && (is_update || WasSolvedWithoutModel(*object))) SettleProjector(*projector);
  }
}

void ProjectorSceneHook::KeepMaterials(host::Document& document) {
  if (material_key_ != MaterialKey(document)) {
    ApplyPrefsToModuleMaterials(&document);
    // The key is read again after the preferences were applied, since writing to materials can
    // change it. With the key from before, the next evaluation would take the hook's own work for
    // a change.
    material_key_ = MaterialKey(document);
  }
  // Looking for what nothing needs takes all projectors together, so it waits for a pause in the user's work.
  if (purge_key_ == ContentKey(document)) return;
  // Stored before the timer starts, so evaluations with unchanged content don't start it anew.
  purge_key_ = ContentKey(document);
  purge_ = host::StartTimer(0.5, 0.05, ForHookOf(document, &ProjectorSceneHook::PurgeMaterials));
}

// Runs from the timer. The key is taken after the purge, so that removed materials don't count as
// new content; 0 makes KeepMaterials see a difference and start the timer again.
void ProjectorSceneHook::PurgeMaterials(host::Document& document) {
  // What a texture still holds is tried again at the next evaluation.
  purge_key_ = PurgeUnusedModuleMaterials(&document) ? ContentKey(document) : 0;
}

void ProjectorSceneHook::PostDocumentProjectorUpdate(const host::Document& document) {
  // The exchange lets one caller through; the others leave, as the waiting job will see their
  // changes too. If posting fails the flag is taken back, or no update could ever be posted again.
  if (update_pending_.exchange(true)) return;
  if (!host::PostJob(ForHookOf(document, &ProjectorSceneHook::RunDocumentProjectorUpdate))) {
    update_pending_ = false;
  }
}

void ProjectorSceneHook::RunDocumentProjectorUpdate(host::Document& document) {
  // Cleared before the work, so that a change made meanwhile can post the next job.
  update_pending_ = false;
  // The user may have gone to another document between posting and running.
  if (&document != host::ActiveDocument()) return;
  const Slides slides = SlidesAreLuminous() ? Slides::kLuminous : Slides::kLitByProjectors;
  const Slides before = std::exchange(slides_, slides);
  // The first job finds kUnknown, which isn't a switch: the slides are left alone and no further
  // round is forced.
  const bool switched = before != Slides::kUnknown && before != slides;
  if (switched) TouchProjectorSlides(document);

  bool again = switched;
  if (slides == Slides::kLuminous) {
    again |= UpdateDocumentProjectors(document);
  } else {
    // Entering this mode, also at the first job, clears everything including the remembered
    // mapping and selection. Later jobs just remove cameras and tags that have turned up again.
    if (before != slides) {
      ClearCameraMapping(document);
    } else {
      again |= RemoveModuleCamerasAndTags(document.FirstObject()) > 0;
    }
    // Taken after the removal, so that the removal itself isn't seen as new content.
    cleared_key_ = ContentKey(document);
  }
  watch_key_ = again ? 0 : ProjectorWatchKey(document);
  if (again) host::PostChangeEvent();
}

bool ProjectorSceneHook::UpdateDocumentProjectors(host::Document& document) {
  const std::vector<host::Object*> projectors = CollectProjectorsUnder(document.FirstObject());
  // Both results are stored before they are combined. Calling the two within the || would skip the
  // camera mapping whenever the lights had changed.
  const bool lights_changed = own_lights_.AssignLightBudget(document, projectors);
  const CameraMapping::Outcome mapping = camera_mapping_.Update(document, projectors);
  // A mapping that is still pending counts as a change, so the job asks for another round.
  return lights_changed || mapping.changed || mapping.pending;
}

void ProjectorSceneHook::ClearCameraMapping(host::Document& document) {
  const int removed = RemoveModuleCamerasAndTags(document.FirstObject());
  for (host::Object* projector : CollectProjectorsUnder(document.FirstObject())) {
    CopySlideImageSettings(*projector);
  }
  camera_mapping_.Forget();
  own_lights_.ForgetSelection();
  if (removed > 0) host::PostChangeEvent();
}

void ProjectorSceneHook::WatchFromOtherThread(const host::Document& document) {
  // The key is compared first: the flag is set only when a job is about to be posted. In the other
  // order an unchanged key would leave the flag set, with no job to clear it.
  if (watch_key_ == ProjectorWatchKey(document) || watch_pending_.exchange(true)) return;
  if (!host::PostJob(ForHookOf(document, &ProjectorSceneHook::RedrawChangedProjectors))) {
    watch_pending_ = false;
  }
}

void ProjectorSceneHook::RedrawChangedProjectors(host::Document& document) {
  watch_pending_ = false;
  if (&document != host::ActiveDocument()) return;
  // With luminous slides the update that follows stores the key.
  if (!SlidesAreLuminous()) watch_key_ = ProjectorWatchKey(document);
  host::RedrawViews();
}

}  // namespace halvo
