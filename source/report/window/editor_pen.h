// What the editor draws with: its colours, texts and buttons. Lengths are pixels at scale 1.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "report/window/editor_view.h"

namespace halvo {

namespace editor_look {
inline constexpr PageColour kDesk{0.89, 0.90, 0.915};
inline constexpr PageColour kBand{0.16, 0.18, 0.21};
inline constexpr PageColour kBandButton{0.27, 0.30, 0.34};
inline constexpr PageColour kPaper{1, 1, 1};
inline constexpr PageColour kInk{0.13, 0.15, 0.18};
inline constexpr PageColour kQuiet{0.45, 0.48, 0.53};
inline constexpr PageColour kFaint{0.66, 0.69, 0.73};
inline constexpr PageColour kEdge{0.80, 0.82, 0.85};
inline constexpr PageColour kAccent{0.0, 0.45, 0.57};
inline constexpr PageColour kAccentTint{0.87, 0.945, 0.96};

inline constexpr double kBandHeight = 44;
inline constexpr double kMargin = 24;
inline constexpr double kInspectorWidth = 320;
inline constexpr double kBarHeight = 22;
}  // namespace editor_look

class EditorPen {
 public:
  // What can be clicked is added to the regions.
  EditorPen(PageCanvas& canvas, std::vector<HitRegion>& regions, int width, int height, double scale);

  PageCanvas& Canvas() { return canvas_; }
  double Width() const { return width_; }
  double Height() const { return height_; }
  double Scale() const { return scale_; }

  void SetClip(const EditorBox& box);
  const EditorBox& Clip() const { return clip_; }
  bool IsInSight(const EditorBox& box) const;
  // Has something drawn that nobody sees or clicks, for the sake of what it returns.
  double Measure(const std::function<double()>& draw);

  void Fill(const EditorBox& box, const PageColour& colour, double radius = 0);
  void Outline(const EditorBox& box, const PageColour& colour, double line_width = 1, double radius = 0);
  double TextWidth(const std::string& text, CanvasFont font = CanvasFont::kInterface) const;
  void Text(double x, double base_line, const std::string& text, const PageColour& colour,
            CanvasFont font = CanvasFont::kInterface);

  // Also for what is scrolled out of sight: controls are counted in the order of the report.
  void AddRegion(const EditorBox& box, HitRegion region);

  enum Look { kPlain, kOnBand, kChosen, kLink };
  // Returns its width. A width of 0 fits the text.
  double Button(double x, double y, const std::string& text, const HitRegion& region, Look look = kPlain,
                double width = 0);
  // A row of buttons that ends at the right. Returns its width.
  double ButtonsToRight(double right, double y, const std::vector<std::pair<std::string, HitRegion>>& buttons,
                        Look look = kPlain);
  void Checkbox(double x, double y, const std::string& text, bool is_on, const HitRegion& region);

 private:
  host::Canvas::Area AreaOf(const EditorBox& box) const;
  std::string Shortened(std::string text, double width) const;

  PageCanvas& canvas_;
  std::vector<HitRegion>& regions_;
  double width_, height_;
  double scale_;
  EditorBox clip_;
};

}  // namespace halvo
