/*
 * Gathers the self-test's findings as text with a count of failures, and writes them to disk.
 * Checks and notes are appended in the order they run, and WriteResults closes the text with a
 * summary and passes any failure on to the host. Progress lines take another way: they go straight
 * to their own file and never touch the results. The small helpers for times, number triplets and
 * pictures are shared by the checks.
 */
#include "selftest/results.h"

#include <fstream>

#include "host/clock.h"
#include "host/console.h"
#include "host/module.h"
#include "rules/report/report_text.h"

namespace halvo {

void AppendCheckLine(SelfTestResults& results, bool passed, std::string_view check) {
  results.text += passed ? "PASS  " : "FAIL  ";
  results.text += check;
  results.text += '\n';
  if (!passed) ++results.failures;
}

void AppendNoteLine(SelfTestResults& results, std::string_view text) {
  // Six spaces, as wide as "PASS  " and "FAIL  ", so that notes line up with the text of the
  // checks.
  results.text += "      ";
  results.text += text;
  results.text += '\n';
}

void AppendSummary(SelfTestResults& results) {
  results.text += '\n';
  results.text += results.failures == 0 ? "ALL PASSED" : std::to_string(results.failures) + " FAILURE(S)";
  results.text += '\n';
}

// Meant to be called once per results, since each call appends another summary to the text.
void WriteResults(SelfTestResults& results, const host::Location& file) {
  AppendSummary(results);
  host::WriteFile(file, {reinterpret_cast<const std::uint8_t*>(results.text.data()), results.text.size()});
  if (results.failures == 0) return;
  host::WriteConsole("report", "[Report] Checks have failed: see @", {file.string()});
  host::ReportFailedRun();
}

void WriteProgressLine(const host::Location& file, std::string_view message, double start_ms) {
  std::ofstream(file, std::ios::app) << RbFixed(SecondsSince(start_ms), 1) << " s  " << message << '\n';
}

// A start of 2000 ms and a clock at 3500 ms give 1.5.
double SecondsSince(double start_ms) {
  return (host::Milliseconds() - start_ms) / 1000;
}

std::string FormatTriplet(double a, double b, double c) {
  return RbFixed(a, 1) + " / " + RbFixed(b, 1) + " / " + RbFixed(c, 1);
}

// Accepts null and returns false for it, so callers can pass on a render that failed.
bool SaveBitmapAsPng(const host::Bitmap* bitmap, const host::Location& file) {
  return bitmap && bitmap->Save(file, host::ImageFormat::kPng);
}

std::uint64_t PictureHash(const host::Bitmap& bitmap) {
  std::uint64_t hash = 0x14650fb0739d0383;
  // The host's own pictures have 16 bits a channel.
  const auto channel = [](std::uint8_t value) { return std::uint64_t{value} * 257; };
  // A picture of 320 x 200 gives 107 x 67 = 7169 samples. A change that touches only the pixels in
  // between leaves the hash as it was.
  for (int y = 0; y < bitmap.Height(); y += 3) {
    for (int x = 0; x < bitmap.Width(); x += 3) {
      const host::Rgb8 pixel = bitmap.Pixel(x, y);
      hash ^= channel(pixel.r) << 16 | channel(pixel.g) << 8 | channel(pixel.b);
      // Multiplying after each pixel makes the order of the pixels count. The unsigned product
      // simply wraps at 64 bits.
      hash *= 0x100000001b3;
    }
  }
  return hash;
}

}  // namespace halvo
