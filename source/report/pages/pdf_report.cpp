/*
 * Writes the report's pages as a PDF. ComposeFile builds the whole file in memory: PdfFile numbers
 * the objects and notes their offsets, Pictures embeds the bitmaps, and Drawn turns each item into
 * drawing operators. Objects refer to each other by number, so numbers are reserved first and
 * bodies written once their contents are known. WritePdfReport then hands the finished bytes to
 * the host in one go and turns failures into messages.
 */
#include "report/pages/pdf_report.h"

#include <zlib.h>

#include <array>
#include <cstdio>
#include <map>
#include <new>
#include <utility>
#include <vector>

#include "rules/report/render_frames.h"
#include "rules/report/report_text.h"

namespace halvo {
namespace {

// Fixed notation, because PDF has no numbers with an exponent.
std::string Number(double value) {
  return RbFixed(value, 3);
}

// A text between brackets, where brackets and backslashes of its own need one more backslash.
std::string TextString(std::string_view text) {
  // Converted first, so that the bytes fit the WinAnsiEncoding declared for the fonts. "a(b)"
  // becomes "(a\(b\))"; an unescaped bracket or backslash could end the string early or change it.
  std::string written = "(";
  for (const char byte : WinAnsiFromUtf8(text)) {
    if (byte == '(' || byte == ')' || byte == '\\') written += '\\';
    written += byte;
  }
  return written += ')';
}

std::string Deflated(const std::string& bytes) {
  // compressBound gives the most that the packed bytes can take, so a lack of room can't be the
  // cause of a failure below. compress2 then puts the real length into size.
  uLongf size = compressBound(static_cast<uLong>(bytes.size()));
  std::string packed(size, '\0');
  if (compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
                static_cast<uLong>(bytes.size()), Z_BEST_SPEED) != Z_OK) {
    throw std::bad_alloc();
  }
  packed.resize(size);
  return packed;
}

// Collects numbered objects and remembers where each begins.
class PdfFile {
 public:
  // Objects may speak of others before these are written.
  int Reserve() {
    // Numbers start at 1, which leaves 0 free to mean "no object". Each reserved number has to be
    // written before Finish, or its table entry keeps offset 0.
    offsets_.push_back(0);
    return static_cast<int>(offsets_.size());
  }
  void Write(int object, const std::string& body) {
    // Taken before the body is added, as the table needs the position of the object's first byte.
    offsets_[static_cast<std::size_t>(object - 1)] = bytes_.size();
    bytes_ += std::to_string(object) + " 0 obj\n" + body + "\nendobj\n";
  }
  void WriteStream(int object, const std::string& entries, const std::string& content) {
    // Packed first, because /Length counts the compressed bytes.
    const std::string packed = Deflated(content);
    Write(object, "<< " + entries + "/Filter /FlateDecode /Length " + std::to_string(packed.size()) +
                      " >>\nstream\n" + packed + "\nendstream");
  }

  std::string Finish(int catalogue, int information) {
    const std::size_t table = bytes_.size();
    // One more than the objects, for entry 0, which heads the list of free ones: 7 objects make "0
    // 8".
    const std::string count = std::to_string(offsets_.size() + 1);
    bytes_ += "xref\n0 " + count + "\n0000000000 65535 f \n";
    for (const std::size_t offset : offsets_) {
      std::array<char, 32> line;
      // Readers find entries by counting, so each must be exactly 20 bytes: 10 digits, a space, 5
      // digits, a space, the n, a space and the line end.
      std::snprintf(line.data(), line.size(), "%010llu 00000 n \n", static_cast<unsigned long long>(offset));
      bytes_ += line.data();
    }
    bytes_ += "trailer\n<< /Size " + count + " /Root " + std::to_string(catalogue) + " 0 R /Info " +
              std::to_string(information) + " 0 R >>\nstartxref\n" + std::to_string(table) + "\n%%EOF\n";
    // Moves the bytes out, so this has to be the last call.
    return std::move(bytes_);
  }

 private:
  // The second line tells programs that the file isn't text.
  std::string bytes_ = "%PDF-1.4\n%\xE2\xE3\xCF\xD3\n";
  // Object n has its offset at n - 1.
  std::vector<std::size_t> offsets_;
};

// The pictures of the report, each written once.
class Pictures {
 public:
  Pictures(PdfFile& file, const PictureLookup& lookup) : file_(file), lookup_(lookup) {}

  // 0 when there is none.
  int ObjectOf(const PageItem& item) {
    // A new key starts with 0. If the lookup has no picture, that 0 stays, and later items with
    // the same block and frame aren't looked up again.
    const auto [entry, is_new] = objects_.try_emplace({item.block, item.frame}, 0);
    const host::Bitmap* const bitmap = is_new && lookup_ ? lookup_(item.block, item.frame) : nullptr;
    if (!bitmap) return entry->second;
    std::string pixels;
    for (int y = 0; y < bitmap->Height(); ++y) {
      // Rows are joined without padding. The entries below promise three bytes for each pixel, so
      // a row has to hold exactly width * 3.
      const auto row = bitmap->Row(y);
      pixels.append(reinterpret_cast<const char*>(row.data()), row.size());
    }
    entry->second = file_.Reserve();
    file_.WriteStream(entry->second,
                      "/Type /XObject /Subtype /Image /Width " + std::to_string(bitmap->Width()) +
                          " /Height " + std::to_string(bitmap->Height()) +
                          " /ColorSpace /DeviceRGB /BitsPerComponent 8 ",
                      pixels);
    return entry->second;
  }

 private:
  // Both are references: the file and the lookup must outlive this object.
  PdfFile& file_;
  const PictureLookup& lookup_;
  std::map<std::pair<std::int32_t, std::int32_t>, int> objects_;
};

std::string ColourOf(const PageColour& colour, const char* operation) {
  return Number(colour.red) + ' ' + Number(colour.green) + ' ' + Number(colour.blue) + ' ' + operation + '\n';
}

// A PDF page has its origin in the lower left corner.
std::string Rectangle(const PageItem& item) {
  // Items count y downwards from the top, while a PDF rectangle starts at its lower edge. On a
  // page 842 high, an item at y 100 with height 50 starts at 842 - 100 - 50 = 692.
  return Number(item.x) + ' ' + Number(kPageHeight - item.y - item.height) + ' ' + Number(item.width) + ' ' +
         Number(item.height) + " re ";
}

std::string Drawn(const PageItem& item, int picture) {
  switch (item.kind) {
    case PageItem::kFilled:
      return ColourOf(item.colour, "rg") + Rectangle(item) + "f\n";
    case PageItem::kOutline:
      // The dash is set each time, since it would otherwise carry over from one item to the next.
      return ColourOf(item.colour, "RG") + Number(item.line_width) + " w " +
             (item.dashed ? "[3 2] 0 d " : "[] 0 d ") + Rectangle(item) + "S\n";
    case PageItem::kLine:
      return ColourOf(item.colour, "RG") + Number(item.line_width) + " w [] 0 d " + Number(item.x) + ' ' +
             Number(kPageHeight - item.y) + " m " + Number(item.x + item.width) + ' ' +
             Number(kPageHeight - item.y - item.height) + " l S\n";
    case PageItem::kText:
      // A text's y is its base line, so no height is taken off. F1 and F2 are the names that each
      // page's resources give the regular and the bold font.
      return ColourOf(item.colour, "rg") + "BT /" + (item.bold ? "F2 " : "F1 ") + Number(item.size) + " Tf " +
             Number(item.x) + ' ' + Number(kPageHeight - item.y) + " Td " + TextString(item.text) +
             " Tj ET\n";
    case PageItem::kPicture:
      if (picture == 0) return {};
      // An image fills a unit square, which cm stretches to the item's size and moves into place.
      // Without q and Q that matrix would also shift everything drawn after it.
      return "q " + Number(item.width) + " 0 0 " + Number(item.height) + ' ' + Number(item.x) + ' ' +
             Number(kPageHeight - item.y - item.height) + " cm /P" + std::to_string(picture) + " Do Q\n";
  }
  return {};
}

std::string ComposeFile(const ReportPages& pages, const ReportDocument& document,
                        const PictureLookup& lookup) {
  PdfFile file;
  Pictures pictures(file, lookup);
  // Reserved ahead: each page names the tree as its parent, while the tree can list the pages only
  // when all have their numbers.
  const int catalogue = file.Reserve(), tree = file.Reserve(), information = file.Reserve();
  const std::array<int, 2> fonts = {file.Reserve(), file.Reserve()};
  file.Write(catalogue, "<< /Type /Catalog /Pages " + std::to_string(tree) + " 0 R >>");
  file.Write(information, "<< /Title " + TextString(document.title) + " >>");
  for (std::size_t i = 0; i < fonts.size(); ++i) {
    file.Write(fonts[i], std::string("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica") +
                             (i == 0 ? "" : "-Bold") + " /Encoding /WinAnsiEncoding >>");
  }

  std::string kids;
  for (const ReportPage& page : pages.pages) {
    std::string content, used;
    for (const PageItem& item : page.items) {
      const int picture = item.kind == PageItem::kPicture ? pictures.ObjectOf(item) : 0;
      // The name carries the object number, so it agrees with the one that Drawn writes for the
      // same picture.
      if (picture) used += "/P" + std::to_string(picture) + ' ' + std::to_string(picture) + " 0 R ";
      content += Drawn(item, picture);
    }
    const int drawing = file.Reserve(), object = file.Reserve();
    file.WriteStream(drawing, "", content);
    file.Write(object, "<< /Type /Page /Parent " + std::to_string(tree) + " 0 R /MediaBox [0 0 " +
                           Number(kPageWidth) + ' ' + Number(kPageHeight) + "] /Contents " +
                           std::to_string(drawing) + " 0 R /Resources << /Font << /F1 " +
                           std::to_string(fonts[0]) + " 0 R /F2 " + std::to_string(fonts[1]) +
                           " 0 R >> /XObject << " + used + ">> >> >>");
    kids += std::to_string(object) + " 0 R ";
  }
  // Written last, when kids is complete.
  file.Write(tree,
             "<< /Type /Pages /Count " + std::to_string(pages.pages.size()) + " /Kids [ " + kids + "] >>");
  return file.Finish(catalogue, information);
}

}  // namespace

bool WritePdfReport(const host::Location& file, const ReportPages& pages, const ReportDocument& document,
                    const PictureLookup& pictures, std::string& error) {
  error.clear();
  if (pages.pages.empty()) {
    error = "The report has no page.";
    return false;
  }
  try {
    // The file is composed in full before the host is asked to replace it. If memory runs out
    // while composing, the existing file hasn't been touched.
    if (host::ReplaceFile(file, ComposeFile(pages, document, pictures))) return true;
    error = "The file could not be written. Is it open in another application?";
  } catch (const std::bad_alloc&) {
    error = "Out of memory.";
  }
  return false;
}

}  // namespace halvo
