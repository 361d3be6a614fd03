/*
 * Links a UserArea, whose drawing and reactions come from a module, to the AreaGadget that gives
 * it a place in a window. Each points at the other, and LetGo cuts both ends when the area is
 * destroyed or the gadget leaves. A marked area draws into a canvas of its own during Prepare;
 * painting the window then merely copies that canvas.
 */
#include "host/user_area.h"

#include "host/border.h"
#include "windows/area_gadget.h"
#include "windows/gadget_style.h"
#include "windows/window.h"

namespace host {

UserArea::~UserArea() {
  if (place_) place_->LetGo();
}

int32_t UserArea::GadgetId() const {
  return place_ ? place_->Id() : 0;
}
Dialog* UserArea::GetDialog() const {
  return place_ && place_->GetWindow() ? place_->GetWindow()->GetDialog() : nullptr;
}

bool UserArea::HasFocus() const {
  return place_ && place_->GetWindow() && place_->GetWindow()->Focus() == place_;
}
void UserArea::TakeFocus() {
  if (place_ && place_->GetWindow()) place_->GetWindow()->SetFocus(place_);
}

std::optional<Point> UserArea::Pointer() const {
  const auto pointer = place_ && place_->GetWindow() ? place_->GetWindow()->Pointer() : std::nullopt;
  if (!pointer) return std::nullopt;
  return Point{pointer->x - place_->Frame().x, pointer->y - place_->Frame().y};
}

void UserArea::LayoutChanged() {
  if (place_ && place_->GetWindow()) place_->GetWindow()->LayoutChanged();
}

bool UserArea::SendAction(const Container& action) {
  if (!place_ || !place_->GetWindow()) return false;
  return place_->GetWindow()->SendCommand(place_->Id(), action);
}

void UserArea::DrawIfMarked() {
  if (!marked_) return;
  // Cleared before drawing, so that a mark set by Draw itself stands for the next round.
  marked_ = false;
  drawn_ = Canvas::Create(size_.width, size_.height);
  if (!drawn_) return;
  drawn_->SetColour(CurrentColours().background);
  drawn_->FillRectangle({0, 0}, {size_.width - 1, size_.height - 1});
  CallModule(0, "draw", [&] { Draw(*drawn_); });
}

std::unique_ptr<Bitmap> UserArea::Paint() {
  if (place_) DrawMarkedAreas();
  return Paint(place_ ? size_ : MinSize());
}

std::unique_ptr<Bitmap> UserArea::Paint(Size size) {
  // For a picture at another size the area takes that size for a moment. If it has a place, it
  // gets its old size back and is marked again, since its canvas now has the wrong one.
  const Size before = std::exchange(size_, size);
  if (size != before) marked_ = true;
  DrawIfMarked();
  auto picture = drawn_ ? drawn_->ToBitmap() : nullptr;
  if (place_ && size != before) {
    size_ = before;
    marked_ = true;
  }
  return picture;
}

std::vector<Canvas::Text> UserArea::Texts() {
  if (place_) DrawMarkedAreas();
  DrawIfMarked();
  return drawn_ ? drawn_->Texts() : std::vector<Canvas::Text>();
}

AreaGadget::AreaGadget(int32_t id, UserArea& area, const Cell& cell) : Gadget(id, cell), area_(&area) {
  // An area has one place at a time, so an earlier gadget gives it up.
  if (area.place_) area.place_->LetGo();
  area.place_ = this;
  area.marked_ = true;
}

void AreaGadget::LetGo() {
  ticker_.Stop();
  if (area_) area_->place_ = nullptr;
  area_ = nullptr;
}

void AreaGadget::Place(const Rectangle& frame) {
  Gadget::Place(frame);
  // Being moved without a change of size, as by scrolling, needs no new drawing.
  if (!area_ || area_->size_ == Size{frame.width, frame.height}) return;
  area_->size_ = {frame.width, frame.height};
  area_->marked_ = true;
}

std::optional<Cursor> AreaGadget::CursorAt(Point place) {
  return area_ ? CallModule(0, "mouse", [&] { return area_->CursorAt(place.x, place.y); }) : std::nullopt;
}

void AreaGadget::Prepare() {
  if (area_) area_->DrawIfMarked();
}
void AreaGadget::SceneChanged() {
  if (area_) CallModule(0, "window", [&] { area_->SceneChanged(); });
}

void AreaGadget::Enter(Window& window, Gadget* parent) {
  Gadget::Enter(window, parent);
  ticker_.Start([this] { return area_ ? area_->TickPeriod() : 0; },
                [this] {
                  // Drawing or Tick may close the window; these keep it and the gadget until the
                  // callback is through.
                  const auto hold = shared_from_this();
                  const auto hold_window = GetWindow()->Hold();
                  DrawMarkedAreas();
                  if (area_) area_->Tick();
                });
}

void AreaGadget::Leave() {
  LetGo();
  Gadget::Leave();
}

void AreaGadget::Draw(Canvas& canvas, const Rectangle&) {
  if (area_ && area_->drawn_) canvas.DrawCanvas(*area_->drawn_, {Frame().x, Frame().y});
}

}  // namespace host
