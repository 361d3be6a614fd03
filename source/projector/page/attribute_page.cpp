/*
 * Adapts a projector's attribute page to its present data. AdjustAttributePage first sets the
 * captions and the padlock, then builds an AttributePage, which reads the parameters and resolves
 * the model once, hides what doesn't apply, and fills the drop-down lists from the catalogue.
 * IsProjectorParameterEnabled stands apart: it works from the container alone and says what can be
 * edited among the fields that are shown.
 */
#include "projector/page/attribute_page.h"

#include <algorithm>

#include "engine/lens/lens_menu.h"
#include "host/ids.h"
#include "projector/page/card_settings.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/model/accessory_list.h"
#include "rules/projector/picture_matrix.h"
#include "rules/projector/shapes.h"
#include "rules/projector/visibility_keys.h"
#include "scene/projector_values.h"

namespace halvo {
namespace {

// Both section numbers lie inside the range of IsCardSetting, so IsProjectorParameterEnabled has
// to tell them from real card settings.
constexpr param::Id kCardSection = 41901;
constexpr param::Id kCardContentSection = 41910;  // texts and pictures

void Rename(host::Description& page, param::Id id, const std::string& name) {
  host::DescriptionElement* element = page.Find(id);
  if (!element) return;
  // Both names are set, or the page could go on showing the old text where it uses the short one.
  for (auto key : {host::element::kName, host::element::kShortName}) element->settings.Set(key, name);
}

// Serves for a single adjustment: it holds references to the container and the page, and its
// copies of the parameters don't follow later changes.
class AttributePage {
 public:
  // Without a stored mask each field may show (~0). A stored one has its two lowest bits forced
  // on, so 8 becomes 11.
  AttributePage(ModelCache& cache, const host::Container& data, host::Description& page)
      : data_(data),
        page_(page),
        p_(ReadParameters(data)),
        model_(cache.Resolve(data)),
        spec_(FoundSpec(p_, model_.spec.get())),
        frame_(FrameChoiceOf(p_)),
        mask_(data.Has(param::kVisibilityMask) ? data.GetInt(param::kVisibilityMask) | 3 : ~0) {}

  void HideElements();
  void FillChoices();

 private:
  void HideCustomFields();
  void HideFrameFields();
  // Shows those fields of a group that the mask names. True when there are any.
  bool ShowMaskedFields(param::Id group, std::int32_t mask);
  bool PitchIsGiven() const;
  void SetChoices(param::Id id, std::vector<std::pair<std::int32_t, std::string>> choices);
  std::vector<std::pair<std::int32_t, std::string>> Lenses() const;
  std::vector<std::pair<std::int32_t, std::string>> Accessories(bool frames) const;

  const host::Container& data_;
  host::Description& page_;
  const ProjectorParameters p_;
  // Must stay declared before spec_, which is looked up from this model's spec. Members are
  // initialised in the order of declaration, not in that of the constructor's list.
  const ResolvedModel model_;
  // Null when no spec was found, so check it before use.
  const ProjectorSpec* const spec_;
  const std::int32_t frame_;
  const std::int32_t mask_;
};

// Tells three states apart: a custom projector, a model of the catalogue, and an empty one with
// neither, for which most groups vanish. Each element is told its state either way, so one hidden
// earlier comes back when it applies again.
void AttributePage::HideElements() {
  const bool has_model = !IsCustom(p_) && p_.projector_id >= 1;
  const bool empty = !IsCustom(p_) && !has_model;
  const auto hide = [&](bool hidden, std::initializer_list<param::Id> ids) {
    for (param::Id id : ids) page_.Hide(id, hidden);
  };
  // The configuration panel sets these.
  hide(true, {param::kSource, param::kBrandFilter, param::kProjectorId, param::kVisibilityMask,
              param::kProjectionBase, param::kFrameChoice, param::kAccessoryChoice});
  hide(!has_model, {param::kLensId, param::kLensLock, param::kInfoGroup});
  // With a model, exactly one of this field and the next is visible: the built lens while the lens
  // is free, the locked option once it is locked.
  hide(!has_model || p_.lens_lock, {param::kBuiltLens});
  hide(!has_model || !p_.lens_lock, {param::kLockedLensOption});
  hide(!has_model || !data_.GetBool(param::kShowSpecification, true), {param::kSpecGroup});
  hide(!spec_ || !spec_->has_quad_pixel_drive, {param::kQuadPixelDrive});
  hide(empty, {param::kOpticsGroup, param::kReadoutGroup, param::kThrowScaleGroup});
  hide(empty || !(mask_ & VisibilityBit(param::kDisplayGroup)),
       {param::kDisplayGroup, kCardSection, kCardContentSection});
  hide(empty || p_.free_from_target, {param::kBanking});
  // The pitch can be typed only while the stack layout doesn't get it from elsewhere.
  hide(PitchIsGiven(), {param::kStackPitch});
  // The texts have consecutive ids, and each is judged by its own content, so an empty one leaves
  // no blank row.
  for (param::Id id = param::kFirstMachineText; id <= param::kLastMachineText; ++id) {
    hide(data_.GetText(id).empty(), {id});
  }
  HideCustomFields();
  HideFrameFields();
}

bool AttributePage::ShowMaskedFields(param::Id group, std::int32_t mask) {
  bool any = false;
  // The frame's switch is on the panel alone.
  for (const VisibilityKey& field : kVisibilityKeys) {
    // Entries without a mask bit, or whose element isn't on this page, are passed over and don't
    // count towards the result. A group of nothing else therefore reports false and can be hidden.
    if (field.group != group || !field.mask_bit || !page_.Find(field.shown)) continue;
    const bool shown = (mask & field.mask_bit) != 0;
    page_.Hide(field.shown, !shown);
    any |= shown;
  }
  return any;
}

// A model of the catalogue can stand in a custom frame too. It has no switches for the fields.
void AttributePage::HideFrameFields() {
  // Only a custom projector has a mask of its own here; for a catalogue model the full mask lets
  // each frame field show.
  const std::int32_t mask = IsCustom(p_) ? mask_ : ~0;
  const bool any = ShowMaskedFields(param::kFrameGroup, mask);
  // Three things must hold for the group to show: the custom frame is chosen, at least one of its
  // fields is visible, and the mask has the frame's bit.
  page_.Hide(param::kFrameGroup,
             frame_ != kCustomFrameChoice || !any || !(mask & VisibilityBit(param::kCustomFrame)));
}

void AttributePage::HideCustomFields() {
  // Each returns whether there is something to see: a group without fields is hidden too.
  const auto show = [&](param::Id id, bool shown) {
    page_.Hide(id, !IsCustom(p_) || !shown);
    return shown;
  };
  // For a catalogue model the zero mask hides the fields of all three groups.
  const std::int32_t mask = IsCustom(p_) ? mask_ : 0;
  show(param::kBodyGroup, ShowMaskedFields(param::kBodyGroup, mask));
  show(param::kPictureGroup, ShowMaskedFields(param::kPictureGroup, mask));

  const bool bent = p_.lens_type != lens_type::kStraight;
  const bool bent_twice = p_.lens_type == lens_type::kBent180;
  // Gathers whether the lens group has anything to show. The |= matters: with || the later calls
  // would be skipped after the first true, and their fields would keep a stale state.
  bool lens = ShowMaskedFields(param::kLensGroup, mask);
  // L2 and the rotation apply to each lens that isn't straight, L3 only to the one bent by 180
  // degrees. The switch for each can still hide it.
  lens |= show(param::kLensL2, bent && data_.GetBool(param::kShowLensL2, true));
  lens |= show(param::kLensL3, bent_twice && data_.GetBool(param::kShowLensL3, true));
  lens |= show(param::kLensRotation, bent && data_.GetBool(param::kShowLensRotation, true));
  lens |= show(param::kOpticalCentreX, data_.GetBool(param::kShowOpticalCentreX));
  lens |= show(param::kOpticalCentreY, data_.GetBool(param::kShowOpticalCentreY));
  show(param::kLensGroup, lens);

  show(param::kSavePresetButton, true);
  show(param::kLoadPresetButton, true);

  // A straight lens has a single length, so the field isn't numbered.
  Rename(page_, param::kLensL1, bent ? "L1" : "Protrusion");
}

// Then what the user types doesn't count.
bool AttributePage::PitchIsGiven() const {
  // A pitch taken from the body height counts as not given, so the field stays on the page for the
  // user to type in.
  const PitchSource source = StackLayoutOf(p_, spec_).pitch_source;
  return source != PitchSource::kTyped && source != PitchSource::kBodyHeight;
}

void AttributePage::SetChoices(param::Id id, std::vector<std::pair<std::int32_t, std::string>> choices) {
  // A page without this element is left alone, and the choices are dropped.
  if (host::DescriptionElement* element = page_.Find(id)) element->choices = std::move(choices);
}

// The menu of the projector, in its own order, cut down to the lenses LensesOfferedInMenu lets
// through for the present throw ratio, chosen lens and lock. Needs a catalogue, which FillChoices
// checks.
std::vector<std::pair<std::int32_t, std::string>> AttributePage::Lenses() const {
  std::vector<std::pair<std::int32_t, std::string>> choices{{0, "(auto)"}};
  const auto menu = LensMenuOfProjector(*model_.catalogue, p_.projector_id, false);
  std::vector<std::int32_t> ids;
  for (const quern::LensRow* lens : menu) ids.push_back(lens->IdLens);
  const PictureMatrix matrix = PictureMatrixOf(p_, spec_);
  // The throw windows depend on the picture's matrix and width, so the same projector can offer
  // other lenses once these change.
  const auto windows = NodeLensThrowWindows(p_, model_.relations, matrix.h, matrix.v, PositiveWidth(p_));
  const auto offered = LensesOfferedInMenu(ids, windows, p_.lens_id, p_.lens_lock, p_.throw_ratio);
  for (const quern::LensRow* lens : menu) {
    if (std::find(offered.begin(), offered.end(), lens->IdLens) == offered.end()) continue;
    // The label comes first, then the reference, and "Lens" when both are empty, so no row is
    // blank.
    const std::string& name = lens->Label.empty() ? lens->Ref : lens->Label;
    choices.emplace_back(lens->IdLens, name.empty() ? "Lens" : name);
  }
  return choices;
}

std::vector<std::pair<std::int32_t, std::string>> AttributePage::Accessories(bool frames) const {
  std::vector<std::pair<std::int32_t, std::string>> choices;
  if (frames) {
    choices = {{0, "No frame"}, {kCustomFrameChoice, "Custom frame"}};
  } else {
    choices = {{0, "No accessory"}};
  }
  // The spec's lens goes before the chosen one, since the choice may be 0 for automatic, which
  // names no lens.
  const quern::RowId lens = spec_ ? spec_->lens_id : p_.lens_id;
  for (const auto& entry : BuildAccessoryList(*model_.catalogue, p_.projector_id, lens, frames)) {
    choices.emplace_back(entry.choice_value, entry.display_text);
  }
  return choices;
}

void AttributePage::FillChoices() {
  // Lenses and Accessories dereference the catalogue, so this check must come before them. Without
  // a catalogue the lists stay as the page had them.
  if (!model_.catalogue) return;
  std::vector<std::pair<std::int32_t, std::string>> brands;
  for (const quern::LookupRow& brand : quern::SortedBrands(*model_.catalogue)) {
    brands.emplace_back(brand.id, brand.Label);
  }
  SetChoices(param::kBrandFilter, std::move(brands));
  SetChoices(param::kProjectorId,
             quern::ProjectorChoices(*model_.catalogue, data_.GetInt(param::kBrandFilter)));
  SetChoices(param::kLensId, Lenses());
  SetChoices(param::kFrameChoice, Accessories(true));
  SetChoices(param::kAccessoryChoice, Accessories(false));
}

void ShowAsPadlock(host::DescriptionElement* element) {
  if (!element) return;
  element->settings.Set(host::element::kIconOn, host::icon::kLocked);
  element->settings.Set(host::element::kIconOff, host::icon::kUnlocked);
}

}  // namespace

void AdjustAttributePage(ModelCache& cache, const host::Object& projector, host::Description& page) {
  const DrawnSwitches drawn = CountDrawnSwitches(projector);
  Rename(page, param::kDisplayCaption,
         std::to_string(drawn.count) + " of " + std::to_string(drawn.total) + " drawn");
  // One drawn item is enough for the button to offer hiding. With 3 of 16 on it reads "Hide all",
  // with none on "Show all".
  Rename(page, param::kShowAllButton, drawn.count > 0 ? "Hide all" : "Show all");
  ShowAsPadlock(page.Find(param::kLensLock));
  AttributePage adjusted(cache, projector.Data(), page);
  adjusted.HideElements();
  adjusted.FillChoices();
}

// Ids that aren't named here are enabled.
bool IsProjectorParameterEnabled(const host::Container& projector, std::int32_t id) {
  if (IsCardSetting(id)) {
    // The test card can be edited only while the slide is on and no file takes its place. The two
    // sections stay enabled, whatever the slide.
    return id == kCardSection || id == kCardContentSection ||
           (projector.GetBool(param::kSlideOn, true) && projector.GetFileName(param::kSlideFile).empty());
  }
  switch (id) {
    case param::kSlideFile:
      return projector.GetBool(param::kSlideOn, true);
    case param::kStackUnits:
    case param::kStackUnitsCross:
    case param::kStackPitch:
    case param::kStackGap:
    case param::kShowStackUnits:
      // The stack's fields wait for stacking to be switched on.
      return projector.GetBool(param::kStacking);
    case param::kLensId:
      return projector.GetInt(param::kProjectorId) >= 1;
    case param::kShowBankingRing:
      // The same condition under which HideElements hides the banking.
      return !projector.GetBool(param::kFreeFromTarget);
    case param::kThrowRatio:
      // The ratio can be edited only in distance mode. The stored mode goes through EngineMode
      // first, as it may differ from the engine's own.
      return EngineMode(projector.GetInt(param::kOpticsMode)) == kDistanceMode;
    default:
      return true;
  }
}

}  // namespace halvo
