// Values as text: true, i12, l12 (64 bits), r0.5, (x y z), "text", f"file name", @link, {id value ...}, and
// <type level value ...> for custom data. White space separates.
#pragma once

#include <string>
#include <string_view>

#include "host/container.h"
#include "host/sequential_file.h"

namespace host {

void AppendNumber(std::string& out, double number);
void AppendQuoted(std::string& out, std::string_view text);
void AppendMarker(std::string& out, const Marker& marker);
void AppendValue(std::string& out, const Value& value);
void AppendContainer(std::string& out, const Container& container);
// [value ...]
void AppendList(std::string& out, const std::vector<Value>& values);

// Reads a text piece by piece. The first thing that makes no sense ends it: everything after reads as
// nothing.
class TextReader {
 public:
  explicit TextReader(std::string_view text) : text_(text) {}

  // Takes the character when it comes next.
  bool Take(char c);
  void Expect(char c);
  std::string_view Word();  // letters, digits, "_" and "-"
  template <typename Int>
  Int Integer();
  double Number();
  std::string Quoted();
  Marker ReadMarker();
  Value ReadValue();
  Container ReadContainer();
  SequentialFile ReadList();

  bool AtEnd();
  void Fail(std::string_view why);
  bool HasFailed() const { return !error_.empty(); }
  const std::string& Error() const { return error_; }

  // Limits how deep a text may nest, so that a damaged one can't exhaust the stack.
  class Level {
   public:
    explicit Level(TextReader& reader);
    ~Level() { --reader_.depth_; }

   private:
    TextReader& reader_;
  };

 private:
  char Peek();
  Value ReadCustom();

  std::string_view text_;
  size_t next_ = 0;
  int depth_ = 0;
  std::string error_;
};

}  // namespace host
