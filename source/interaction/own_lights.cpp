/*
 * Decides which projectors keep their light, by a stamp that grows with each new selection.
 * AssignLightBudget has StampSelected bring the stamps up to date, turns them into claims, and
 * writes the answer into those projectors where it differs. The stamps are stored in the
 * projectors themselves, while selected_ and stamps_ remember the last run to tell a new selection
 * from a lasting one.
 */
#include "interaction/own_lights.h"

#include <algorithm>
#include <limits>

#include "host/console.h"
#include "host/viewport.h"
#include "projector/slides/slide_update.h"
#include "rules/manager/light_budget.h"
#include "rules/projector/parameters.h"
#include "scene/rig_search.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

constexpr std::int32_t kHighQualityTransparency = 1070;  // of a view

}  // namespace

void OwnLights::StampSelected(std::span<host::Object* const> projectors) {
  const auto stamp_of = [](const host::Object* projector) {
    return projector->Data().GetInt(param::kSelectionStamp);
  };
  std::int32_t highest = 0;
  for (host::Object* projector : projectors) {
    // Undoing an older change brings back an older stamp, but not the selection of that time.
    const auto known = stamps_.find(projector->Id());
    if (known != stamps_.end() && stamp_of(projector) < known->second) {
      projector->Data().Set(param::kSelectionStamp, std::int32_t{known->second});
    }
    // The highest stamp has to be known before the next loop gives out new ones, and after the
    // older stamps are repaired.
    highest = std::max(highest, stamp_of(projector));
  }
  std::unordered_set<std::uint64_t> selected;
  for (host::Object* projector : projectors) {
    if (!projector->HasBits(host::bit::kSelected)) continue;
    selected.insert(projector->Id());
    if (!selected_.contains(projector->Id())) {
      // With stamps 3, 5 and 0, selecting the third projector gives it 6. Several selected at once
      // get rising stamps in the order of the list. At the largest number the stamp stays there
      // instead of overflowing.
      if (highest < std::numeric_limits<std::int32_t>::max()) ++highest;
      projector->Data().Set(param::kSelectionStamp, highest);
    }
  }
  selected_ = std::move(selected);
  stamps_.clear();
  for (const host::Object* projector : projectors) stamps_[projector->Id()] = stamp_of(projector);
}

bool OwnLights::TurnOffTransparency(host::Document& document) {
  bool changed = false;
  for (const auto& view : document.Views()) {
    if (!view->Data().GetBool(kHighQualityTransparency)) continue;
    view->Data().Set(kHighQualityTransparency, std::int32_t{0});
    changed = true;
  }
  // The test for changed comes first, so that a run without a change doesn't use up the one
  // message.
  if (changed && !std::exchange(told_user_, true)) {
    host::WriteConsole(
        "scene hook",
        "Projector: \"High Quality Transparency\" turned off in the viewport -- with it on, the "
        "projectors that keep their light hide every camera-mapped projection.",
        {});
  }
  return changed;
}

bool OwnLights::AssignLightBudget(host::Document& document, std::span<host::Object* const> projectors) {
  StampSelected(projectors);
  std::vector<LightClaim> claims;
  for (const host::Object* projector : projectors) {
    const std::int32_t stamp = projector->Data().GetInt(param::kSelectionStamp);
    // A projector without a stamp claims one unit, and its stack isn't counted.
    claims.push_back({stamp, stamp > 0 ? CountStackUnits(*projector) : 1});
  }
  const std::vector<bool> keeps = KeepLightsWithin(claims, OwnLightBudget());
  bool changed = false;
  for (std::size_t i = 0; i < projectors.size(); ++i) {
    host::Object& projector = *projectors[i];
    if (projector.Data().GetBool(param::kKeepLight) == keeps[i]) continue;
    projector.Data().Set(param::kKeepLight, bool{keeps[i]});
    projector.MarkChanged(host::change::kData);
    CopySlideImageSettings(projector);
    changed = true;
  }
  const bool any_light = std::ranges::find(keeps, true) != keeps.end();
  // TurnOffTransparency stands on the left so that it also runs when changed is already true.
  return (any_light && TurnOffTransparency(document)) || changed;
}

}  // namespace halvo
