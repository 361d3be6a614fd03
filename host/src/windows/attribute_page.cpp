/*
 * Shows the parameters of the selected objects of one type and writes edits back to all of them.
 * Update compares the rows that the first object now needs with those on show; it renames them in
 * place if they match and otherwise calls Rebuild, then ShowRow fills in the values. Edits from
 * fields arrive through Command and those from custom guis through CustomGui::SendValue, and both
 * end in Edit. StartDrag and EndDrag enclose edits in one undo step, which stays open for as long
 * as a drag lasts. Objects are kept as links and the document by its id, so either may vanish in
 * between.
 */
#include "headless/attribute_page.h"
#include "host/custom_gui.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "host/application.h"
#include "host/border.h"
#include "host/document.h"
#include "host/questions.h"
#include "host/registration.h"
#include "windows/controls.h"
#include "windows/embedded_window.h"

namespace host {
namespace {

constexpr int32_t kContent = 2;  // the group around everything

// The gadgets beside a field.
constexpr int32_t LabelOf(int32_t parameter) {
  // Gadget ids are derived from the parameter's, so no table is needed: parameter 5 has its label
  // at -5 and its browse button at 0x40000005. This needs parameter ids that are positive and
  // below 0x40000000.
  return -parameter;
}
constexpr int32_t BrowseButtonOf(int32_t parameter) {
  return parameter | 0x40000000;
}

// How fields show numbers of a kind.
struct NumberKind {
  const char* kind;
  // What a stored value is multiplied by for showing: a percentage of 0.25 appears as 25, an angle
  // in radians as degrees.
  double factor;
  // Zero also tells FromField that the number is whole and must not become a real.
  int decimals;
  const char* unit;
};
constexpr NumberKind kNumberKinds[] = {{"int", 1, 0, ""},
                                       {"real", 1, 3, ""},
                                       {"length", 1, 2, " (cm)"},
                                       {"percent", 100, 2, " (%)"},
                                       {"angle", 180 / std::numbers::pi, 2, " (°)"}};

// Null for kinds that aren't numbers.
const NumberKind* NumberKindOf(const DescriptionElement& element) {
  const auto found = std::find_if(std::begin(kNumberKinds), std::end(kNumberKinds),
                                  [&](const NumberKind& number) { return element.kind == number.kind; });
  return found == std::end(kNumberKinds) ? nullptr : found;
}

bool IsReadOnly(const DescriptionElement& element) {
  return element.settings.GetBool(element::kReadOnly);
}

// Elements without a field are groups or are shown by a custom gui.
bool HasField(const DescriptionElement& element) {
  constexpr std::string_view kOthers[] = {"bool", "choice", "text", "file", "colour", "button"};
  return NumberKindOf(element) ||
         std::find(std::begin(kOthers), std::end(kOthers), element.kind) != std::end(kOthers);
}

Value ForField(const DescriptionElement& element, const Value& value) {
  // This comes before the kinds, because a read-only element is shown as text whatever it holds.
  if (IsReadOnly(element)) return ReadableText(element, value);
  if (element.kind == "bool") return AsBool(value);
  if (element.kind == "choice" || element.kind == "int") return AsInt(value);
  if (element.kind == "text") return AsText(value);
  if (element.kind == "file") return AsFileName(value);
  if (element.kind == "colour") return AsVector(value);
  const NumberKind* number = NumberKindOf(element);
  return number ? AsReal(value) * number->factor : value;
}

// The way back from ForField: 25 in a percentage field is stored as 0.25. Whole numbers pass
// through untouched and so keep their type.
Value FromField(const DescriptionElement& element, const Value& value) {
  if (element.kind == "file") return FileName{AsText(value)};
  const NumberKind* number = NumberKindOf(element);
  return number && number->decimals > 0 ? AsReal(value) / number->factor : value;
}

// The unit is left out for read-only elements, whose value comes from ReadableText and not from a
// number field.
std::string FieldLabel(const DescriptionElement& element) {
  const NumberKind* number = IsReadOnly(element) ? nullptr : NumberKindOf(element);
  return element.Name() + (number ? number->unit : "");
}

// Names and choices may differ: Rename can change those without making new gadgets.
bool IsSameRow(const DescriptionElement& a, const DescriptionElement& b) {
  return a.id == b.id && a.parent == b.parent && a.kind == b.kind && a.gui == b.gui;
}

}  // namespace

void CustomGui::SendValue(const Value& value, bool in_drag) {
  // The page clears page_ when it closes or drops the gui. What the gui sends after that goes
  // nowhere.
  if (page_) page_->Edit(parameter_, value, in_drag);
}

void CustomGui::SendLayoutChanged() {
  if (!page_) return;
  // The window takes its new height first, so that the layout is then made with it.
  window_->Resize(page_->SizeOf(*this));
  page_->LayoutChanged();
}

AttributePage::AttributePage(Document& document, int32_t type) : document_(document.Id()), type_(type) {
  Open(type, {});
}

AttributePage::~AttributePage() {
  // Closes the undo step of a drag that is still going on. The guis may outlive the page, so they
  // must forget it.
  EndDrag();
  for (const Row& row : rows_) {
    if (row.gui) row.gui->page_ = nullptr;
  }
}

void AttributePage::SetWidth(int width) {
  width_ = width;
  for (const Row& row : rows_) {
    if (row.gui) row.gui->window_->Resize(SizeOf(*row.gui));
  }
  LayoutChanged();
}

CustomGui* AttributePage::Gui(int32_t parameter) const {
  const auto found = std::find_if(rows_.begin(), rows_.end(),
                                  [&](const Row& row) { return row.gui && row.element.id == parameter; });
  return found == rows_.end() ? nullptr : found->gui.get();
}

Size AttributePage::SizeOf(CustomGui& gui) const {
  return {width_, gui.PreferredSize().height};
}

void AttributePage::CreateLayout() {
  // The group starts empty. InitValues calls Update, which fills it once the rows are known.
  Group(kContent, {.margins = {10, 8, 10, 10}});
  EndGroup();
}

bool AttributePage::InitValues() {
  Update();
  return true;
}

void AttributePage::SceneChanged() {
  Update();
}

// Selected objects of other types are left out. The list is empty if the document is gone.
std::vector<Object*> AttributePage::Objects() const {
  const Document* document = FindDocument(document_);
  std::vector<Object*> objects = document ? document->SelectedObjects() : std::vector<Object*>();
  std::erase_if(objects, [&](const Object* object) { return object->Type() != type_; });
  return objects;
}

// Without groups that have nothing to show.
std::vector<AttributePage::Row> AttributePage::RowsOf(Object& object) const {
  Description page = object.Describe();
  std::vector<Row> rows;
  // Going backwards meets the contents of a group before the group itself. A group whose only
  // content is an empty group is dropped too, as the inner one has left no row by then.
  for (auto element = page.Elements().rbegin(); element != page.Elements().rend(); ++element) {
    const bool is_empty_group =
        element->kind == "group" && std::none_of(rows.begin(), rows.end(), [&](const Row& row) {
          return row.element.parent == element->id;
        });
    const bool can_show = element->kind == "group" || HasField(*element) ||
                          FindRegistration(PluginKind::kGui, element->gui) != nullptr;
    // The gui stays null here; Rebuild takes over an old one or makes it.
    if (can_show && !is_empty_group && page.FindVisible(element->id)) rows.push_back({*element, nullptr});
  }
  std::reverse(rows.begin(), rows.end());
  return rows;
}

void AttributePage::Update() {
  const std::vector<Object*> objects = Objects();
  // The first object decides which rows there are. With no objects there are no rows either, which
  // ShowRow relies on when it takes the front one.
  std::vector<Row> rows = objects.empty() ? std::vector<Row>() : RowsOf(*objects.front());
  const std::vector<Link> links(objects.begin(), objects.end());
  // What is being typed was meant for the objects that it was typed for.
  if (links != shown_) window_->SetFocus(nullptr);

  // Given both ends, the comparison also fails when the numbers of rows differ.
  const bool is_same = std::equal(rows.begin(), rows.end(), rows_.begin(), rows_.end(),
                                  [](const Row& a, const Row& b) { return IsSameRow(a.element, b.element); });
  if (is_same) {
    // Keeping the gadgets keeps the focus and what is being typed.
    for (size_t i = 0; i < rows.size(); ++i) Rename(rows_[i].element, std::move(rows[i].element));
  } else {
    Rebuild(std::move(rows));
  }
  // Changed only after the focus was taken away above, so that whatever a field sends on losing it
  // still reaches the earlier objects.
  shown_ = links;
  for (const Row& row : rows_) ShowRow(row, objects);
}

void AttributePage::Rebuild(std::vector<Row> rows) {
  // The gadgets are about to be replaced, so the focus is remembered by id and given to the new
  // gadget with that id at the end.
  const int32_t focus = window_->Focus() ? window_->Focus()->Id() : 0;
  window_->SetFocus(nullptr);
  // The old rows hold their guis until the end of this method, so they can be taken over or closed
  // below.
  const std::vector<Row> before = std::exchange(rows_, std::move(rows));
  for (Row& row : rows_) {
    if (row.element.gui.empty()) continue;
    const auto same = std::find_if(before.begin(), before.end(), [&](const Row& other) {
      return other.gui && IsSameRow(other.element, row.element);
    });
    // A row that stays the same keeps its gui, with its window and whatever state it holds.
    row.gui = same != before.end() ? same->gui : MakeGui(row.element);
  }
  // Those that are left out close at once. One that is just calling back lives until it has returned.
  for (const Row& row : before) {
    // Pointers are compared because a new row may have the same id but another gui.
    if (!row.gui || Gui(row.element.id) == row.gui.get()) continue;
    // A gui that closes in the middle of a drag won't send the final value that would end it.
    EndDrag();
    // Cleared before closing, so that nothing sent on the way out reaches the page.
    row.gui->page_ = nullptr;
    row.gui->Close();
  }
  // Parent 0 stands for the top level; AddRows goes down into the groups from there.
  Flush(kContent);
  AddRows(0);
  Focus(focus);
}

// Gives null when the gui isn't registered or doesn't open. Unless the row has a field of its own,
// AddRows then shows nothing for it.
std::shared_ptr<CustomGui> AttributePage::MakeGui(const DescriptionElement& element) {
  const Registration* registration = FindRegistration(PluginKind::kGui, element.gui);
  std::shared_ptr<CustomGui> gui = registration ? registration->create_gui() : nullptr;
  if (!gui || !gui->Open(registration->info.id, SizeOf(*gui))) return nullptr;
  gui->page_ = this;
  gui->parameter_ = element.id;
  gui->window_->owner = gui;
  return gui;
}

// Adds the rows whose parent is this group and calls itself for groups among them.
void AttributePage::AddRows(int32_t group) {
  // Fields stand in two columns, everything else across both.
  bool in_columns = false;
  // Opens or closes the column group only where the sort of row changes, so neighbouring fields
  // line up in one group. The call after the loop closes one still open; without it the caller's
  // EndGroup would close the wrong group.
  const auto set_columns = [&](bool on) {
    if (on && !in_columns) Group(0, {.columns = 2});
    if (!on && in_columns) EndGroup();
    in_columns = on;
  };
  for (const Row& row : rows_) {
    const DescriptionElement& element = row.element;
    if (element.parent != group) continue;
    set_columns(HasField(element));
    if (HasField(element)) {
      AddField(element);
    } else if (element.kind == "group") {
      Group(element.id, {.title = element.Name()});
      AddRows(element.id);
      EndGroup();
    } else if (row.gui) {
      if (!element.Name().empty()) AddText(LabelOf(element.id), element.Name());
      window_->Add(std::make_shared<EmbeddedWindow>(element.id, row.gui->window_));
    }
  }
  set_columns(false);
}

void AttributePage::AddField(const DescriptionElement& element) {
  constexpr Cell kLabelCell{.width = 175}, kFieldCell{Fit::kAcross};
  const int32_t id = element.id;
  const bool is_button = element.kind == "button";
  // A button carries its own name. The empty label fills the first column so that the button lands
  // in the second.
  AddText(LabelOf(id), is_button ? "" : FieldLabel(element), kLabelCell);
  // The text has the parameter's id, so ShowRow fills it like any other field.
  if (IsReadOnly(element)) return AddText(id, "", kFieldCell);
  if (is_button) return AddButton(id, element.Name());
  if (element.kind == "choice") return AddCombo(id, element.choices);
  if (element.kind == "bool") {
    const SwitchIcons icons{element.settings.GetInt(element::kIconOn),
                            element.settings.GetInt(element::kIconOff)};
    return window_->Add(NewCheckbox(id, "", {}, icons));
  }
  if (element.kind == "colour") return window_->Add(NewColour(id, {}));
  if (element.kind == "text") return window_->Add(NewEntry(id, kFieldCell));
  if (element.kind == "file") {
    // The entry and its button share a group of their own, so that together they take up one cell
    // of the outer columns.
    Group(0, {.columns = 2, .spacing = {4, 0}});
    window_->Add(NewEntry(id, kFieldCell));
    AddButton(BrowseButtonOf(id), "Choose...");
    return EndGroup();
  }
  // The pointer can't be null here: AddRows sends only elements with a field, and the kinds that
  // aren't numbers have returned above.
  AddNumber(id, {.decimals = NumberKindOf(element)->decimals});
}

void AttributePage::Rename(DescriptionElement& element, DescriptionElement now) {
  if (now.choices != element.choices) SetChoices(now.id, now.choices);
  if (now.Name() != element.Name()) {
    const bool is_button = now.kind == "button";
    // A button's name is on the button itself, other names are on the label beside the field.
    Set(is_button ? now.id : LabelOf(now.id), is_button ? now.Name() : FieldLabel(now));
  }
  element = std::move(now);
}

void AttributePage::ShowRow(const Row& row, const std::vector<Object*>& objects) {
  const int32_t id = row.element.id;
  const Value value = objects.front()->GetParameter(id);
  // The other objects are compared with the first; one that differs is enough.
  const bool mixed = std::any_of(objects.begin(), objects.end(),
                                 [&](Object* object) { return object->GetParameter(id) != value; });

  const bool enabled = std::all_of(objects.begin(), objects.end(),
                                   [&](Object* object) { return object->IsParameterEnabled(id); });
  // All three ids are tried for each row, though only file fields have a browse button.
  for (const int32_t gadget : {id, LabelOf(id), BrowseButtonOf(id)}) Enable(gadget, enabled);
  if (row.gui) {
    CallModule(0, "gadget", [&] {
      bool was_mixed = false;
      // GetValue also reports whether the gui shows a mixed value. Setting it only on a difference
      // leaves a gui alone that already shows the right thing, such as the one being dragged.
      if (row.gui->GetValue(was_mixed) != value || was_mixed != mixed) row.gui->SetValue(value, mixed);
    });
  } else if (HasField(row.element) && row.element.kind != "button") {
    // Objects that differ give an empty value, which gadgets can show as neither one nor the
    // other.
    const Value shown = mixed ? Value() : ForField(row.element, value);
    if (Get(id) != shown) Set(id, shown);
  }
}

bool AttributePage::Command(int32_t gadget, const Container&) {
  const auto row = std::find_if(rows_.begin(), rows_.end(), [&](const Row& each) {
    return each.element.id == gadget || BrowseButtonOf(each.element.id) == gadget;
  });
  // Custom guis send their values through SendValue, so their gadgets aren't handled here.
  if (row == rows_.end() || row->gui) return false;
  // A copy, because a button or an edit can lead to an Update that replaces the rows.
  const DescriptionElement element = row->element;
  if (element.kind == "button") {
    Document* document = FindDocument(document_);
    if (!document) return true;
    // One undo step covers the button on all objects.
    document->StartUndo();
    // Pressing may change the selection and with it shown_, so the loop runs over a copy. Objects
    // that are gone by their turn are skipped.
    for (const Link& link : std::vector(shown_)) {
      if (Node* object = link.Resolve(document)) object->PressButton(element.id);
    }
    document->EndUndo();
  } else if (gadget != element.id) {
    // An id other than the parameter's is that of the browse button. Cancelling the dialog changes
    // nothing.
    if (const auto file = AskForFile({.title = element.Name()}))
      Edit(element.id, FileName{file->string()}, false);
  } else {
    Edit(element.id, FromField(element, Get(gadget)), false);
  }
  return true;
}

// The first call of a drag opens the undo step and the first with in_drag false closes it. A
// single edit from a field does both in one call.
void AttributePage::Edit(int32_t parameter, const Value& value, bool in_drag) {
  Document* document = FindDocument(document_);
  if (!document) return;
  if (dragged_.empty()) StartDrag(*document);
  // A drag goes on with the objects it began with, even if the selection has changed since.
  for (const Link& link : dragged_) {
    if (Node* object = link.Resolve(document)) object->EditParameter(parameter, value);
  }
  if (!in_drag) EndDrag();
  RedrawViews();
}

void AttributePage::StartDrag(Document& document) {
  document.StartUndo();
  for (const Link& link : shown_) {
    Node* object = link.Resolve(&document);
    if (!object) continue;
    dragged_.push_back(link);
    // The object is recorded before the message and the edit, so that undoing goes back to the
    // state before both.
    document.AddUndo(UndoType::kWholeObject, *object);
    object->Send(message::kInteractionStarts);
  }
  // EndDrag does nothing when no object is dragged, so the step has to be closed here.
  if (dragged_.empty()) document.EndUndo();
}

void AttributePage::EndDrag() {
  Document* document = FindDocument(document_);
  // The list is emptied first, so a further call made while the messages go out finds nothing to
  // do. It is emptied even if the document is gone.
  const std::vector<Link> dragged = std::exchange(dragged_, {});
  if (!document || dragged.empty()) return;
  for (const Link& link : dragged) {
    if (Node* object = link.Resolve(document)) object->Send(message::kInteractionEnded);
  }
  // The step ends after the messages, so changes that objects make in answer are undone together
  // with the drag.
  document->EndUndo();
}

}  // namespace host
