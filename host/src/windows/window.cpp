/*
 * Runs a dialog's window: it keeps the tree of gadgets under a root group, lays it out, and hands
 * input, commands and scene changes to the gadgets and the dialog. Build fills the tree; later
 * changes call for a new layout, which Prepare carries out before input, ticks and painting. Calls
 * into the dialog run module code that may close the window, and Leave then clears dialog_. That
 * is why many methods hold the window while they work and look at dialog_ again after such calls.
 */
#include "windows/window.h"

#include "headless/refusals.h"
#include "host/application.h"
#include "host/border.h"
#include "user/session.h"
#include "windows/area_gadget.h"
#include "windows/gadget_style.h"

namespace host {
namespace {

struct AllWindows {
  std::vector<std::weak_ptr<Window>> windows;
  std::shared_ptr<void> listener;  // to changes of the scene
};
AllWindows& TheWindows() {
  // Never destroyed, so it stays usable while the program ends.
  static auto& windows = *new AllWindows;
  return windows;
}

void Register(const std::shared_ptr<Window>& window) {
  AllWindows& all = TheWindows();
  // Windows that are gone leave the list only here, when another one comes; until then OpenWindows
  // skips them.
  std::erase_if(all.windows, [](const auto& other) { return other.expired(); });
  all.windows.push_back(window);
  if (all.listener) return;
  all.listener = ListenToEvents([](int32_t event) {
    if (event != kSceneChanged) return;
    for (const auto& open : OpenWindows()) open->SceneChanged();
  });
}

}  // namespace

std::vector<std::shared_ptr<Window>> OpenWindows() {
  std::vector<std::shared_ptr<Window>> open;
  for (const auto& weak : TheWindows().windows) {
    const auto window = weak.lock();
    // A closed window has no dialog. The list keeps the others alive while a caller goes through
    // them.
    if (window && window->GetDialog()) open.push_back(window);
  }
  return open;
}

void DrawMarkedAreas() {
  for (const auto& window : OpenWindows()) window->Prepare();
}

Window::Window(Dialog& dialog, int32_t id, Size asked)
    : dialog_(&dialog),
      id_(id),
      asked_(asked),
      root_(std::make_shared<GroupGadget>(0, GroupStyle{.fit = Fit::kBoth, .spacing = {}})) {}

Window::~Window() {
  // The session must not keep a pointer to a window that is gone.
  const std::lock_guard lock(TheSession().mutex);
  auto& session = TheSession().session;
  if (session && session->pointer_over == this) session->pointer_over = nullptr;
}

bool Window::Build() {
  // Entered before the layout is created, so that gadgets enter the window as they are added. The
  // registration can't be in the constructor, as shared_from_this needs an owner.
  root_->Enter(*this, nullptr);
  Register(shared_from_this());
  CallModule(0, "window", [&] { dialog_->CreateLayout(); });
  open_groups_.clear();
  // Each call may close the window, hence the checks on both sides.
  if (!dialog_ || !CallModule(0, "window", [&] { return dialog_->InitValues(); }) || !dialog_) return false;
  ticker_.Start([this] { return dialog_->TickPeriod(); },
                [this] {
                  const auto hold = Hold();
                  DrawMarkedAreas();
                  if (dialog_) dialog_->Tick();
                });
  return true;
}

void Window::Leave() {
  // Cleared first, so that commands which leaving gadgets set off go nowhere.
  dialog_ = nullptr;
  ticker_.Stop();
  root_->Leave();
}

void Window::Resize(Size asked) {
  asked_ = asked;
  LayoutChanged();
}
void Window::LookChanged() {
  LayoutChanged();
  root_->LookChanged();
}
const Size& Window::CurrentSize() {
  Prepare();
  return size_;
}

void Window::Add(std::shared_ptr<Gadget> gadget) {
  (open_groups_.empty() ? root_ : open_groups_.back())->Add(std::move(gadget));
  LayoutChanged();
}
void Window::OpenGroup(std::shared_ptr<GroupGadget> group) {
  // Added before it is opened, or it would be put into itself.
  Add(group);
  open_groups_.push_back(std::move(group));
}
void Window::CloseGroup() {
  if (!open_groups_.empty()) open_groups_.pop_back();
}
void Window::Flush(int32_t id) {
  auto* group = dynamic_cast<GroupGadget*>(Find(id));
  if (!group) return;
  group->Empty();
  // What is added next goes into the emptied group.
  open_groups_ = {std::static_pointer_cast<GroupGadget>(group->shared_from_this())};
  LayoutChanged();
}

Gadget* Window::Find(int32_t id) {
  return id == 0 ? nullptr : root_->Find([id](const Gadget& gadget) { return gadget.Id() == id; });
}

void Window::SetFocus(Gadget* gadget) {
  if (gadget == focus_) return;
  const auto hold = Hold();
  const auto coming = gadget ? gadget->shared_from_this() : nullptr;
  const auto leaving = focus_ ? focus_->shared_from_this() : nullptr;
  // Changed before anyone is told: if FocusLeft moves the focus on, `coming` no longer has it and
  // isn't told.
  focus_ = gadget;
  if (leaving) leaving->FocusLeft();  // which may close the window
  if (coming && focus_ == gadget) coming->FocusCame();
}

bool Window::Input(const InputEvent& event) {
  const auto hold = Hold();
  const Operation operation;  // also while a modal window runs inside another
  DrawMarkedAreas();
  if (event.kind == InputEvent::kKey) return KeyInput(event);

  const Point place{event.x, event.y};
  Gadget* target = root_->At(place);
  if (event.kind == InputEvent::kButton && target) {
    // Leaving a field enters what was typed there, which may enable the very button that is pressed.
    const auto pressed = target->shared_from_this();
    SetFocus(pressed->IsUsable() && pressed->TakesFocus() ? target : nullptr);
    DrawMarkedAreas();
    // What the left field set off may have removed the pressed gadget.
    target = pressed->GetWindow() ? target : nullptr;
  }
  // What a gadget has no use for goes to the groups around it: they may scroll.
  while (target && dialog_) {
    const auto used_by = target->shared_from_this();
    InputEvent inner = event;
    // Frames count from the window, so each round starts from the original event: 130 in a frame
    // at 100 is 30.
    inner.x -= target->Frame().x;
    inner.y -= target->Frame().y;
    if (target->IsUsable() && target->Input(inner)) return true;
    target = used_by->Parent();
  }
  return false;
}

bool Window::KeyInput(const InputEvent& event) {
  // The dialog comes before the focused gadget, and that before the window's own keys. So Enter in
  // an entry field enters its text and doesn't reach kOk.
  if (CallModule(0, "key", [&] { return dialog_->Key(event); })) return true;
  if (focus_ && focus_->IsUsable()) {
    const auto focused = focus_->shared_from_this();
    if (focused->Input(event)) return true;
  }
  if (!dialog_) return true;
  switch (event.key) {
    case key::kTab:
      FocusNext((event.qualifiers & kShift) != 0);
      return true;
    case key::kReturn:
      return SendCommand(Dialog::kOk, Container());
    case key::kEscape:
      if (is_modal) dialog_->Close();
      return is_modal;
    default:
      return false;
  }
}

void Window::FocusNext(bool backwards) {
  std::vector<Gadget*> stops;
  // Answering false keeps Find going through all gadgets.
  root_->Find([&](Gadget& gadget) {
    if (gadget.TakesFocus() && gadget.IsUsable()) stops.push_back(&gadget);
    return false;
  });
  if (stops.empty()) return;
  if (backwards) std::reverse(stops.begin(), stops.end());
  const auto current = std::find(stops.begin(), stops.end(), focus_);
  // Goes round: after the last comes the first, which is also where it starts without a focus.
  const bool is_last = current == stops.end() || current + 1 == stops.end();
  SetFocus(is_last ? stops.front() : *(current + 1));
}

Cursor Window::CursorAt(Point place) {
  const auto hold = Hold();
  DrawMarkedAreas();
  Gadget* target = root_->At(place);
  if (!target) return Cursor::kArrow;
  const Rectangle& frame = target->Frame();
  return target->CursorAt({place.x - frame.x, place.y - frame.y}).value_or(Cursor::kArrow);
}

std::optional<Point> Window::Pointer() const {
  if (IsRefused(Resource::kInput)) return std::nullopt;
  const std::lock_guard lock(TheSession().mutex);
  const auto& session = TheSession().session;
  if (!session || session->pointer_over != this) return std::nullopt;
  return Point{session->pointer.x, session->pointer.y};
}

bool Window::SendCommand(int32_t gadget, const Container& action) {
  const auto hold = Hold();
  return dialog_ && CallModule(0, "window", [&] { return dialog_->Command(gadget, action); });
}

void Window::SceneChanged() {
  const auto hold = Hold();
  if (dialog_) CallModule(0, "window", [&] { dialog_->SceneChanged(); });
  if (dialog_) root_->SceneChanged();
}

void Window::Prepare() {
  // An area may see only while it is drawn how high it has to be at its width.
  constexpr int kMostRounds = 3;
  for (int round = 0; round < kMostRounds; ++round) {
    if (!is_laid_out_) LayOut();
    root_->Prepare();
    // Unless drawing has called for another layout, one round is enough. After the third, the rest
    // waits for the next call.
    if (is_laid_out_) return;
  }
}

void Window::LayOut() {
  // Set first, so that a change during the layout isn't lost.
  is_laid_out_ = true;
  const Size need = root_->Need();
  size_ = {std::max(ScaledPixels(asked_.width), need.width),
           std::max(ScaledPixels(asked_.height), need.height)};
  root_->Place({0, 0, size_.width, size_.height});
}

std::unique_ptr<Bitmap> Window::Paint() {
  DrawMarkedAreas();
  const auto canvas = Canvas::Create(size_.width, size_.height);
  if (!canvas) return nullptr;
  canvas->SetColour(CurrentColours().background);
  canvas->FillRectangle({0, 0}, {size_.width - 1, size_.height - 1});
  root_->Paint(*canvas, {0, 0, size_.width, size_.height});
  return canvas->ToBitmap();
}

}  // namespace host
