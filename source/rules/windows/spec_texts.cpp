/*
 * Writes catalogue records as texts in two forms. FormatSpecValues fills a fixed list of parameter
 * texts in which a dash marks what is unknown; FormatSpecSheet gives captioned cells in which an
 * unknown value is empty or "N.C". Both build a spec sheet from the catalogue first and read its
 * figures once the projector is found. InfoSheetOf passes on just the ids and the frame choice,
 * from which a full datasheet can be filled elsewhere. Nothing is kept between calls, so each call
 * reads the catalogue afresh.
 */
#include "rules/windows/spec_texts.h"

#include <algorithm>
#include <array>
#include <initializer_list>

#include "engine/texts/image_ratio.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/windows/figure_texts.h"
#include "text/numbers.h"
#include "text/utf8.h"

namespace halvo {
namespace {

using quern::FixedText;
using quern::ProjectorSpecSheet;

constexpr const char* kNone = "-";

std::string OrNone(const std::string& text) {
  return text.empty() ? kNone : text;
}

std::string Known(double value, int decimals, const char* unit = "") {
  // A negative value gives a dash and zero is written as a figure, so callers that regard zero as
  // unknown have to test for it first.
  return OrNone(FormatNonNegative({decimals, unit}, value));
}

bool AnyPositive(std::initializer_list<double> values) {
  return std::ranges::any_of(values, [](double value) { return value > 0; });
}

std::string Resolution(std::int32_t width, std::int32_t height) {
  return std::to_string(width) + " x " + std::to_string(height);
}

std::string MatrixText(const ProjectorSpecSheet& sheet) {
  if (sheet.MatrixH < 1 || sheet.MatrixV < 1) return kNone;
  std::string text = Resolution(sheet.MatrixH, sheet.MatrixV);
  // With the drive, the resolution it reaches follows the chip's own: 1920 x 1080 and 3840 x 2160
  // give "1920 x 1080 -> 3840 x 2160 (XPR)".
  if (sheet.HasQuadPixelDrive) {
    text += " -> " + Resolution(sheet.quad_pixel_resolution_h, sheet.quad_pixel_resolution_v) + " (XPR)";
  }
  return text;
}

std::string LumensText(double iso, double ansi) {
  // One positive value is enough to show the pair: 12000 and -1 give "12000 / - lm". Two zeros
  // give a single dash.
  return AnyPositive({iso, ansi}) ? Known(iso, 0) + " / " + Known(ansi, 0) + " lm" : kNone;
}

std::string SizeText(const ProjectorSpecSheet& s) {
  if (!AnyPositive({s.Width, s.Height, s.Depth})) return kNone;
  return Known(s.Width, 3) + " x " + Known(s.Height, 3) + " x " + Known(s.Depth, 3) + " m";
}

std::string PowerText(const ProjectorSpecSheet& s) {
  if (!AnyPositive({s.PowerNormal220, s.PowerEco220, s.PowerStrike220})) return kNone;
  return Known(s.PowerNormal220, 0) + " / " + Known(s.PowerEco220, 0) + " / " + Known(s.PowerStrike220, 0) +
         " W";
}

std::string TiltText(double vertical, double horizontal) {
  // Zero is a real limit when the other axis says more: 0 and 30 give "0° / 30°". Two zeros count
  // as no data, as do two negative values.
  const bool missing = vertical < 0 && horizontal < 0;
  if (missing || (vertical == 0 && horizontal == 0)) return kNone;
  return Known(vertical, 0, "°") + " / " + Known(horizontal, 0, "°");
}

using SpecTexts = std::array<std::string, param::kSpecTexts.size()>;

// The order of these texts must match param::kSpecTexts, because FormatSpecValues pairs the two by
// index. A text added or moved in one list alone would put the later ones under the wrong
// parameter; one too few would leave the last text empty instead of a dash.
SpecTexts TextsOf(const ProjectorSpecSheet& s) {
  // Without a lens the sheet's lens fields don't count, even if they hold text.
  const auto of_lens = [&](const std::string& text) { return s.lens_found ? OrNone(text) : kNone; };
  return {
      OrNone(s.brand_label),
      OrNone(s.display_name),
      OrNone(s.Ref),
      OrNone(s.chip_technology_label),
      OrNone(s.lamp_type_label),
      MatrixText(s),
      FormatImageRatio(s.MatrixH, s.MatrixV, s.ImageRatioH, s.ImageRatioV),
      s.HasQuadPixelDrive ? "Yes" : "No",
      AnyPositive({s.ChipSizeD, s.ChipSizeL})
          ? Known(s.ChipSizeD, 2, "\"") + " diag / " + Known(s.ChipSizeL, 2, "\"")
          : kNone,
      s.RefreshRate > 0 ? FixedText(s.RefreshRate, 0) + " Hz" : kNone,
      s.ContrastRatio >= 1 ? std::to_string(s.ContrastRatio) + ":1" : kNone,
      LumensText(s.LumensNormalISO, s.LumensNormalANSI),
      LumensText(s.LumensEcoISO, s.LumensEcoANSI),
      SizeText(s),
      s.Weight > 0 ? FixedText(s.Weight, 1) + " kg" : kNone,
      OrNone(s.chassis_color_label),
      OrNone(s.lens_mounting_label),
      PowerText(s),
      TiltText(s.VInclination, s.HInclination),
      s.StackMaxWNF >= 1 ? std::to_string(s.StackMaxWNF) : kNone,
      of_lens(s.lens_ref),
      of_lens(s.lens_display_name),
      of_lens(s.lens_type_label),
      s.lens_found && AnyPositive({s.MinFValue, s.MaxFValue})
          ? "F" + Known(s.MinFValue, 1) + " - F" + Known(s.MaxFValue, 1)
          : kNone,
  };
}

std::string SizeInCentimetres(const ProjectorSpecSheet& s) {
  // All three sides are needed here, whereas SizeText is content with one. Metres become whole
  // centimetres: 0.5, 0.2 and 0.6 give "50 x 20 x 60".
  if (!(s.Width > 0 && s.Height > 0 && s.Depth > 0)) return "";
  return FixedText(s.Width * 100, 0) + " x " + FixedText(s.Height * 100, 0) + " x " +
         FixedText(s.Depth * 100, 0);
}

std::vector<SpecCell> CellsOf(const ProjectorSpecSheet& s) {
  // The unit only stands behind a complete pair.
  const auto lumens = [](double iso, double ansi) {
    // 12000 and 10000 give "12000 / 10000 lm", but 12000 and -1 give "12000 / N.C". Two unknown
    // values leave the cell empty, without a stray unit.
    return JoinFigures({FormatNonNegative({0}, iso), FormatNonNegative({0}, ansi)}) +
           (iso < 0 || ansi < 0 ? "" : " lm");
  };
  // Checking both parts also keeps the division below from meeting a zero. 16 and 10 give
  // "1.60:1".
  const bool has_ratio = s.ImageRatioH > 0 && s.ImageRatioV > 0;
  return {
      {"RESOLUTION", s.MatrixH < 1 || s.MatrixV < 1 ? "" : Resolution(s.MatrixH, s.MatrixV)},
      {"RATIO", has_ratio ? FixedText(s.ImageRatioH / s.ImageRatioV, 2) + ":1" : ""},
      {"CHIP", s.chip_technology_label},
      {"LUMENS (ISO / ANSI)", lumens(s.LumensNormalISO, s.LumensNormalANSI)},
      {"ECO (ISO / ANSI)", lumens(s.LumensEcoISO, s.LumensEcoANSI)},
      {"CONTRAST", FormatPositiveCount(s.ContrastRatio, ":1")},
      {"WEIGHT", FormatNonNegative({1, " kg"}, s.Weight)},
      {"POWER", FormatNonNegative({0, " W"}, s.PowerNormal220)},
      {"REFRESH", FormatNonNegative({0, " Hz"}, s.RefreshRate)},
      {"MAX STACK", FormatPositiveCount(s.StackMaxWNF)},
      {"TILT", FormatNonNegative({0, " deg"}, s.VInclination)},
      {"SIZE (CM)", SizeInCentimetres(s)},
  };
}

}  // namespace

std::vector<ParameterText> FormatSpecValues(const ProjectorParameters& p,
                                            const quern::ProjectorDatabase* catalogue) {
  SpecTexts texts;
  // The dashes go in first, so a custom projector, a missing catalogue or an unknown id still
  // yields the complete list and replaces texts left from an earlier model.
  texts.fill(kNone);
  if (!IsCustom(p) && p.projector_id > 0 && catalogue) {
    const ProjectorSpecSheet sheet =
        quern::BuildProjectorSpecSheet(*catalogue, p.projector_id, p.lens_id, p.quad_pixel_drive);
    if (sheet.projector_found) texts = TextsOf(sheet);
  }
  std::vector<ParameterText> result;
  for (std::size_t i = 0; i < texts.size(); ++i) {
    result.push_back({param::kSpecTexts[i], std::move(texts[i])});
  }
  return result;
}

InfoSheetData InfoSheetOf(const ProjectorParameters& p) {
  const std::int32_t choice = FrameChoiceOf(p);
  // The -1 has to equal kCustomFrameReference in info_sheet.h, which marks a custom frame in a
  // datasheet request. Other choices are decoded to an accessory id.
  return {p.projector_id, p.lens_id, choice == kCustomFrameChoice ? -1 : DecodeAccessoryChoice(choice)};
}

SpecSheetCells FormatSpecSheet(const quern::ProjectorDatabase* catalogue, quern::RowId projector,
                               std::int32_t frame_choice) {
  if (!catalogue || projector < 1) return {};
  // No lens and no quad pixel drive are asked for, since the cells describe the projector alone.
  const ProjectorSpecSheet sheet = quern::BuildProjectorSpecSheet(*catalogue, projector, 0, false);
  if (!sheet.projector_found) return {};

  SpecSheetCells result{true, CellsOf(sheet)};
  const quern::FrameAccessory found =
      quern::FrameAccessoryOfProjector(*catalogue, projector, DecodeAccessoryChoice(frame_choice));
  // A frame from the catalogue comes first. The custom choice is looked at when none is found, and
  // adds a name but no stacking figures.
  if (found.frame) {
    result.cells.push_back(
        {"FRAME", found.accessory->Ref.empty() ? found.accessory->Label : found.accessory->Ref});
    result.cells.push_back({"STACK WITH FRAME (TABLE / CEILING)",
                            JoinFigures({FormatPositiveCount(found.frame->StackMaxTableMount),
                                         FormatPositiveCount(found.frame->StackMaxCeilingMount)})});
  } else if (frame_choice == kCustomFrameChoice) {
    result.cells.push_back({"FRAME", "Custom Frame"});
  }

  constexpr std::size_t kLongestCell = 95;
  // Shortening comes last so that it covers the frame cells too. It applies to the values and
  // leaves the captions whole.
  for (SpecCell& cell : result.cells) cell.value = quern::Utf8Prefix(cell.value, kLongestCell);
  return result;
}

std::string FormatImageRatio(std::int32_t matrix_width, std::int32_t matrix_height, double ratio_width,
                             double ratio_height) {
  // An image ratio that can't be told arrives as an empty text and becomes a dash like the other
  // spec values.
  return OrNone(ImageRatioText(matrix_width, matrix_height, true, ratio_width, ratio_height));
}

}  // namespace halvo
