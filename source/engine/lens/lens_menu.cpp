/*
 * Builds a projector's lens list, puts it in display order, and narrows a list of lens ids to
 * those that suit a throw ratio. Sorting pairs each row with the priority and commercial range of
 * its relation to the projector, then writes the rows back into the caller's vector. The narrowing
 * works on throw windows evaluated beforehand and keeps the order of the ids it is given.
 */
#include "engine/lens/lens_menu.h"

#include <algorithm>
#include <iterator>
#include <tuple>

#include "projectordatabase/catalogue/lookups.h"

namespace halvo {
namespace {

struct MenuLens {
  const quern::LensRow* row = nullptr;
  std::int32_t priority = 0;
  double low = 0;
  double high = 0;
};

auto ByRange(const MenuLens& lens) {
  return std::tuple(lens.priority, lens.low, lens.high);
}

// Lenses without a range follow the others of their priority, by name.
auto ByRangeAndName(const MenuLens& lens) {
  const bool has_range = lens.low > 0;
  // false sorts before true, so the negated flag puts the lenses with a range first.
  return std::tuple(lens.priority, !has_range, has_range ? lens.low : 0, has_range ? lens.high : 0,
                    quern::DisplayName(*lens.row));
}

}  // namespace

std::vector<const quern::LensRow*> LensMenuOfProjector(const quern::ProjectorDatabase& catalogue,
                                                       std::int32_t projector_id, bool catalogue_order) {
  std::vector<const quern::LensRow*> lenses;
  if (catalogue_order) {
    lenses = quern::LensesOfProjector(catalogue, projector_id);
  } else if (const auto found = catalogue.index.relations_of_projector.find(projector_id);
             found != catalogue.index.relations_of_projector.end()) {
    for (const auto position : found->second) {
      if (const auto* lens = quern::FindLens(catalogue, catalogue.Relations[position].IdLens)) {
        lenses.push_back(lens);
      }
    }
  }
  SortLensesForDisplay(catalogue, projector_id, lenses, catalogue_order);
  return lenses;
}

void SortLensesForDisplay(const quern::ProjectorDatabase& catalogue, std::int32_t projector_id,
                          std::vector<const quern::LensRow*>& lenses, bool by_range_only) {
  std::vector<MenuLens> menu;
  menu.reserve(lenses.size());
  for (const quern::LensRow* row : lenses) {
    // A lens without a relation to this projector stays in the list with priority 0 and no range.
    MenuLens lens{row};
    if (const auto* relation = quern::FindRelation(catalogue, projector_id, row->IdLens)) {
      lens = {row, relation->PriorityLensesRange, relation->CommercialRatioMin, relation->CommercialRatioMax};
    }
    menu.push_back(lens);
  }
  if (by_range_only) {
    // Stable, so lenses with equal keys keep the order in which they came in.
    std::ranges::stable_sort(menu, {}, ByRange);
  } else {
    std::ranges::stable_sort(menu, {}, ByRangeAndName);
  }
  std::ranges::transform(menu, lenses.begin(), &MenuLens::row);
}

std::vector<std::int32_t> LensesOfferedInMenu(std::span<const std::int32_t> lens_ids,
                                              std::span<const LensThrowWindow> windows,
                                              std::int32_t current_lens_id, bool lens_locked, double ratio) {
  const auto offered = [&](std::int32_t id) {
    if (lens_locked || ratio <= kNoRatio || id == current_lens_id) return true;
    // Searched from the back: if a lens id has several windows, the last one decides.
    const auto last = std::find_if(windows.rbegin(), windows.rend(),
                                   [&](const LensThrowWindow& window) { return window.lens_id == id; });
    // A window without a positive end says nothing about the ratio, so it can't rule its lens out.
    return last == windows.rend() || !ThrowWindowBounds(*last).ok || LensWindowCovers(*last, ratio);
  };
  std::vector<std::int32_t> menu;
  std::ranges::copy_if(lens_ids, std::back_inserter(menu), offered);
  return menu;
}

}  // namespace halvo
