/*
 * Runs the configuration panel: it decides which projector to follow, stages the user's edits and
 * writes them on Apply. Values go from the projector into staged_ and baseline_, from there to the
 * gadgets, and back through ShownValues(), which lays the gadgets' contents over the staged ones.
 * Pending edits are the difference between baseline_ and that result. custom_ tells which section
 * has gadgets, so it must change only after the old gadgets are read and before the section is
 * rebuilt.
 */
#include "windows/configuration/projector_config_dialog.h"

#include <algorithm>

#include "engine/lens/optics_edits.h"
#include "host/application.h"
#include "host/console.h"
#include "host/document.h"
#include "host/questions.h"
#include "projector/generator/configuration.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/service.h"
#include "windows/configuration/visibility_eyes.h"

namespace halvo {
namespace {

std::vector<host::Object*> SelectedCustomProjectors() {
  const host::Document* document = host::ActiveDocument();
  std::vector<host::Object*> projectors =
      document ? document->SelectedObjects() : std::vector<host::Object*>();
  std::erase_if(projectors,
                [](const host::Object* object) { return object->Type() != kCustomProjectorType; });
  return projectors;
}

// Takes objects of every type, so that selecting something other than a projector also counts as a
// new selection in SceneChanged().
std::vector<host::Link> SelectionNow() {
  const host::Document* document = host::ActiveDocument();
  std::vector<host::Link> links;
  if (!document) return links;
  for (const host::Object* object : document->SelectedObjects()) links.emplace_back(object);
  return links;
}

// What the panel shows of a projector.
ConfigValues ValuesOf(const host::Object* projector) {
  ConfigValues values = ReadConfigValues(projector ? &projector->Data() : nullptr);
  // The brand only filters the list of models, so a scene may lack it.
  const quern::CatalogueHandle catalogue =
      values.GetInt(config::kBrand) == 0 ? quern::CurrentProjectorDatabase() : nullptr;
  const quern::ProjectorRow* model =
      catalogue ? quern::FindProjector(*catalogue, values.GetInt(config::kModel)) : nullptr;
  // This goes into the baseline as well, so a brand filled in here doesn't count as an edit.
  // Without a database or a matching row it stays 0.
  if (model) values.Set(config::kBrand, model->IdBrand);
  return values;
}

bool Contains(const std::vector<host::Object*>& objects, const host::Object* object) {
  return std::find(objects.begin(), objects.end(), object) != objects.end();
}

}  // namespace

ProjectorConfigDialog::ProjectorConfigDialog() {
  LoadProjector();
}

bool ProjectorConfigDialog::OpenFor(host::Object* projector) {
  if (projector) {
    // Remembered so that SceneChanged() keeps this projector for as long as the selection stays as
    // it is now, even if the projector isn't part of it.
    selection_ = SelectionNow();
    Follow(projector);
  } else {
    FollowActiveProjector();
  }
  return Open(kProjectorConfiguration, {380, 360});
}

bool ProjectorConfigDialog::RestoreFrom(void* layout) {
  if (IsOpen()) return true;
  FollowActiveProjector();
  return Restore(kProjectorConfiguration, layout);
}

host::Object* ProjectorConfigDialog::Followed() const {
  // Resolved anew at each call, as the projector may be gone or another document may be active.
  // Callers have to expect null.
  return followed_.ResolveAs<host::Object>(host::ActiveDocument());
}

// With A followed and B and C selected, an Apply reaches A alone; with A, B and C selected it
// reaches all three.
std::vector<host::Object*> ProjectorConfigDialog::Targets() const {
  host::Object* followed = Followed();
  std::vector<host::Object*> selected = SelectedCustomProjectors();
  // A projector may have opened the panel itself while others are selected.
  if (followed && !Contains(selected, followed)) return {followed};
  return selected;
}

void ProjectorConfigDialog::SceneChanged() {
  // A projector that opened the panel itself stays until the user selects something else.
  if (Followed() && SelectionNow() == selection_) {
    // Not a no-op: following the same projector again picks up changes that were made to it
    // elsewhere.
    Follow(Followed());
  } else {
    FollowActiveProjector();
  }
}

void ProjectorConfigDialog::FollowActiveProjector() {
  selection_ = SelectionNow();
  const std::vector<host::Object*> selected = SelectedCustomProjectors();
  const host::Document* document = host::ActiveDocument();
  host::Object* active = document ? document->ActiveObject() : nullptr;
  // The active projector comes first, then the one already followed if it is still selected, then
  // the first selected one. This keeps the panel from jumping while a selection grows.
  if (active && active->Type() == kCustomProjectorType) return Follow(active);
  if (host::Object* followed = Followed(); Contains(selected, followed)) return Follow(followed);
  Follow(selected.empty() ? nullptr : selected.front());
}

void ProjectorConfigDialog::Follow(host::Object* projector) {
  const bool is_other = followed_ != host::Link(projector);
  followed_ = host::Link(projector);
  // Others may change the same projector. What the user has staged here goes before that.
  const bool is_stale = !is_other && projector && ListPendingEdits(baseline_, ShownValues()).empty() &&
                        ValuesOf(projector) != baseline_;
  if (is_other || is_stale) {
    // The order matters: loading sets custom_, which decides the section to build, and the values
    // can be pushed only once its gadgets exist.
    LoadProjector();
    RebuildSections();
    PushStagedToGadgets();
  } else if (IsOpen() && !custom_ && labelled_lens_ != LensOfModel()) {
    // The model's lens can become known without any value changing, for instance once the
    // projector has taken the model, and the entries are labelled by it.
    FillFrameAccessoryCombos();
  }
  // Done in any case, since the name and the number of selected projectors may change without a
  // reload.
  RefreshHeader();
  UpdateApplyButton();
}

void ProjectorConfigDialog::LoadProjector() {
  staged_ = ValuesOf(Followed());
  baseline_ = staged_;
  custom_ = IsCustom(staged_);
}

ConfigValues ProjectorConfigDialog::ShownValues() const {
  ConfigValues values = staged_;
  const auto read = [&](int32_t gadget) {
    const host::Value value = Get(gadget);
    // A gadget that gives no value leaves the staged one in place. The others are tidied first, so
    // that a value is compared in the form in which it would be stored.
    if (!std::holds_alternative<std::monostate>(value)) values.Set(gadget, TidiedFieldValue(gadget, value));
  };
  read(config::kType);
  // Just the section that is laid out is read; what was staged for the other type is carried along
  // unchanged.
  for (const ConfigField& field : custom_ ? CustomFieldTable() : DatabaseFieldTable()) read(field.gadget);
  return values;
}

void ProjectorConfigDialog::PushStagedToGadgets() {
  Set(config::kType, staged_.Get(config::kType));
  for (const ConfigField& field : custom_ ? CustomFieldTable() : DatabaseFieldTable()) {
    Set(field.gadget, staged_.Get(field.gadget));
  }
}

bool ProjectorConfigDialog::InitValues() {
  PushStagedToGadgets();
  RefreshHeader();
  UpdateApplyButton();
  return true;
}

bool ProjectorConfigDialog::Command(int32_t gadget, const host::Container& message) {
  const PaneAction action = ReadPaneAction(message);
  switch (gadget) {
    case config::kType:
      ChooseType();
      break;
    case config::kBrand:
      ChooseBrand();
      break;
    case config::kSeriesList:
      models_.selected_group = action.value;
      // The new series has other models, so the old scroll position means nothing to it.
      model_list_.ScrollTo({});
      series_list_.Redraw();
      break;
    case config::kModelList:
      ChooseModel(action.value);
      // The model is staged before this, so a double click applies the very row that was hit.
      if (action.double_click && Followed()) ApplyAndClose();
      break;
    case config::kFrame:
    case config::kAccessory:
      // Staged at once, because the specifications are made from staged_ and not from the gadgets.
      staged_.Set(gadget, Get(gadget));
      RefreshSpecifications();
      break;
    case config::kLensType:
      ChooseLensType();
      break;
    case config::kThrowRatioMin:
    case config::kThrowRatioMax:
      HoldThrowRatios();
      break;
    case config::kApply:
      ApplyAndClose();
      break;
    case config::kClose:
      CloseIfWanted();
      break;
    default:
      // Plain fields end up here too. They match no eye, and what matters for them is the count of
      // edits below.
      ToggleEye(gadget);
      break;
  }
  UpdateApplyButton();
  return true;
}

void ProjectorConfigDialog::ChooseType() {
  // Has to precede the change of custom_: ShownValues() would otherwise look for the gadgets of
  // the new section and lose what was typed in the old one.
  staged_ = ShownValues();
  custom_ = IsCustom(staged_);
  RebuildSections();
  PushStagedToGadgets();
  RefreshHeader();
}

void ProjectorConfigDialog::ChooseBrand() {
  const int32_t brand = host::AsInt(Get(config::kBrand));
  staged_.Set(config::kBrand, brand);
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  // Built without a selected model; ChooseModel() below sets it. Choosing a brand thus also stages
  // the brand's first model.
  models_ = BuildModelRows(catalogue.get(), brand, 0);
  const quern::RowId first = FirstModelId(models_.list);
  models_.selected_group = GroupIndexOfModel(models_.list, first);
  series_list_.Reveal(models_.selected_group);
  model_list_.ScrollTo({});
  // The lists' heights depend on their number of rows, which has just changed.
  LayoutChanged();
  ChooseModel(first);
}

void ProjectorConfigDialog::ChooseModel(quern::RowId model) {
  staged_.Set(config::kModel, model);
  // Kept equal to the staged model, since the lists mark their row by this one.
  models_.selected_model = model;
  series_list_.Redraw();
  model_list_.Redraw();
  FillFrameAccessoryCombos();
  RefreshSpecifications();
}

// Which lengths a lens has depends on it, so the section is laid out anew.
void ProjectorConfigDialog::ChooseLensType() {
  staged_ = ShownValues();
  RebuildSections();
  PushStagedToGadgets();
}

// The largest is never below the smallest.
void ProjectorConfigDialog::HoldThrowRatios() {
  double smallest = host::AsReal(Get(config::kThrowRatioMin));
  double largest = host::AsReal(Get(config::kThrowRatioMax));
  ClampThrowRangeInPlace(smallest, largest);
  Set(config::kThrowRatioMin, smallest);
  Set(config::kThrowRatioMax, largest);
}

void ProjectorConfigDialog::ToggleEye(int32_t gadget) {
  // Gadget 6002 gives toggles_[2]. A gadget below kFirstToggle wraps to a huge index, so the test
  // below checks the gadget itself as well.
  const size_t index = static_cast<size_t>(gadget - config::kFirstToggle);
  if (gadget == config::kMasterToggle) {
    ToggleVisibility(staged_, master_toggle_.Keys());
  } else if (gadget >= config::kFirstToggle && index < toggles_.size()) {
    ToggleVisibility(staged_, toggles_[index].Keys());
  }
  // All are redrawn, because the master eye changes the others and each of them can change what
  // the master shows.
  master_toggle_.Redraw();
  for (VisibilityToggleArea& toggle : toggles_) toggle.Redraw();
}

void ProjectorConfigDialog::ApplyToTargets() {
  host::Document* document = host::ActiveDocument();
  if (!document) return;
  // Read once for all targets. Every one of them gets the full set of values, not just the edited
  // ones, and so they end up alike.
  staged_ = ShownValues();
  document->StartUndo();
  for (host::Object* projector : Targets()) {
    document->AddUndo(host::UndoType::kWholeObject, *projector);
    host::Container before;
    // The projector's old id and frame have to be saved before the write below replaces them; the
    // message then lets the projector compare old with new.
    before.Set(param::kProjectorId, projector->Data().GetInt(param::kProjectorId));
    before.Set(param::kFrameChoice, ReadConfigValues(&projector->Data()).Get(config::kFrame));
    WriteConfigValues(staged_, projector->Data());
    projector->Send(kConfigurationApplied, {.container = &before});
  }
  document->EndUndo();
  // From here on nothing is pending, until the next edit.
  baseline_ = staged_;
}

void ProjectorConfigDialog::ApplyAndClose() {
  ApplyToTargets();
  Close();
}

void ProjectorConfigDialog::CloseIfWanted() {
  const auto edits = Followed() ? ListPendingEdits(baseline_, ShownValues()) : std::vector<PendingEdit>();
  if (!edits.empty()) {
    std::string line = "pending:";
    for (const PendingEdit& edit : edits) {
      // A changed model is left out of the console line, but it still counts in the question.
      if (edit.gadget != config::kModel) line += edit.text;
    }
    host::WriteConsole("LV", "@", {line});
    const std::string count = std::to_string(edits.size()) + (edits.size() == 1 ? " change?" : " changes?");
    if (!host::AskYesNo("Close without applying " + count)) return;
  }
  Close();
}

void ProjectorConfigDialog::RefreshHeader() {
  const host::Object* projector = Followed();
  if (!projector) return header_.Show({});
  header_.Show({.name = projector->Name(),
                .mode = custom_ ? "Custom" : "Database",
                .selected = static_cast<int>(Targets().size()),
                .has_projector = true});
}

void ProjectorConfigDialog::RefreshSpecifications() {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  specifications_.Show(
      FormatSpecSheet(catalogue.get(), staged_.GetInt(config::kModel), staged_.GetInt(config::kFrame)));
}

void ProjectorConfigDialog::UpdateApplyButton() {
  // While the panel is closed there are no gadgets to read or set.
  if (!IsOpen()) return;
  const size_t edits = Followed() ? ListPendingEdits(baseline_, ShownValues()).size() : 0;
  Set(config::kApply, edits ? "Apply (" + std::to_string(edits) + ")" : std::string("Apply"));
  // With several projectors selected, Apply is useful even without edits, as it makes the others
  // like the one shown. Three edits read "Apply (3)", none reads "Apply".
  Enable(config::kApply, Followed() && (edits > 0 || Targets().size() > 1));
}

namespace {

ProjectorConfigDialog& Panel() {
  // Made at the first call and not at program start, because the constructor already asks the host
  // for the active document.
  static ProjectorConfigDialog panel;
  return panel;
}

}  // namespace

bool OpenProjectorConfigDialog(host::Object* projector) {
  return Panel().OpenFor(projector);
}

bool RestoreProjectorConfigDialog(void* layout) {
  return Panel().RestoreFrom(layout);
}

}  // namespace halvo
