/*
 * Provides the text, separator, button, checkbox, colour, combo, slider and list gadgets that the
 * New functions at the end hand out as plain Gadgets. A value reaches a gadget in two ways: Set
 * stores what the program wants shown and sends no command, while Change takes a user's new value
 * and sends one if it differs. Mouse and keys arrive in Input; the gadgets derived from
 * PressedGadget turn a press or the space bar into Work. An empty value stands for several objects
 * that differ, and the checkbox, the colour and the combo have a look of their own for it.
 */
#include "windows/controls.h"

#include <algorithm>
#include <cmath>

#include "host/questions.h"
#include "values/utf8.h"
#include "windows/gadget_style.h"
#include "windows/window.h"

namespace host {
namespace {

Size SizeOfText(const std::string& text) {
  return {TextWidth(text, FontId::kPlain), FontHeight(FontId::kPlain)};
}

class TextGadget final : public Gadget {
 public:
  TextGadget(int32_t id, std::string text, const Cell& cell) : Gadget(id, cell), text_(std::move(text)) {}
  Value Get() const override { return text_; }
  void Set(const Value& value) override {
    const Size before = SizeOfText(text_);
    text_ = AsText(value);
    // A new layout is needed only if the text takes up other room. Before the gadget is in a
    // window there is nothing to lay out.
    if (GetWindow() && SizeOfText(text_) != before) GetWindow()->LayoutChanged();
  }

 private:
  Size OwnNeed() override { return SizeOfText(text_); }
  void Draw(Canvas& canvas, const Rectangle&) override {
    const GadgetColours colours = CurrentColours();
    // Text in a right-aligned cell moves over by the room left beside it; text wider than the
    // frame starts at the left edge.
    const int spare = std::max(Frame().width - SizeOfText(text_).width, 0);
    DrawLabel(canvas, Frame().Inside(GetCell().fit == Fit::kRight ? spare : 0, 0, 0, 0), text_,
              IsUsable() ? colours.text : colours.faded);
  }

  std::string text_;
};

class SeparatorGadget final : public Gadget {
 public:
  SeparatorGadget() : Gadget(0, {Fit::kAcross}) {}

 private:
  Size OwnNeed() override { return {ScaledPixels(1), ScaledPixels(7)}; }
  void Draw(Canvas& canvas, const Rectangle&) override {
    const int line = ScaledPixels(1);
    // Puts the line in the middle: at normal scale, 3 pixels down in a height of 7. The far corner
    // belongs to the rectangle, hence the -1 below.
    const int y = Frame().y + (Frame().height - line) / 2;
    canvas.SetColour(CurrentColours().edge);
    canvas.FillRectangle({Frame().x, y}, {Frame().Right() - 1, y + line - 1});
  }
};

// Buttons, combos and checkboxes: a press or the space bar works them.
class PressedGadget : public Gadget {
 public:
  using Gadget::Gadget;
  bool TakesFocus() const override { return true; }
  bool Input(const InputEvent& event) override {
    const bool pressed = event.IsPress() || (event.kind == InputEvent::kKey && event.text == " ");
    // Events that don't work the gadget give false, which leaves them to others.
    if (pressed) Work();
    return pressed;
  }

 protected:
  virtual void Work() = 0;
  // The focus shows as an edge in the accent colour.
  Rgb8 EdgeColour() const {
    const GadgetColours colours = CurrentColours();
    return HasFocus() ? colours.accent : colours.edge;
  }
};

class ButtonGadget final : public PressedGadget {
 public:
  ButtonGadget(int32_t id, std::string text, const Cell& cell)
      : PressedGadget(id, cell), text_(std::move(text)) {}
  Value Get() const override { return text_; }
  void Set(const Value& value) override {
    text_ = AsText(value);
    if (GetWindow()) GetWindow()->LayoutChanged();
  }

 private:
  void Work() override { SendCommand(); }
  Size OwnNeed() override {
    constexpr int kLeastWidth = 72, kInset = 14;
    // At normal scale, a text 30 pixels wide would need 58 with its insets and gets the least
    // width of 72; one of 60 gets 88.
    return {std::max(SizeOfText(text_).width + 2 * ScaledPixels(kInset), ScaledPixels(kLeastWidth)),
            ScaledPixels(kControlHeight)};
  }
  void Draw(Canvas& canvas, const Rectangle&) override {
    const GadgetColours colours = CurrentColours();
    DrawBox(canvas, Frame(), IsUsable() ? colours.raised : colours.background, EdgeColour());
    DrawLabel(canvas, Frame(), text_, IsUsable() ? colours.text : colours.faded, true);
  }

  std::string text_;
};

class CheckboxGadget final : public PressedGadget {
 public:
  CheckboxGadget(int32_t id, std::string text, const Cell& cell, const SwitchIcons& icons)
      : PressedGadget(id, cell), text_(std::move(text)), icons_(icons) {}
  // None while it stands for several that differ.
  Value Get() const override { return on_ ? Value(*on_) : Value(); }
  void Set(const Value& value) override {
    // An empty value becomes none, the third state.
    on_ = std::holds_alternative<std::monostate>(value) ? std::nullopt : std::optional(AsBool(value));
  }
  bool Change(const Value& value) override {
    // None equals neither true nor false, so the first change after a mixed state is sent
    // whichever way it goes.
    if (AsBool(value) == on_) return true;
    on_ = AsBool(value);
    SendCommand();
    return true;
  }

 private:
  static constexpr int kBox = 14, kGap = 6;

  // None counts as off here, so a press on a mixed checkbox switches it on.
  void Work() override { Change(!on_.value_or(false)); }
  Size OwnNeed() override {
    const int text = text_.empty() ? 0 : ScaledPixels(kGap) + SizeOfText(text_).width;
    return {ScaledPixels(kBox) + text, ScaledPixels(kControlHeight)};
  }
  void Draw(Canvas& canvas, const Rectangle&) override {
    const GadgetColours colours = CurrentColours();
    const int side = ScaledPixels(kBox);
    const Rectangle box{Frame().x, Frame().y + (Frame().height - side) / 2, side, side};
    const Rgb8 ink = IsUsable() ? colours.text : colours.faded;
    // Without an icon for on, or while the state is mixed, the ordinary box is drawn.
    if (on_ && icons_.on != 0) {
      DrawIcon(canvas, box, *on_ ? icons_.on : icons_.off, HasFocus() ? colours.accent : ink);
    } else {
      DrawTick(canvas, box, colours);
    }
    DrawLabel(canvas, Frame().Inside(side + ScaledPixels(kGap), 0, 0, 0), text_, ink);
  }
  void DrawTick(Canvas& canvas, const Rectangle& box, const GadgetColours& colours) {
    // This is true for none as well: a mixed box is filled like a ticked one and gets a dash in
    // place of the tick.
    const bool filled = on_ != false;
    const Rgb8 fill = !filled ? colours.field : IsUsable() ? colours.accent : colours.edge;
    DrawBox(canvas, box, fill, filled ? fill : EdgeColour());
    canvas.SetColour({255, 255, 255});
    if (!on_) canvas.Line(box.At(0.25, 0.5), box.At(0.7, 0.5), ScaledPixels(2));
    if (on_ != true) return;
    canvas.Line(box.At(0.22, 0.5), box.At(0.4, 0.7), ScaledPixels(2));
    canvas.Line(box.At(0.4, 0.7), box.At(0.74, 0.26), ScaledPixels(2));
  }

  const std::string text_;
  const SwitchIcons icons_;
  // Starts as off, not as none.
  std::optional<bool> on_ = false;
};

class ColourGadget final : public PressedGadget {
 public:
  using PressedGadget::PressedGadget;
  Value Get() const override { return colour_; }
  // The value is kept as it came, even empty or outside the range that can be shown.
  void Set(const Value& value) override { colour_ = value; }
  bool Change(const Value& value) override {
    if (colour_ == value) return true;
    colour_ = value;
    SendCommand();
    return true;
  }

 private:
  // Parts outside 0 to 1 are cut off for showing only. A part of 0.5 gives 128.
  Rgb8 Shown() const {
    const Vector colour = AsVector(colour_);
    const auto part = [](double share) {
      return static_cast<uint8_t>(std::lround(std::min(std::max(share, 0.0), 1.0) * 255));
    };
    return {part(colour.x), part(colour.y), part(colour.z)};
  }
  void Work() override {
    const auto chosen = AskForColour(Shown());
    // The comparison is made in whole steps of 255. Confirming the colour shown therefore keeps
    // the finer stored value: a 0.5 shown as 128 would otherwise come back as about 0.502.
    if (chosen && *chosen != Shown()) Change(Vector(chosen->r, chosen->g, chosen->b) * (1 / 255.0));
  }
  Size OwnNeed() override { return {ScaledPixels(50), ScaledPixels(kControlHeight)}; }
  void Draw(Canvas& canvas, const Rectangle&) override {
    const GadgetColours colours = CurrentColours();
    // Objects that differ have no common colour, so the box shows the background.
    const bool is_known = !std::holds_alternative<std::monostate>(colour_);
    const Rgb8 fill = is_known ? Shown() : colours.background;
    DrawBox(canvas, Frame(), IsUsable() ? fill : Mix(colours.background, fill, 0.35), EdgeColour());
  }

  Value colour_;
};

// Shows one of several choices and opens a menu to change it. Typed text gathers in typed_ and
// filters that menu until a choice is made, Escape is pressed or the focus leaves.
class ComboGadget final : public PressedGadget {
 public:
  ComboGadget(int32_t id, Choices choices, const Cell& cell)
      : PressedGadget(id, cell), choices_(std::move(choices)) {
    // A new combo starts with its first choice; without choices it keeps the 0 set below.
    if (!choices_.empty()) chosen_ = choices_.front().first;
  }
  // It keeps a choice that isn't among its own, and then shows none.
  Value Get() const override { return chosen_ ? Value(*chosen_) : Value(); }
  void Set(const Value& value) override {
    chosen_ = std::holds_alternative<std::monostate>(value) ? std::nullopt : std::optional(AsInt(value));
  }
  void SetChoices(Choices choices) override {
    choices_ = std::move(choices);
    if (GetWindow()) GetWindow()->LayoutChanged();
  }
  bool Change(const Value& value) override {
    const int32_t choice = AsInt(value);
    // Refuses ids that aren't among the choices, though Set accepts them.
    if (!TextOf(choice)) return false;
    typed_.clear();
    // The new choice is stored before the command goes out, so a receiver that asks for the value
    // gets the new one. Picking the present choice again sends nothing.
    if (std::exchange(chosen_, choice) != choice) SendCommand();
    return true;
  }
  void FocusLeft() override { typed_.clear(); }
  // What is typed narrows the menu to the choices that contain it.
  bool Input(const InputEvent& event) override {
    // The mouse and keys held with Ctrl never add to the typed text.
    if (event.kind != InputEvent::kKey || (event.qualifiers & kCtrl) != 0) return PressedGadget::Input(event);
    const bool narrowed = !typed_.empty();
    // Return opens the narrowed menu only once something is typed. Before that the base class sees
    // it and leaves it unused.
    if (narrowed && event.key == key::kReturn) {
      Work();
    } else if (narrowed && event.key == key::kBackspace) {
      // Goes back by a whole character, which can be several bytes in UTF-8.
      typed_.resize(PreviousCharacter(typed_, typed_.size()));
    } else if (narrowed && event.key == key::kEscape) {
      typed_.clear();
    } else if (!event.text.empty() && static_cast<unsigned char>(event.text.front()) >= ' ' &&
               (narrowed || event.text != " ")) {
      // The cast in the condition makes bytes above 127 large instead of negative, so accented
      // letters get in while control characters stay out. A space counts as typing only after
      // other text; as the first key it opens the menu.
      typed_ += event.text;
    } else {
      return PressedGadget::Input(event);
    }
    return true;
  }

 private:
  static constexpr int kArrowRoom = 20;

  // Null for an unknown choice. The pointer lasts only until the choices are replaced.
  const std::string* TextOf(int32_t choice) const {
    const auto found = std::find_if(choices_.begin(), choices_.end(),
                                    [&](const auto& entry) { return entry.first == choice; });
    return found == choices_.end() ? nullptr : &found->second;
  }
  // The only choice left needs no menu.
  void Work() override {
    std::vector<MenuItem> menu;
    for (const auto& [id, text] : choices_) {
      if (ContainsTyped(text)) menu.push_back({.id = id, .text = text, .checked = id == chosen_});
    }
    // When nothing matches, the typed text stays, so that it can be corrected.
    if (menu.empty()) return;
    // Typing is required: a combo that has just one choice still shows its menu on a press.
    const bool settled = !typed_.empty() && menu.size() == 1;
    // A menu closed without a choice changes nothing and leaves the typed text too. Change clears
    // it otherwise.
    if (const auto choice = settled ? menu.front().id : ChooseFromMenu(menu)) Change(*choice);
  }
  bool ContainsTyped(const std::string& text) const {
    // Only the letters A to Z lose their case; all other characters must match exactly.
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; };
    const auto same = [&](char a, char b) { return lower(a) == lower(b); };
    // The search finds nothing in an empty text, even for an empty typed_. The second test keeps a
    // choice without a name in the full menu.
    return std::search(text.begin(), text.end(), typed_.begin(), typed_.end(), same) != text.end() ||
           typed_.empty();
  }
  Size OwnNeed() override {
    constexpr int kWidestText = 180;
    int width = ScaledPixels(40);
    for (const auto& [id, text] : choices_) width = std::max(width, SizeOfText(text).width);
    // At normal scale the room for text is between 40 and 180 pixels, so one long choice can't
    // widen the whole layout.
    return {std::min(width, ScaledPixels(kWidestText)) + ScaledPixels(kFieldInset + kArrowRoom),
            ScaledPixels(kControlHeight)};
  }
  void Draw(Canvas& canvas, const Rectangle&) override {
    const GadgetColours colours = CurrentColours();
    const Rgb8 ink = IsUsable() ? colours.text : colours.faded;
    DrawBox(canvas, Frame(), colours.raised, EdgeColour());
    const Rectangle label = Frame().Inside(ScaledPixels(kFieldInset), 0, ScaledPixels(kArrowRoom), 0);
    if (!typed_.empty()) {
      // Typed text takes the place of the choice, in the accent colour and with an ellipsis to
      // show that it isn't settled.
      DrawLabel(canvas, label, typed_ + "\u2026", colours.accent);
    } else if (const std::string* text = chosen_ ? TextOf(*chosen_) : nullptr) {
      DrawLabel(canvas, label, *text, ink);
    }
    const int x = Frame().Right() - ScaledPixels(kArrowRoom) / 2, y = Frame().y + Frame().height / 2;
    const int reach = ScaledPixels(3), drop = ScaledPixels(2);
    canvas.SetColour(Mix(colours.raised, ink, 0.8));
    // Two strokes make the arrow: at normal scale from 3 left and 2 up down to 1 below the middle,
    // and back up on the right.
    canvas.Line({x - reach, y - drop}, {x, y + reach - drop}, ScaledPixels(1));
    canvas.Line({x, y + reach - drop}, {x + reach, y - drop}, ScaledPixels(1));
  }

  Choices choices_;
  std::optional<int32_t> chosen_ = 0;
  std::string typed_;
};

class SliderGadget final : public Gadget {
 public:
  SliderGadget(int32_t id, const NumberRange& range, const Cell& cell) : Gadget(id, cell), range_(range) {}
  Value Get() const override { return value_; }
  void Set(const Value& value) override { value_ = value; }
  void SetRange(const NumberRange& range) override { range_ = range; }
  bool Change(const Value& value) override {
    const Value moved = NumberFromUser(AsReal(value), range_);
    // The number is compared after NumberFromUser has dealt with it. A move that comes out as the
    // present value sends no command.
    if (std::exchange(value_, moved) != moved) SendCommand();
    return true;
  }
  bool TakesFocus() const override { return true; }
  bool Input(const InputEvent& event) override {
    if (event.kind == InputEvent::kKey && (event.key == key::kLeft || event.key == key::kRight)) {
      return Change(AsReal(value_) + (event.key == key::kRight ? range_.step : -range_.step));
    }
    if (!event.IsPress()) return false;
    // Takes x from the gadget's left edge. At normal scale a width of 112 leaves a track of 100:
    // in a range of 0 to 10 with steps of 0.5, x = 43 means 3.7, which goes to 3.5.
    const auto follow = [&](int x) {
      const double part = static_cast<double>(x - Reach()) / std::max(Frame().width - 2 * Reach(), 1);
      const double number = range_.lowest + part * (range_.highest - range_.lowest);
      // Steps count from the lowest number, not from zero: a range from 1 in steps of 2 gives 1, 3
      // and 5. Without a step the number stays as it is.
      const double steps = range_.step > 0 ? std::round((number - range_.lowest) / range_.step) : 0;
      Change(range_.step > 0 ? range_.lowest + steps * range_.step : number);
    };
    follow(event.x);
    // The press already moves the slider, then every move of the mouse does until the drag ends.
    // Commands go out along the way, not just at the end.
    for (MouseDrag drag(event); drag.Next();) follow(drag.x);
    return true;
  }

 private:
  static int Reach() { return ScaledPixels(6); }

  Size OwnNeed() override { return {ScaledPixels(60), ScaledPixels(kControlHeight)}; }
  void Draw(Canvas& canvas, const Rectangle&) override {
    const GadgetColours colours = CurrentColours();
    const double length = range_.highest - range_.lowest;
    // An empty range puts the knob at the start instead of dividing by zero. The clamp keeps it on
    // the track when Set gave a number outside the range.
    const double part = length > 0 ? std::clamp((AsReal(value_) - range_.lowest) / length, 0.0, 1.0) : 0;
    const int track = Frame().width - 2 * Reach();
    const int x = Frame().x + Reach() + static_cast<int>(std::lround(part * track));
    const int y = Frame().y + Frame().height / 2, half = ScaledPixels(1);
    const Rgb8 on = IsUsable() ? colours.accent : colours.edge;
    canvas.SetColour(colours.edge);
    canvas.FillRectangle({Frame().x + Reach(), y - half}, {Frame().x + Reach() + track, y + half});
    canvas.SetColour(on);
    canvas.FillRectangle({Frame().x + Reach(), y - half}, {x, y + half});
    canvas.SetColour(HasFocus() ? on : Mix(colours.background, colours.text, IsUsable() ? 0.85 : 0.4));
    // The knob's radius is about what the track leaves free at both ends, so it stays within the
    // frame.
    canvas.FillEllipse(x, y, Reach() - 0.5, Reach() - 0.5);
  }

  NumberRange range_;
  Value value_ = 0.0;
};

// Shows rows that belong to someone else. Text, selection and count are asked for when needed, and
// clicks are handed on, so the gadget itself keeps only the scroll position.
class ListGadget final : public Gadget {
 public:
  ListGadget(int32_t id, ListRows& rows, const Cell& cell) : Gadget(id, cell), rows_(rows) {}
  bool TakesFocus() const override { return true; }
  void Update(int visible_row) override {
    // The number of rows may have changed, and the scroller must know the new height before it can
    // reveal one.
    Measure();
    if (visible_row >= 0) scroller_.Reveal(visible_row * RowHeight(), RowHeight());
  }
  void Place(const Rectangle& frame) override {
    Gadget::Place(frame);
    Measure();
  }
  bool Input(const InputEvent& event) override {
    Measure();
    InputEvent inner = event;
    // From here on, places count from inside the edge.
    inner.x -= Edge();
    inner.y -= Edge();
    // The scroller comes first, so that what it uses doesn't click a row as well.
    if (scroller_.Input(inner, [] {})) return true;
    // Just above the rows y is -1, which integer division would turn into row 0.
    if (event.kind != InputEvent::kButton || inner.y < 0) return false;
    // With rows 20 high and scrolled by 30, a click at 15 is 45 down the list and so in row 2.
    const int row = (inner.y + scroller_.Offset()) / RowHeight();
    // Below the last row there is nothing to click.
    if (row >= rows_.Count()) return false;
    rows_.Click(row, event);
    return true;
  }

 private:
  static int Edge() { return ScaledPixels(1); }
  static int RowHeight() { return FontHeight(FontId::kPlain) + ScaledPixels(5); }

  // Tells the scroller how high the frame and all rows are, and returns the area in which rows are
  // drawn. It runs before the offset is used, since the rows can change at any time.
  Rectangle Measure() {
    return scroller_.SetExtent(Frame().Inside(Edge(), Edge(), Edge(), Edge()), rows_.Count() * RowHeight());
  }
  Size OwnNeed() override { return {ScaledPixels(80), 3 * RowHeight()}; }
  void Draw(Canvas& canvas, const Rectangle& seen) override {
    const GadgetColours colours = CurrentColours();
    DrawBox(canvas, Frame(), colours.field, HasFocus() ? colours.accent : colours.edge);
    const Rectangle inner = Measure();
    const Rectangle inside = inner.Common(seen);
    if (inside.IsEmpty()) return;
    // The clip reaches to the right edge of the frame and not just of the rows, because the
    // scroller is drawn under it as well.
    canvas.SetClip({inside.x, inside.y}, {Frame().Right() - 1 - Edge(), inside.Bottom() - 1});
    // The top row may be cut off: scrolled by 30 with rows 20 high, drawing begins with row 1, 10
    // pixels above the area.
    const int first = scroller_.Offset() / RowHeight();
    for (int row = first; row < rows_.Count(); ++row) {
      const Rectangle line{inner.x, inner.y + row * RowHeight() - scroller_.Offset(), inner.width,
                           RowHeight()};
      // Rows further down are out of sight, so a long list costs no more to draw than a short one.
      if (line.y >= inner.Bottom()) break;
      const bool selected = rows_.IsSelected(row);
      if (selected) {
        canvas.SetColour(colours.selection);
        canvas.FillRectangle({line.x, line.y}, {line.Right() - 1, line.Bottom() - 1});
      }
      const int inset = ScaledPixels(kFieldInset);
      DrawLabel(canvas, line.Inside(inset, 0, inset, 0), rows_.Text(row),
                selected ? colours.selected_text : colours.field_text);
    }
    scroller_.Draw(canvas);
  }

  ListRows& rows_;
  Scroller scroller_;
};

}  // namespace

std::shared_ptr<Gadget> NewText(int32_t id, std::string text, const Cell& cell) {
  return std::make_shared<TextGadget>(id, std::move(text), cell);
}
std::shared_ptr<Gadget> NewSeparator() {
  return std::make_shared<SeparatorGadget>();
}
std::shared_ptr<Gadget> NewButton(int32_t id, std::string text, const Cell& cell) {
  return std::make_shared<ButtonGadget>(id, std::move(text), cell);
}
std::shared_ptr<Gadget> NewCheckbox(int32_t id, std::string text, const Cell& cell,
                                    const SwitchIcons& icons) {
  return std::make_shared<CheckboxGadget>(id, std::move(text), cell, icons);
}
std::shared_ptr<Gadget> NewColour(int32_t id, const Cell& cell) {
  return std::make_shared<ColourGadget>(id, cell);
}
std::shared_ptr<Gadget> NewCombo(int32_t id, Choices choices, const Cell& cell) {
  return std::make_shared<ComboGadget>(id, std::move(choices), cell);
}
std::shared_ptr<Gadget> NewSlider(int32_t id, const NumberRange& range, const Cell& cell) {
  return std::make_shared<SliderGadget>(id, range, cell);
}
// The gadget keeps a reference to the rows, so they must outlive it.
std::shared_ptr<Gadget> NewList(int32_t id, ListRows& rows, const Cell& cell) {
  return std::make_shared<ListGadget>(id, rows, cell);
}

}  // namespace host
