// What the report's self-test finds, and the files it leaves.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "host/bitmap.h"
#include "host/location.h"

namespace halvo {

struct SelfTestResults {
  std::string text;
  int failures = 0;
};

void AppendCheckLine(SelfTestResults& results, bool passed, std::string_view check);
// Never counted.
void AppendNoteLine(SelfTestResults& results, std::string_view text);
void AppendSummary(SelfTestResults& results);

// With the summary. Failures make the whole run fail, and the console says where they are.
void WriteResults(SelfTestResults& results, const host::Location& file);

// Appends to the file at once, so that a run which stops half-way leaves what it did. A file that can't be
// opened is skipped. The start is of the host's clock, in milliseconds.
void WriteProgressLine(const host::Location& file, std::string_view message, double start_ms);

double SecondsSince(double start_ms);

// "-600.0 / 300.0 / 4200.0"
std::string FormatTriplet(double a, double b, double c);

bool SaveBitmapAsPng(const host::Bitmap* bitmap, const host::Location& file);

// Of every third pixel in every third row.
std::uint64_t PictureHash(const host::Bitmap& bitmap);

}  // namespace halvo
