/*
 * Passes a dialog's calls on to the Window that exists while it is open. Opening creates and
 * builds the window, the Add and Group calls fill it with gadgets, and later calls look a gadget
 * up by id and act on it. window_ is the shared state: it is null while the dialog is closed, and
 * then the calls do nothing or give back an empty result. Code run from a window may close the
 * dialog, so several methods hold or compare their own pointer to it.
 */
#include "host/dialog.h"

#include "headless/refusals.h"
#include "host/questions.h"
#include "user/session.h"
#include "windows/area_gadget.h"
#include "windows/controls.h"
#include "windows/window.h"

namespace host {

Dialog::~Dialog() {
  Close();
}

// A dialog that is already open counts as success and keeps its id and size.
bool Dialog::Open(int32_t id, Size size) {
  if (window_) return true;
  if (IsRefused(Resource::kWindow)) return false;
  const auto window = std::make_shared<Window>(*this, id, size);
  // Set before Build, since the Add and Group calls do nothing while window_ is null.
  window_ = window;
  if (window->Build()) return true;
  // Build may have closed the dialog or opened another window in it, so only the window that
  // failed here is closed.
  if (window_ == window) Close();
  return false;
}

bool Dialog::OpenModal(int32_t id, Size size) {
  if (!Open(id, size)) return false;
  const auto window = window_;
  if (!window) return true;  // it closed itself at once
  window->is_modal = true;
  // The user runs to its end while the window is open; without one the window closes at once.
  if (const auto user = TakeModalUser()) user(*this);
  if (window_ == window) Close();
  return true;
}

bool Dialog::Restore(int32_t id, void*) {
  return Open(id, {});
}

void Dialog::Close() {
  // Leaving a field enters what was typed there, which may close the dialog already.
  if (const auto open = window_) open->SetFocus(nullptr);
  // Moving the pointer out empties window_ before Leave runs, so a Close from within finds nothing
  // to do, and the local pointer keeps the window alive until Leave returns.
  if (const auto window = std::move(window_)) window->Leave();
}

void Dialog::SetTitle(std::string title) {
  if (window_) window_->title = std::move(title);
}
std::string Dialog::Title() const {
  return window_ ? window_->title : "";
}

void Dialog::Group(int32_t id, const GroupStyle& style) {
  if (window_) window_->OpenGroup(std::make_shared<GroupGadget>(id, style));
}
void Dialog::EndGroup() {
  if (window_) window_->CloseGroup();
}
void Dialog::AddText(int32_t id, std::string text, const Cell& cell) {
  if (window_) window_->Add(NewText(id, std::move(text), cell));
}
void Dialog::AddEdit(int32_t id, const Cell& cell) {
  if (window_) window_->Add(NewEdit(id, cell));
}
void Dialog::AddNumber(int32_t id, const NumberRange& range, const Cell& cell) {
  if (window_) window_->Add(NewNumber(id, range, cell));
}
void Dialog::AddSlider(int32_t id, const NumberRange& range, const Cell& cell) {
  if (window_) window_->Add(NewSlider(id, range, cell));
}
void Dialog::AddCombo(int32_t id, Choices choices, const Cell& cell) {
  if (window_) window_->Add(NewCombo(id, std::move(choices), cell));
}
void Dialog::AddCheckbox(int32_t id, std::string text, const Cell& cell) {
  if (window_) window_->Add(NewCheckbox(id, std::move(text), cell));
}
void Dialog::AddButton(int32_t id, std::string text, const Cell& cell) {
  if (window_) window_->Add(NewButton(id, std::move(text), cell));
}
void Dialog::AddSeparator() {
  if (window_) window_->Add(NewSeparator());
}
void Dialog::AddArea(int32_t id, UserArea& area, const Cell& cell) {
  if (window_) window_->Add(std::make_shared<AreaGadget>(id, area, cell));
}
bool Dialog::AddList(int32_t id, ListRows& rows, const Cell& cell) {
  if (!window_ || IsRefused(Resource::kList)) return false;
  window_->Add(NewList(id, rows, cell));
  return true;
}
void Dialog::Flush(int32_t group) {
  if (window_) window_->Flush(group);
}
void Dialog::LayoutChanged() {
  if (window_) window_->LayoutChanged();
}

// The pointer is borrowed from the window. An unknown id gives null, which Get turns into an empty
// Value and the setters ignore.
Gadget* Dialog::Find(int32_t id) const {
  return window_ ? window_->Find(id) : nullptr;
}

Value Dialog::Get(int32_t id) const {
  const Gadget* gadget = Find(id);
  return gadget ? gadget->Get() : Value();
}
void Dialog::Set(int32_t id, const Value& value) {
  if (Gadget* gadget = Find(id)) gadget->Set(value);
}
void Dialog::SetRange(int32_t id, const NumberRange& range) {
  if (Gadget* gadget = Find(id)) gadget->SetRange(range);
}
void Dialog::SetChoices(int32_t id, Choices choices) {
  if (Gadget* gadget = Find(id)) gadget->SetChoices(std::move(choices));
}
void Dialog::Enable(int32_t id, bool on) {
  // The flag also counts for whatever the gadget holds, as IsUsable asks all the parents.
  if (Gadget* gadget = Find(id)) gadget->enabled = on;
}
void Dialog::Hide(int32_t id, bool hidden) {
  Gadget* gadget = Find(id);
  // An unchanged state costs no new layout. A gadget that was found also proves that window_ is
  // set.
  if (!gadget || gadget->hidden == hidden) return;
  gadget->hidden = hidden;
  window_->LayoutChanged();
}
void Dialog::Focus(int32_t id) {
  Gadget* gadget = Find(id);
  if (gadget && gadget->TakesFocus()) window_->SetFocus(gadget);
}
void Dialog::UpdateList(int32_t id, int visible_row) {
  Gadget* gadget = Find(id);
  if (!gadget) return;
  window_->Prepare();
  gadget->Update(visible_row);
}

std::unique_ptr<Bitmap> Dialog::Paint() {
  return window_ ? window_->Paint() : nullptr;
}

}  // namespace host
