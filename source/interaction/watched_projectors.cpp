/*
 * Brings the names, slide data and solo state of a document's projectors up to date during an
 * execute pass. ApplyAutoName comes first, so the comparison with the remembered name sees its
 * result. A new name leads to a test pattern refresh for the whole set, at once on the main thread
 * and through a posted job elsewhere.
 */
#include "interaction/watched_projectors.h"

#include <atomic>

#include "host/application.h"
#include "host/main_loop.h"
#include "projector/slides/slide_update.h"
#include "scene/manager_state.h"
#include "scene/projector_name.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

// At most one job waits.
void PostTestPatternRefresh() {
  static std::atomic<bool> pending = false;
  // The job lowers the flag before it does its work, so a rename during the refresh can post
  // another one. A post that fails lowers it too, or no later refresh would be posted.
  if (pending.exchange(true)) return;
  const bool posted = host::PostJob([] {
    pending = false;
    host::Document* document = host::ActiveDocument();
    if (!document) return;
    for (host::Object* projector : CollectProjectorsUnder(document->FirstObject())) {
      ApplyTestPatternLink(*projector);
    }
    host::PostChangeEvent();
  });
  if (!posted) pending = false;
}

}  // namespace

void WatchedProjectors::WatchProjectorsOnExecute(host::Document& document) {
  const std::vector<host::Object*> projectors = CollectProjectorsUnder(document.FirstObject());
  // Those that were deleted are forgotten when they are many.
  if (known_.size() > 4 * projectors.size() + 16 || projectors.empty()) known_.clear();

  const bool on_main = host::IsMainThread();
  bool renamed = false;
  for (host::Object* projector : projectors) {
    ApplyAutoName(*projector, true);
    Known& known = known_[projector->Id()];
    const std::uint32_t changes = projector->ChangeCount(host::change::kData);
    // Off the main thread the stored count stays as it was, so the next pass on the main thread
    // still sees the difference.
    if (on_main && !(known.slide_is_current && known.data_changes == changes)) {
      // Its test card too: an undone edit has changed what the card tells.
      if (const auto own = AsProjector(*projector)) ApplySlideData(*own);
      known.slide_is_current = true;
      known.data_changes = changes;
    }
    if (known.name != projector->Name()) {
      known.name = projector->Name();
      renamed = true;
    }
  }
  if (renamed && on_main) {
    for (host::Object* projector : projectors) ApplyTestPatternLink(*projector);
  } else if (renamed) {
    PostTestPatternRefresh();
  }
  if (ApplySoloToProjectors(projectors)) host::PostChangeEvent();
}

}  // namespace halvo
