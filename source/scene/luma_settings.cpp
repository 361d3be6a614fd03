/*
 * Reads the luma map's parameters from its video post into plain values within usable ranges.
 * FindLumaSettings looks up the post in the active render settings and hands it to
 * ReadLumaSettings, which also samples the gradient. LumaOverlayShownFor builds on both to answer
 * for one view.
 */
#include "scene/luma_settings.h"

#include <algorithm>
#include <utility>

#include "engine/geometry/clamped.h"
#include "rules/light/word_hash.h"
#include "scene/luma_gradient.h"

namespace halvo {

std::optional<LumaSettings> ReadLumaSettings(const host::VideoPost& post, const host::Document& document) {
  const host::Container& data = post.Data();
  const auto gradient = data.GetCustom<host::Gradient>(luma_param::kGradient);
  if (!post.enabled || !gradient) return std::nullopt;
  auto ramp = SampleLumaGradient(*gradient, &document);
  if (!ramp) return std::nullopt;

  LumaSettings settings;
  // A missing value falls back to the member's own default, here 0.8, so settings has to be fresh
  // when the members are read.
  settings.opacity = Clamped(data.GetReal(luma_param::kOpacity, settings.opacity), 0, 1);
  settings.show_legend = data.GetBool(luma_param::kShowLegend, true);
  settings.auto_range = data.GetBool(luma_param::kAutoRange, true);
  settings.minimum_lux = std::max(0.0, data.GetReal(luma_param::kMinimumLux));
  settings.maximum_lux = std::max(0.0, data.GetReal(luma_param::kMaximumLux, settings.maximum_lux));
  settings.occlusion = data.GetBool(luma_param::kOcclusion, true);
  // A cell size of 0 or less becomes 0.2, and a refinement of 7 becomes 4.
  settings.detail.cell_size = std::max(0.2, data.GetReal(luma_param::kCellSize, settings.detail.cell_size));
  settings.detail.refinement =
      std::clamp(data.GetInt(luma_param::kRefinement, settings.detail.refinement), 0, 4);
  settings.detail.show_unlit = data.GetBool(luma_param::kShowUnlit);
  settings.ramp = std::move(*ramp);
  // The id tells one post from another, the change count one edit of its data from the next; both
  // go into the version.
  WordHash version(post.Id());
  version.Add(post.ChangeCount(host::change::kData));
  settings.version = version.Value();
  return settings;
}

std::optional<LumaSettings> FindLumaSettings(const host::Document& document) {
  const host::VideoPost* post = document.ActiveRenderSettings().FirstVideoPost();
  while (post && post->Type() != kLumaMapType) post = post->Next();
  return post ? ReadLumaSettings(*post, document) : std::nullopt;
}

bool LumaOverlayShownFor(const host::Document& document, const host::View& view) {
  // The cheap tests go first, because FindLumaSettings samples the whole gradient. Views are
  // compared by address, so only the active view itself can pass.
  if (&view != &document.ActiveView() || !view.Data().GetBool(kShowLumaMap)) return false;
  const auto settings = FindLumaSettings(document);
  return settings && settings->opacity > 0;
}

}  // namespace halvo
