// How the panel is laid out.
#include "host/description.h"
#include "host/registration.h"
#include "projectordatabase/catalogue/queries.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/model/accessory_list.h"
#include "windows/configuration/projector_config_dialog.h"
#include "windows/configuration/visibility_eyes.h"

namespace halvo {
namespace {

// One line of the custom page: the text shown and the gadget that edits the value. The gadget is
// also the key into CustomFieldTable.
struct FieldRow {
  const char* label;
  int32_t gadget;
};

// The id is that of the projector's parameter group, from which the group's own eye gets its keys.
struct FieldGroup {
  param::Id id;
  const char* title;
  std::vector<FieldRow> rows;
};

// Built at the first call and shared from then on. The order here is the order on the panel. A
// gadget listed here has to be in CustomFieldTable as well, since BuildCustomSection looks up its
// parameter and range there without testing for a miss.
const std::vector<FieldGroup>& CustomFieldGroups() {
  static const std::vector<FieldGroup> groups = {
      {param::kBodyGroup,
       "Projector body",
       {{"Width (cm)", config::kBodyWidth},
        {"Height (cm)", config::kBodyHeight},
        {"Depth (cm)", config::kBodyDepth}}},
      {param::kPictureGroup,
       "Matrix",
       {{"Resolution H (px)", config::kMatrixH},
        {"Resolution V (px)", config::kMatrixV},
        {"Brightness (lm)", config::kLumens}}},
      {param::kLensGroup,
       "Optics",
       {{"Type", config::kLensType},
        {"Diameter (cm)", config::kLensDiameter},
        {"L1 (cm)", config::kLensL1},
        {"Offset X from Center (cm)", config::kLensOffsetX},
        {"Offset Y from Center (cm)", config::kLensOffsetY},
        {"Optical Centre X", config::kOpticalCentreX},
        {"Optical Centre Y", config::kOpticalCentreY},
        {"Max Shift Up (1 = half height)", config::kShiftUp},
        {"Max Shift Down (1 = half height)", config::kShiftDown},
        {"Max Shift Left (1 = half width)", config::kShiftLeft},
        {"Max Shift Right (1 = half width)", config::kShiftRight},
        {"L2 (cm)", config::kLensL2},
        {"L3 (cm)", config::kLensL3},
        {"Rotation (deg)", config::kLensRotation},
        {"Throw Ratio min", config::kThrowRatioMin},
        {"Throw Ratio max", config::kThrowRatioMax}}},
      {param::kFrameGroup,
       "Frame",
       {{"Enable frame", config::kFrameSwitch},
        {"Width (cm)", config::kFrameWidth},
        {"Height (cm)", config::kFrameHeight},
        {"Depth (cm)", config::kFrameDepth},
        {"Diameter (cm)", config::kFrameTube}}},
  };
  return groups;
}

constexpr host::Size kRowSpacing{8, 4};

// As the projector's own page calls it.
std::string DescriptionGroupLabel(int32_t group, const std::string& otherwise) {
  // The given text stands in when the generator is not registered, when its description does not
  // load, and when the group is absent or has a blank name.
  const host::Registration* projector =
      host::FindRegistration(host::PluginKind::kGenerator, kCustomProjectorType);
  host::Description page;
  if (!projector || !page.Load(projector->info.description)) return otherwise;
  const host::DescriptionElement* element = page.Find(group);
  return element && !element->Name().empty() ? element->Name() : otherwise;
}

}  // namespace

// Lays out the fixed frame and leaves the two sections as empty groups, which RebuildSections
// fills at the end. That call has to come last, because it flushes and hides groups that must
// exist by then. Id 0 goes to gadgets that are not addressed again.
void ProjectorConfigDialog::CreateLayout() {
  using enum host::Fit;
  SetTitle("Projector Configuration");
  AddArea(config::kHeader, header_);
  Group(0, {.columns = 2, .margins = {10, 4, 10, 0}, .spacing = kRowSpacing});
  AddText(0, "Type:");
  AddCombo(config::kType, {{0, "From database"}, {1, "Custom"}});
  AddText(config::kBrandLabel, "Brand:");
  // Starts without choices; FillBrandCombo supplies them when the database section is built.
  AddCombo(config::kBrand, {});
  EndGroup();
  AddSeparator();
  Group(config::kDatabaseSection, {.fit = kBoth});
  EndGroup();
  // The scrolling group wraps the section proper: rebuilding flushes the inner one, while hiding
  // acts on the outer one, so the scroll area goes along with its content.
  Group(config::kCustomScroll, {.fit = kBoth, .margins = {10, 0, 4, 0}, .scrolls = true, .height = 300});
  Group(config::kCustomSection);
  EndGroup();
  EndGroup();
  AddSeparator();
  Group(0, {.columns = 2, .fit = kRight, .margins = {10, 2, 10, 8}, .spacing = kRowSpacing});
  AddButton(config::kApply, "Apply");
  AddButton(config::kClose, "Close");
  EndGroup();
  RebuildSections();
}

// The eyes belong to the gadgets of the section that they lie in, so both sections are emptied before either
// is built.
void ProjectorConfigDialog::RebuildSections() {
  if (!IsOpen()) return;
  // The section being left goes first, then the one about to be built, which also clears a section
  // that is rebuilt without a change of mode.
  Flush(custom_ ? config::kDatabaseSection : config::kCustomSection);
  Flush(custom_ ? config::kCustomSection : config::kDatabaseSection);
  // Safe to drop only after both flushes, since the flushed gadgets were showing these areas.
  toggles_.clear();
  // The master eye is a member and outlasts the rebuild, so its keys have to be changed to those
  // of the new mode.
  master_toggle_.StandFor(KeysOfMasterEye(custom_));
  if (custom_) {
    BuildCustomSection();
  } else {
    BuildDatabaseSection();
  }
  // True hides. The brand row lies outside both sections, in the frame, and so has to be hidden
  // separately in custom mode.
  Hide(config::kDatabaseSection, custom_);
  Hide(config::kCustomScroll, !custom_);
  Hide(config::kBrandLabel, custom_);
  Hide(config::kBrand, custom_);
}

// Ids count up from kFirstToggle in the order of creation, so the first toggle gets kFirstToggle
// itself, and an id less kFirstToggle is the index into toggles_. The eye reads staged_, thus
// showing edits that are not applied yet.
void ProjectorConfigDialog::AddToggle(param::Id shown) {
  VisibilityToggleArea& area = toggles_.emplace_back(staged_);
  area.StandFor(KeysOfEye(shown));
  AddArea(config::kFirstToggle + static_cast<int32_t>(toggles_.size()) - 1, area, {host::Fit::kLeft});
}

void ProjectorConfigDialog::AddMasterToggle() {
  AddArea(config::kMasterToggle, master_toggle_, {host::Fit::kLeft});
  AddText(0, "Show all", {host::Fit::kAcross});
}

// The model rows are worked out before the lists that show them are added, and the combos are
// filled after they are added, because filling addresses them by id.
void ProjectorConfigDialog::BuildDatabaseSection() {
  using enum host::Fit;
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  // The handle can be empty, in which case the rows are built from a null catalogue. Brand and
  // model come from the staged values, not from the projector.
  models_ = BuildModelRows(catalogue.get(), staged_.GetInt(config::kBrand), staged_.GetInt(config::kModel));
  series_list_.Reveal(models_.selected_group);
  FillBrandCombo();

  Group(0, {.columns = 2, .fit = kBoth, .spacing = {0, 0}});
  AddArea(config::kSeriesList, series_list_, {kDown});
  AddArea(config::kModelList, model_list_, {kBoth});
  EndGroup();
  Group(0, {.columns = 2, .margins = {10, 4, 10, 4}, .spacing = kRowSpacing});
  AddText(0, "Frame:");
  AddCombo(config::kFrame, {});
  AddText(config::kAccessoryLabel, "Accessory:");
  AddCombo(config::kAccessory, {});
  EndGroup();
  FillFrameAccessoryCombos();
  AddArea(config::kSpecifications, specifications_);
  RefreshSpecifications();

  Group(0, {.margins = {10, 4, 10, 4}});
  Group(0, {.columns = 2, .title = "Tabs visible in AM"});
  AddMasterToggle();
  AddToggle(param::kDisplayGroup);
  AddText(0, DescriptionGroupLabel(param::kDisplayGroup, "Display"), {kAcross});
  AddToggle(param::kSpecGroup);
  AddText(0, DescriptionGroupLabel(param::kSpecGroup, "Spec"), {kAcross});
  EndGroup();
  EndGroup();
}

// Which rows appear, and one label, depend on the staged lens type, so a change of type shows up
// here only through a rebuild.
void ProjectorConfigDialog::BuildCustomSection() {
  const int32_t lens_type = staged_.GetInt(config::kLensType);
  Group(0, {.columns = 2, .spacing = kRowSpacing});
  AddMasterToggle();
  EndGroup();
  for (const FieldGroup& group : CustomFieldGroups()) {
    Group(0, {.columns = 3, .spacing = kRowSpacing, .title = group.title});
    AddToggle(group.id);
    AddText(0, "Show all");
    // Fills the third column, so that the first field's eye starts a new row instead of sliding up
    // beside the heading.
    AddText(0, "");
    for (const FieldRow& row : group.rows) {
      // A straight lens (0) gets no L2, L3 or rotation row; a 90 degree lens (1) lacks just L3; a
      // 180 degree lens (2) has them all.
      if (!IsFieldOfLens(row.gadget, lens_type)) continue;
      const ConfigField& field = CustomField(row.gadget);
      AddToggle(field.parameter);
      AddText(0, row.gadget == config::kLensL1 && lens_type == 0 ? "Protrusion (cm)" : row.label,
              {.width = 185});
      if (row.gadget == config::kLensType) {
        AddCombo(row.gadget, {{0, "Straight"}, {1, "90 degrees"}, {2, "180 degrees"}});
      } else if (row.gadget == config::kFrameSwitch) {
        AddCheckbox(row.gadget, "");
      } else {
        AddNumber(row.gadget, RangeOfField(field), {.fit = host::Fit::kAcross, .width = 70});
      }
    }
    EndGroup();
  }
}

// Without a catalogue the list is set all the same, but empty, so brands of an earlier one do not
// linger.
void ProjectorConfigDialog::FillBrandCombo() {
  host::Choices choices;
  if (const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase()) {
    for (const quern::LookupRow& brand : quern::SortedBrands(*catalogue))
      choices.emplace_back(brand.id, brand.Label);
  }
  SetChoices(config::kBrand, std::move(choices));
}

// The projector's lens counts only while the staged model is still the projector's own. Once
// another model is picked, or when no projector is followed, the answer is 0, so a lens is not
// carried over to a model it was not chosen for.
quern::RowId ProjectorConfigDialog::LensOfModel() const {
  const host::Object* projector = Followed();
  const bool has_model =
      projector && projector->Data().GetInt(param::kProjectorId) == staged_.GetInt(config::kModel);
  return has_model ? projector->Data().GetInt(param::kLensId) : 0;
}

void ProjectorConfigDialog::FillFrameAccessoryCombos() {
  // Remembered so that it stays known which lens the entries below were built for.
  labelled_lens_ = LensOfModel();
  // These entries stand without a catalogue too. The catalogue's own are appended after them.
  host::Choices frames = {{0, "No frame"}, {1, "Custom frame"}}, accessories = {{0, "No accessory"}};
  if (const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase()) {
    const quern::RowId model = staged_.GetInt(config::kModel);
    const auto fill = [&](int32_t gadget, host::Choices& choices, bool wants_frames) {
      for (const AccessoryListEntry& entry :
           BuildAccessoryList(*catalogue, model, labelled_lens_, wants_frames)) {
        choices.emplace_back(entry.choice_value, entry.display_text);
      }
      const int32_t chosen = staged_.GetInt(gadget);
      const bool fits = std::any_of(choices.begin(), choices.end(),
                                    [&](const auto& choice) { return choice.first == chosen; });
      // A choice that the new model does not offer falls back to 0, "No frame" or "No accessory".
      // It is reset in staged_ and not just in the combo, so that an Apply cannot write the stale
      // choice.
      if (!fits) staged_.Set(gadget, int32_t{0});
    };
    fill(config::kFrame, frames, true);
    fill(config::kAccessory, accessories, false);
  }
  // One entry means "No accessory" alone, and then label and combo are hidden. Counted here
  // because the list is moved away two lines on.
  const bool has_accessories = accessories.size() > 1;
  SetChoices(config::kFrame, std::move(frames));
  SetChoices(config::kAccessory, std::move(accessories));
  // The selection is set after the choices, so that the value finds its entry in the new list.
  for (const int32_t gadget : {config::kFrame, config::kAccessory}) Set(gadget, staged_.Get(gadget));
  for (const int32_t gadget : {config::kAccessoryLabel, config::kAccessory}) Hide(gadget, !has_accessories);
}

}  // namespace halvo
