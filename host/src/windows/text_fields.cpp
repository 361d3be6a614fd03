/*
 * Text fields of three kinds on one shared line editor. TypedLine holds the text, caret and mark
 * and handles the keys, FieldGadget draws it, and the three gadgets differ in when typed text
 * becomes their value. EditGadget sends a command at each change, while EntryGadget and
 * NumberGadget wait for Enter or for the focus to leave. In all three Set is silent, whereas
 * Change acts like the user and sends a command if the value is a new one.
 */
#include <array>
#include <charconv>
#include <cmath>

#include "host/clipboard.h"
#include "values/utf8.h"
#include "windows/controls.h"
#include "windows/gadget_style.h"
#include "windows/window.h"

namespace host {
namespace {

// A line of text with a caret, which stands between characters.
class TypedLine {
 public:
  const std::string& Text() const { return text_; }
  size_t Caret() const { return caret_; }
  void SetText(std::string text) {
    text_ = std::move(text);
    // The mark is left alone, so a marked number is still marked after a step with the arrow keys.
    caret_ = text_.size();
  }
  // All of it is marked: the next key replaces it.
  void Mark() { marked_ = !text_.empty(); }
  void Unmark() { marked_ = false; }
  bool IsMarked() const { return marked_; }

  // False for keys that mean nothing to a line of text.
  bool Input(const InputEvent& event) {
    if ((event.qualifiers & kCtrl) != 0) return Shortcut(event.key);
    switch (event.key) {
      case key::kBackspace:
        // Used up though nothing changes, so the key doesn't go on to the window.
        if (!marked_ && caret_ == 0) return true;
        Erase(marked_ ? 0 : PreviousCharacter(text_, caret_), marked_ ? text_.size() : caret_);
        return true;
      case key::kDelete:
        Erase(marked_ ? 0 : caret_, marked_ ? text_.size() : NextCharacter(text_, caret_));
        return true;
      case key::kLeft:
        return MoveTo(PreviousCharacter(text_, caret_));
      case key::kRight:
        return MoveTo(NextCharacter(text_, caret_));
      case key::kHome:
        return MoveTo(0);
      case key::kEnd:
        return MoveTo(text_.size());
      default:
        // Control characters aren't text. The cast keeps the bytes of longer UTF-8 characters,
        // which are negative where char is signed, from passing for them.
        if (event.text.empty() || static_cast<unsigned char>(event.text.front()) < ' ') return false;
        Insert(event.text);
        return true;
    }
  }

 private:
  bool Shortcut(int32_t letter) {
    switch (letter) {
      case 'A':
      case 'a':
        Mark();
        return true;
      case 'C':
      case 'c':
        // Only the whole text can be marked, so there is nothing to copy otherwise.
        if (marked_) SetClipboardText(text_);
        return true;
      case 'V':
      case 'v':
        Insert(ClipboardText());
        return true;
      default:
        return false;
    }
  }
  bool MoveTo(size_t caret) {
    caret_ = caret;
    marked_ = false;
    return true;
  }
  void Erase(size_t from, size_t to) {
    text_.erase(from, to - from);
    // Also takes the mark off, which Insert relies on.
    MoveTo(from);
  }
  void Insert(const std::string& typed) {
    if (marked_) Erase(0, text_.size());
    text_.insert(caret_, typed);
    caret_ += typed.size();
  }

  std::string text_;
  // Counts bytes, but steps over whole characters with PreviousCharacter and NextCharacter.
  size_t caret_ = 0;
  bool marked_ = false;
};

class FieldGadget : public Gadget {
 public:
  using Gadget::Gadget;
  bool TakesFocus() const override { return true; }
  void FocusLeft() override { line_.Unmark(); }

 protected:
  TypedLine line_;

 private:
  Size OwnNeed() override { return {ScaledPixels(50), ScaledPixels(kControlHeight)}; }
  void Draw(Canvas& canvas, const Rectangle& seen) override {
    const GadgetColours colours = CurrentColours();
    const Font font = FontId::kPlain;
    const int inset = ScaledPixels(kFieldInset);
    const Rectangle inner = Frame().Inside(inset, 0, inset, 0);
    DrawBox(canvas, Frame(), IsUsable() ? colours.field : colours.background,
            HasFocus() ? colours.accent : colours.edge);
    if (!HasFocus()) {
      return DrawLabel(canvas, inner, line_.Text(), IsUsable() ? colours.field_text : colours.faded);
    }
    const Rectangle inside = inner.Inside(-1, 0, -1, 0).Common(seen);
    if (inside.IsEmpty()) return;
    canvas.SetClip({inside.x, inside.y}, {inside.Right() - 1, inside.Bottom() - 1});
    canvas.SetFont(font);
    // A long text moves, so that its caret stays in sight.
    const int caret = TextWidth(line_.Text().substr(0, line_.Caret()), font);
    // With a caret at 130 in a width of 100 the text moves 31 to the left, which puts the caret on
    // the last pixel, 99.
    const int x = inner.x - std::max(caret - inner.width + 1, 0);
    const int y = inner.y + (inner.height - FontHeight(font)) / 2;
    if (line_.IsMarked()) {
      canvas.DrawText({x, y}, line_.Text(), colours.selected_text, colours.selection);
    } else {
      canvas.DrawText({x, y}, line_.Text(), colours.field_text);
      canvas.SetColour(colours.field_text);
      canvas.FillRectangle({x + caret, y}, {x + caret + ScaledPixels(1) - 1, y + FontHeight(font) - 1});
    }
  }
};

class EditGadget final : public FieldGadget {
 public:
  using FieldGadget::FieldGadget;
  Value Get() const override { return line_.Text(); }
  void Set(const Value& value) override { line_.SetText(AsText(value)); }
  bool Change(const Value& value) override {
    if (AsText(value) == line_.Text()) return true;
    Set(value);
    SendCommand();
    return true;
  }
  bool Input(const InputEvent& event) override {
    // The window has set the focus already; the press only counts as used.
    if (event.kind == InputEvent::kButton) return event.IsPress();
    if (event.kind != InputEvent::kKey) return false;
    const std::string before = line_.Text();
    const bool used = line_.Input(event);
    // The texts are compared because `used` is also true for keys that only move the caret.
    if (line_.Text() != before) SendCommand();
    return used;
  }
};

// Keeps a text until the user enters another one, with Enter or by leaving the field.
class EntryGadget final : public FieldGadget {
 public:
  using FieldGadget::FieldGadget;
  Value Get() const override { return entered_; }
  void Set(const Value& value) override {
    entered_ = value;
    line_.SetText(AsText(value));
  }
  bool Change(const Value& value) override {
    line_.SetText(AsText(value));
    EnterTyped();
    return true;
  }
  void FocusCame() override { line_.Mark(); }
  void FocusLeft() override {
    FieldGadget::FocusLeft();
    EnterTyped();
  }
  bool Input(const InputEvent& event) override {
    if (event.kind == InputEvent::kButton) return event.IsPress();
    if (event.kind != InputEvent::kKey) return false;
    if (event.key != key::kReturn) return line_.Input(event);
    line_.Mark();
    EnterTyped();
    return true;
  }

 private:
  void EnterTyped() {
    // Leaving a field without a change sends nothing.
    if (line_.Text() == AsText(entered_)) return;
    // Kept before the command goes out, so that Get answers with the new text while it is handled.
    entered_ = line_.Text();
    SendCommand();
  }

  Value entered_ = "";  // none while it stands for several that differ
};

std::string NumberText(double number, int decimals) {
  // Enough for the largest double, which has 309 digits before the point, with sign, point and 15
  // decimals.
  std::array<char, 400> text;
  const auto end = std::to_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed,
                                 std::clamp(decimals, 0, 15))
                       .ptr;
  std::string result(text.data(), end);
  if (result.find('.') != std::string::npos) {
    // 2.50 becomes 2.5, and 3.00 loses its point as well. Without a point the zeros count: 100
    // stays 100.
    result.erase(result.find_last_not_of('0') + 1);
    if (result.back() == '.') result.pop_back();
  }
  // -0.001 at two decimals comes out as -0.00 and then -0.
  return result == "-0" ? "0" : result;
}

// With a decimal point or comma. Nothing for what isn't a number.
std::optional<double> NumberFrom(std::string text) {
  // "1 000,5" is read as 1000.5.
  std::erase(text, ' ');
  std::replace(text.begin(), text.end(), ',', '.');
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // Anything left over after the number, as in 12px, refuses the whole text. from_chars also reads
  // inf and nan, which isfinite turns away.
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return std::nullopt;
  return number;
}

// Keeps the value that it was set to, with all its digits, until the user enters another one.
class NumberGadget final : public FieldGadget {
 public:
  NumberGadget(int32_t id, const NumberRange& range, const Cell& cell)
      : FieldGadget(id, cell), range_(range) {
    Show();
  }
  Value Get() const override { return value_; }
  void Set(const Value& value) override {
    value_ = value;
    Show();
  }
  void SetRange(const NumberRange& range) override {
    // The value isn't fitted into the new range; only its text is written anew.
    range_ = range;
    Show();
  }
  bool Change(const Value& value) override {
    EnterNumber(AsReal(value));
    return true;
  }
  void FocusCame() override { line_.Mark(); }
  void FocusLeft() override {
    FieldGadget::FocusLeft();
    EnterTyped();
  }
  bool Input(const InputEvent& event) override {
    if (event.kind == InputEvent::kButton) return event.IsPress();
    if (event.kind != InputEvent::kKey) return false;
    switch (event.key) {
      case key::kReturn:
        EnterTyped();
        line_.Mark();
        return true;
      case key::kUp:
      case key::kDown:
        // The typed number comes first, so that the step starts from it: typing 7 over a 5 and
        // pressing Up at a step of 1 gives 8.
        EnterTyped();
        EnterNumber(AsReal(value_) + (event.key == key::kUp ? range_.step : -range_.step));
        return true;
      default:
        return line_.Input(event);
    }
  }

 private:
  bool HasValue() const { return !std::holds_alternative<std::monostate>(value_); }
  void Show() {
    shown_ = HasValue() ? NumberText(AsReal(value_), range_.decimals) : "";
    line_.SetText(shown_);
  }
  void EnterNumber(double number) {
    const Value entered = NumberFromUser(number, range_);
    const bool is_new = !HasValue() || AsReal(entered) != AsReal(value_);
    if (is_new) value_ = entered;
    // Shown even when it isn't new, which replaces what was typed: 5.00 goes back to 5.
    Show();
    if (is_new) SendCommand();
  }
  // A text that wasn't touched, or is no number, changes nothing.
  void EnterTyped() {
    // A value of 1/3 at two decimals shows as 0.33. Leaving it untouched must not turn it into
    // 0.33, so the text is compared with what Show wrote.
    const auto number = line_.Text() == shown_ ? std::nullopt : NumberFrom(line_.Text());
    if (number) return EnterNumber(*number);
    Show();
  }

  NumberRange range_;
  Value value_ = 0;
  std::string shown_;
};

}  // namespace

Value NumberFromUser(double number, const NumberRange& range) {
  const double scale = std::pow(10, range.decimals);
  // Rounded first: 2.347 at two decimals is 234.7, then 235, then 2.35. The limits come
  // afterwards, so that rounding can't carry the number past them; if they cross, the highest
  // wins.
  number = std::round(number * scale) / scale;
  number = std::min(std::max(number, range.lowest), range.highest);
  if (range.decimals > 0) return number;
  return AsInt(number);
}

std::shared_ptr<Gadget> NewEdit(int32_t id, const Cell& cell) {
  return std::make_shared<EditGadget>(id, cell);
}
std::shared_ptr<Gadget> NewEntry(int32_t id, const Cell& cell) {
  return std::make_shared<EntryGadget>(id, cell);
}
std::shared_ptr<Gadget> NewNumber(int32_t id, const NumberRange& range, const Cell& cell) {
  return std::make_shared<NumberGadget>(id, range, cell);
}

}  // namespace host
