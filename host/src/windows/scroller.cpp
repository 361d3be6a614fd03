/*
 * Keeps the offset of tall content in a lower frame and moves it by wheel, by bar or on request.
 * SetExtent has to come first, as it sets the frame and the height that the other calls reckon
 * with; every change of the offset is clamped between 0 and Most.
 */
#include "windows/scroller.h"

#include <cmath>
#include <utility>

#include "windows/gadget_style.h"

namespace host {

int Scroller::BarWidth() {
  return ScaledPixels(10);
}

Rectangle Scroller::SetExtent(const Rectangle& frame, int content_height) {
  frame_ = frame;
  content_ = content_height;
  offset_ = std::clamp(offset_, 0, Most());
  return frame.Inside(0, 0, IsNeeded() ? BarWidth() : 0, 0);
}

bool Scroller::ScrollTo(int offset) {
  const int before = std::exchange(offset_, std::clamp(offset, 0, Most()));
  return offset_ != before;
}

bool Scroller::Reveal(int top, int height) {
  if (top < offset_) return ScrollTo(top);
  // In a view of 200, something 30 high at 250 takes an offset of 80.
  return ScrollTo(std::max(offset_, top + height - frame_.height));
}

Rectangle Scroller::Thumb() const {
  // 200 in sight of 800 give a thumb of 50; at an offset of 300 out of 600 it stands 75 down. The
  // least height is capped by the frame's, which keeps the clamp's bounds in order.
  const int height = std::clamp(frame_.height * frame_.height / std::max(content_, 1),
                                std::min(ScaledPixels(24), frame_.height), frame_.height);
  const int range = frame_.height - height;
  return {frame_.Right() - BarWidth(), frame_.y + (Most() > 0 ? range * offset_ / Most() : 0), BarWidth(),
          height};
}

bool Scroller::Input(const InputEvent& event, const std::function<void()>& moved) {
  if (!IsNeeded()) return false;
  if (event.kind == InputEvent::kWheel) {
    constexpr int kLines = 3;
    if (ScrollTo(offset_ - static_cast<int>(event.wheel * kLines * FontHeight(FontId::kPlain)))) moved();
    return true;
  }
  if (!event.IsPress() || event.x < frame_.width - BarWidth()) return false;
  const Rectangle thumb = Thumb();
  const int range = std::max(frame_.height - thumb.height, 1);
  const int top = thumb.y - frame_.y;
  // A press beside the thumb brings its middle there.
  const int held = event.y >= top && event.y < top + thumb.height ? event.y - top : thumb.height / 2;
  const auto follow = [&](int y) {
    // Thumb's reckoning turned round: 75 * 600 / 150 = 300.
    if (ScrollTo((y - held) * Most() / range)) moved();
  };
  follow(event.y);
  for (MouseDrag drag(event); drag.Next();) follow(drag.y);
  return true;
}

void Scroller::Draw(Canvas& canvas) const {
  if (!IsNeeded()) return;
  const GadgetColours colours = CurrentColours();
  const Rectangle thumb = Thumb().Inside(ScaledPixels(3), ScaledPixels(1), ScaledPixels(1), ScaledPixels(1));
  const Rgb8 colour = Mix(colours.background, colours.text, 0.35);
  FillRounded(canvas, thumb, ScaledPixels(3), colour);
}

}  // namespace host
