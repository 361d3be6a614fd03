/*
 * Turns values into text and back, such that each kind is recognised by its first characters.
 * Writing goes through AppendValue, which visits the value and comes back to itself for containers
 * and custom data. TextReader does the reverse: ReadValue looks at the next character and calls
 * the matching reader, which may call ReadValue again. The first failure moves the reader to the
 * end of the text, so loops stop by themselves and callers need to check HasFailed just once.
 */
#include "value_text.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>

#include "host/gradient.h"
#include "host/include_list.h"
#include "host/registration.h"
#include "missing.h"

namespace host {
namespace {

constexpr int kDeepest = 500;
constexpr char kHexDigits[] = "0123456789abcdef";

void AppendHexByte(std::string& out, uint8_t byte) {
  out += kHexDigits[byte >> 4];
  out += kHexDigits[byte & 15];
}

int HexDigit(char c) {
  // The end leaves out the terminating zero, which would otherwise pass as a digit of value 16.
  // Capital letters aren't accepted.
  const char* const end = kHexDigits + 16;
  const char* const digit = std::find(kHexDigits, end, c);
  return digit == end ? -1 : static_cast<int>(digit - kHexDigits);
}

template <typename Int>
void AppendInteger(std::string& out, Int number) {
  // The longest 64-bit number takes 20 characters.
  char digits[24];
  out.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

// None when neither the host nor a plug-in knows the type.
std::shared_ptr<CustomData> MakeData(int32_t type) {
  if (type == type::kGradient) return std::make_shared<Gradient>();
  if (type == type::kIncludeList) return std::make_shared<IncludeList>();
  const Registration* known = FindRegistration(PluginKind::kDataType, type);
  return known ? known->create_data() : nullptr;
}

void AppendCustom(std::string& out, const CustomData& data) {
  // The data writes itself into a list of values first, so its type needs to know nothing about
  // text.
  SequentialFile file;
  data.Write(file);
  const Registration* type = FindRegistration(PluginKind::kDataType, data.TypeId());
  const auto* missing = dynamic_cast<const MissingData*>(&data);
  out += '<';
  AppendInteger(out, data.TypeId());
  out += ' ';
  // Data of a type nobody knows brings its own level. Otherwise the registration gives it, or 0
  // stands when there is none.
  AppendInteger(out, missing ? missing->Level() : type ? type->info.level : 0);
  for (const Value& value : file.Values()) {
    out += ' ';
    AppendValue(out, value);
  }
  out += '>';
}

// The letters in front keep the types apart: 1 is written as i1, l1 or r1 and comes back as the
// type it was.
struct Appender {
  std::string& out;
  void operator()(std::monostate) const { out += "none"; }
  void operator()(bool value) const { out += value ? "true" : "false"; }
  void operator()(int32_t value) const { AppendInteger(out += 'i', value); }
  void operator()(int64_t value) const { AppendInteger(out += 'l', value); }
  void operator()(double value) const { AppendNumber(out += 'r', value); }
  void operator()(const Vector& value) const {
    AppendNumber(out += '(', value.x);
    AppendNumber(out += ' ', value.y);
    AppendNumber(out += ' ', value.z);
    out += ')';
  }
  void operator()(const std::string& value) const { AppendQuoted(out, value); }
  void operator()(const FileName& value) const { AppendQuoted(out += 'f', value.path); }
  void operator()(const Link& value) const { AppendMarker(out += '@', value.Target()); }
  void operator()(const Shared<Container>& value) const { AppendContainer(out, *value); }
  void operator()(const Shared<CustomData>& value) const { AppendCustom(out, *value); }
};

}  // namespace

void AppendNumber(std::string& out, double number) {
  if (std::isnan(number)) {
    out += '#';  // its bits: there are many
    AppendInteger(out, std::bit_cast<uint64_t>(number));
    return;
  }
  char digits[32];
  // Without a precision, the shortest digits that read back as exactly the same double are
  // written.
  out.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

void AppendQuoted(std::string& out, std::string_view text) {
  out += '"';
  for (char c : text) {
    if (c == '"' || c == '\\') {
      out += '\\';
      out += c;
    } else if (static_cast<unsigned char>(c) < 0x20) {
      AppendHexByte(out += "\\x", static_cast<uint8_t>(c));
    } else {
      out += c;
    }
  }
  out += '"';
}

void AppendMarker(std::string& out, const Marker& marker) {
  for (uint8_t byte : marker) AppendHexByte(out, byte);
}

void AppendValue(std::string& out, const Value& value) {
  std::visit(Appender{out}, value);
}

void AppendContainer(std::string& out, const Container& container) {
  out += '{';
  for (const auto& [id, value] : container) {
    // No value ends in "{", so this holds back the space before the first entry only.
    if (out.back() != '{') out += ' ';
    AppendInteger(out, id);
    AppendValue(out += ' ', value);
  }
  out += '}';
}

void AppendList(std::string& out, const std::vector<Value>& values) {
  out += '[';
  for (const Value& value : values) {
    if (&value != &values.front()) out += ' ';
    AppendValue(out, value);
  }
  out += ']';
}

TextReader::Level::Level(TextReader& reader) : reader_(reader) {
  // The depth goes up even when this fails, since the destructor takes it down in either case.
  if (++reader_.depth_ > kDeepest) reader_.Fail("nested too deeply");
}

void TextReader::Fail(std::string_view why) {
  // The first error is kept, as later ones merely follow from it.
  if (HasFailed()) return;
  const auto line = std::count(text_.begin(), text_.begin() + static_cast<ptrdiff_t>(next_), '\n') + 1;
  error_ = "line " + std::to_string(line) + ": " + std::string(why);
  next_ = text_.size();
}

// Skips white space for good, so next_ stands on the character returned. The end gives a zero
// character.
char TextReader::Peek() {
  while (next_ < text_.size() && std::string_view(" \t\r\n").find(text_[next_]) != std::string_view::npos)
    ++next_;
  return next_ < text_.size() ? text_[next_] : '\0';
}

bool TextReader::AtEnd() {
  Peek();
  return next_ >= text_.size();
}

bool TextReader::Take(char c) {
  // The second test tells a real zero character from the one Peek gives at the end.
  if (Peek() != c || next_ >= text_.size()) return false;
  ++next_;
  return true;
}

void TextReader::Expect(char c) {
  if (!Take(c)) Fail(std::string("expected ") + c);
}

// May return an empty word without failing, so callers have to check. The result points into the
// text that was passed in.
std::string_view TextReader::Word() {
  Peek();
  const size_t start = next_;
  const auto belongs = [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
  };
  while (next_ < text_.size() && belongs(text_[next_])) ++next_;
  return text_.substr(start, next_ - start);
}

template <typename Int>
Int TextReader::Integer() {
  // from_chars doesn't skip white space itself. It also reports numbers too large for the type,
  // which fail here like missing ones.
  Peek();
  Int number = 0;
  const char* const start = text_.data() + next_;
  const auto [end, error] = std::from_chars(start, text_.data() + text_.size(), number);
  if (error != std::errc()) {
    Fail("expected a whole number");
    return 0;
  }
  next_ += static_cast<size_t>(end - start);
  return number;
}
// The template is defined in this file, so the types that others use have to be listed here.
template int32_t TextReader::Integer();
template int64_t TextReader::Integer();
template uint32_t TextReader::Integer();
template uint64_t TextReader::Integer();

double TextReader::Number() {
  // Takes back the bits that AppendNumber writes for a NaN.
  if (Take('#')) return std::bit_cast<double>(Integer<uint64_t>());
  double number = 0;
  const char* const start = text_.data() + next_;
  const auto [end, error] = std::from_chars(start, text_.data() + text_.size(), number);
  if (error != std::errc()) {
    Fail("expected a number");
    return 0;
  }
  next_ += static_cast<size_t>(end - start);
  return number;
}

std::string TextReader::Quoted() {
  Expect('"');
  std::string text;
  // Goes through the characters directly, as Peek would swallow white space inside the text.
  while (next_ < text_.size() && text_[next_] != '"') {
    char c = text_[next_++];
    if (c == '\\' && next_ < text_.size()) {
      c = text_[next_++];
      if (c == 'x') {
        // Both digits have to be there. "\x41" gives 4 * 16 + 1 = 65, the letter A. After a
        // backslash, characters other than x stand for themselves.
        const int high = next_ + 1 < text_.size() ? HexDigit(text_[next_]) : -1;
        const int low = high < 0 ? -1 : HexDigit(text_[next_ + 1]);
        if (low < 0) {
          Fail("unknown character");
          return text;
        }
        next_ += 2;
        c = static_cast<char>(high * 16 + low);
      }
    }
    text += c;
  }
  Expect('"');
  return text;
}

Marker TextReader::ReadMarker() {
  const std::string_view digits = Word();
  Marker marker{};
  // Checked first, so that the loop below can't read past the word.
  if (digits.size() != 2 * marker.size()) {
    Fail("expected a marker");
    return marker;
  }
  for (size_t i = 0; i < marker.size(); ++i) {
    const int high = HexDigit(digits[2 * i]), low = HexDigit(digits[2 * i + 1]);
    if (high < 0 || low < 0) Fail("expected a marker");
    marker[i] = static_cast<uint8_t>(high * 16 + low);
  }
  return marker;
}

Value TextReader::ReadValue() {
  // Counts as one level until this call returns, including the values nested in it.
  const Level level(*this);
  switch (Peek()) {
    case '"':
      return Quoted();
    case '{':
      return MakeValue(ReadContainer());
    case '<':
      return ReadCustom();
    case '(': {
      ++next_;
      Vector vector;
      for (double* number : {&vector.x, &vector.y, &vector.z}) {
        Peek();
        *number = Number();
      }
      Expect(')');
      return vector;
    }
    case 't':
    case 'n':
    case 'f': {
      // An f begins both a file name and "false"; the quote directly after it decides.
      if (text_.substr(next_).starts_with("f\"")) {
        ++next_;
        return FileName{Quoted()};
      }
      const std::string_view word = Word();
      if (word == "true") return true;
      if (word == "false") return false;
      if (word != "none") Fail("unknown value");
      return {};
    }
    case 'i':
      ++next_;
      return Integer<int32_t>();
    case 'l':
      ++next_;
      return Integer<int64_t>();
    case 'r':
      ++next_;
      return Number();
    case '@':
      ++next_;
      return Link::To(ReadMarker());
    default:
      Fail("unknown value");
      return {};
  }
}

Value TextReader::ReadCustom() {
  Expect('<');
  const auto type = Integer<int32_t>();
  const auto level = Integer<int32_t>();
  // A failure inside the loop below moves to the end of the text, so AtEnd ends the loop as well.
  std::vector<Value> values;
  while (!Take('>') && !AtEnd()) values.push_back(ReadValue());
  std::shared_ptr<CustomData> data = MakeData(type);
  // An unknown type still gets an object to hold its values, so the text around it can be read.
  if (!data) data = std::make_shared<MissingData>(type);
  SequentialFile file(std::move(values));
  // Both are checked because Read may return true although a count in the file was bad, as
  // Gradient does.
  if (!data->Read(file, level) || file.HasFailed()) Fail("damaged data of type " + std::to_string(type));
  return Shared<CustomData>(std::move(data));
}

Container TextReader::ReadContainer() {
  Container container;
  Expect('{');
  while (!Take('}') && !AtEnd()) {
    // Read in a statement of its own, because the order in which arguments are evaluated isn't
    // fixed. When an id comes twice, the later value wins.
    const auto id = Integer<int32_t>();
    container.Set(id, ReadValue());
  }
  return container;
}

SequentialFile TextReader::ReadList() {
  std::vector<Value> values;
  Expect('[');
  while (!Take(']') && !AtEnd()) values.push_back(ReadValue());
  return SequentialFile(std::move(values));
}

}  // namespace host
