// The small signs in the projector manager. They are centred on their place, `size` pixels large.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "drawing/handle_icons.h"
#include "host/canvas.h"

namespace halvo {

void DrawCheckMark(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour);
void DrawLampGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour);
void DrawCameraGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour, host::Rgb8 lens);
void DrawLockGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour, host::Rgb8 body);

enum class ParameterIcon : std::size_t {
  kScreenWidth = handle_icon::kScreenWidth,
  kScreenPoint = handle_icon::kScreenPoint,
  kBanking = handle_icon::kBanking
};

// The icons of a projector's handles in the colour of the text, so that they show on every theme. A missing
// picture has a drawn sign.
class ParameterIcons {
 public:
  void Draw(host::Canvas& canvas, ParameterIcon icon, host::Point centre, int size, host::Rgb8 colour,
            host::Rgb8 background);

 private:
  struct Entry {
    int size = 0;
    host::Rgb8 colour;
    std::unique_ptr<host::Bitmap> picture;  // none: it is missing
  };
  // Two colours are in use at a time.
  std::array<std::array<Entry, 2>, 3> entries_;
  std::array<std::size_t, 3> next_{};
};

}  // namespace halvo
