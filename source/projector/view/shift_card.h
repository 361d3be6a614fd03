// The card of one projector in a view: what its lens shift can do, its name, and a button for each handle.
#pragma once

#include <optional>
#include <vector>

#include "projector/state/projector_state.h"
#include "projector/view/hud_cards.h"
#include "rules/model/lens_shift.h"

namespace halvo {

// Projectors that show a card, in the order of the cards.
std::vector<host::Object*> CollectHudProjectors(const host::Document& document);

// The place of all of them.
HudCardGrid LayoutHudCards(const host::View& view, std::size_t count);

// Shifts are in image widths, up is positive.
struct ShiftDiagram {
  Point2 origin;  // of the shift, in pixels
  double scale = 1;

  // To whole pixels.
  Point2 PixelOf(const Point2& shift) const;
  PixelRect ImageAt(const Point2& shift, double aspect) const;
};

class ShiftCard {
 public:
  ShiftCard(ConstProjector projector, const host::View& view);

  int Index() const { return index_; }
  int Count() const { return count_; }
  const Point2& Centre() const { return centre_; }
  double Radius() const { return radius_; }
  // The lens shift of some lenses isn't known.
  const std::optional<ShiftDiagram>& Diagram() const { return diagram_; }
  const ShiftEnvelope& Envelope() const { return envelope_; }
  const HudButtonRow& Row() const { return row_; }
  bool HasButtons() const { return has_buttons_; }
  bool HasName() const { return has_name_; }
  // The image in the diagram, where the mouse takes it.
  bool IsOnImage(double x, double y) const;
  PixelRect Image() const;
  // At the first card's corner: resizes all of them.
  Point2 Grip() const { return centre_ + Point2{radius_ + 4, radius_ + 4}; }

 private:
  void LayoutDiagram(double size, bool custom);

  int index_ = 0;
  int count_ = 1;
  Point2 centre_;
  double radius_ = 1;
  Point2 shift_;
  ShiftEnvelope envelope_;
  std::optional<ShiftDiagram> diagram_;
  bool has_buttons_ = false;
  bool has_name_ = false;
  HudButtonRow row_;
};

}  // namespace halvo
