/*
 * Turns one catalogue record into captioned texts for display. FillInfoSheet builds the spec sheet
 * for the projector, lens and quad pixel choice once, stops with a reason if the projector isn't
 * found, and then hands the same sheet to a helper for each section. The frame is looked up
 * separately, and its summary feeds both the frame name and the stacking figures among the
 * physical data. The helpers pass an unknown value on as an empty text, which becomes "N.C" where
 * a neighbouring figure is known.
 */
#include "rules/windows/info_sheet.h"

#include "engine/lens/lens_throw_windows.h"
#include "engine/texts/number_texts.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/model/accessory_set.h"
#include "rules/windows/figure_texts.h"
#include "rules/windows/throw_scale_texts.h"
#include "text/numbers.h"

namespace halvo {
namespace {

using quern::ProjectorSpecSheet;

// The unit is part of each figure: 2 and -1 with one decimal and no suffix give "2.0 / N.C", and
// two negative values give an empty text.
std::string FormatValuePair(const Unit& unit, double a, double b) {
  return JoinFigures({FormatNonNegative(unit, a), FormatNonNegative(unit, b)});
}

const std::string& FirstText(const std::string& text, const std::string& otherwise) {
  return text.empty() ? otherwise : text;
}

std::string Title(const ProjectorSpecSheet& sheet) {
  const std::string& name = FirstText(sheet.Label, sheet.Model3DName);
  // The id is the last resort, so a found projector has a title even when both of its names are
  // empty.
  return name.empty() ? "Reference " + std::to_string(sheet.projector_id) : name;
}

std::string Subtitle(const ProjectorSpecSheet& sheet) {
  // The dash needs both labels. With one missing the other stands alone, and with both missing the
  // subtitle is empty.
  if (sheet.brand_label.empty() || sheet.series_label.empty()) {
    return FirstText(sheet.brand_label, sheet.series_label);
  }
  return sheet.brand_label + " - " + sheet.series_label;
}

InfoSheetSection ImagingSection(const ProjectorSpecSheet& sheet) {
  const std::int32_t width = sheet.shown_resolution_h;
  const std::int32_t height = sheet.shown_resolution_v;
  // Half a resolution is no use to the reader, so both sides must be positive or the cell stays
  // empty.
  const std::string resolution =
      width > 0 && height > 0 ? std::to_string(width) + " x " + std::to_string(height) : "";
  return {"IMAGING",
          {{"CHIP TECHNOLOGY", sheet.chip_technology_label},
           {"LAMP TYPE", sheet.lamp_type_label},
           {sheet.quad_pixel_shown ? "ENHANCED RESOLUTION" : "NATIVE RESOLUTION", resolution},
           {"IMAGE RATIO",
            ImageRatioSlashText(sheet.MatrixH, sheet.MatrixV, sheet.ImageRatioH, sheet.ImageRatioV)},
           {"CHIP SIZE", FormatNonNegative({2, " in"}, sheet.ChipSizeD)},
           {"REFRESH RATE", FormatNonNegative({0, " Hz"}, sheet.RefreshRate)},
           {"CONTRAST", FormatPositiveCount(sheet.ContrastRatio, ":1")},
           {"QUAD PIXEL DRIVE", sheet.HasQuadPixelDrive ? "Yes" : "No"}}};
}

InfoSheetSection LuminositySection(const ProjectorSpecSheet& sheet) {
  return {"LUMINOSITY",
          {{"CENTER LUMENS", ""},
           {"NORMAL (ISO / ANSI)", FormatValuePair({0}, sheet.LumensNormalISO, sheet.LumensNormalANSI)},
           {"ECO (ISO / ANSI)", FormatValuePair({0}, sheet.LumensEcoISO, sheet.LumensEcoANSI)}}};
}

std::string DimensionsText(const ProjectorSpecSheet& sheet) {
  if (!(sheet.Width > 0 || sheet.Height > 0 || sheet.Depth > 0)) return "";
  return quern::FixedText(sheet.Width, 3) + " x " + quern::FixedText(sheet.Height, 3) + " x " +
         quern::FixedText(sheet.Depth, 3) + " m";
}

InfoSheetSection PhysicalSection(const ProjectorSpecSheet& sheet, const StackFrameSummary& frame) {
  std::string power =
      JoinFigures({FormatNonNegative({0}, sheet.PowerStrike220), FormatNonNegative({0}, sheet.PowerNormal220),
                   FormatNonNegative({0}, sheet.PowerEco220)});
  // The unit is added once behind the joined figures, as in "1500 / N.C / 900 W". An unknown
  // triple must stay empty, or the cell would hold a lone unit.
  if (!power.empty()) power += " W";

  InfoSheetSection section{
      "PHYSICAL AND ELECTRICAL",
      {{"DIMENSIONS (W x H x D)", DimensionsText(sheet)},
       {"WEIGHT", FormatNonNegative({1, " kg"}, sheet.Weight)},
       {"CHASSIS COLOUR", sheet.chassis_color_label},
       {"LENS MOUNTING", sheet.lens_mounting_label},
       {"POWER (STRIKE / NORMAL / ECO)", power},
       {"MAX TILT (V / H)", FormatValuePair({0, " deg"}, sheet.VInclination, sheet.HInclination)},
       {"STACK MAX WITH NO FRAME", FormatPositiveCount(sheet.StackMaxWNF)}}};
  // This cell depends on a frame from the catalogue. A custom frame has no stacking figures here,
  // so it adds no cell.
  if (frame.has_frame) {
    section.cells.push_back(
        {"WITH FRAME (TABLE / CEILING)", JoinFigures({FormatPositiveCount(frame.stack_max_table_mount),
                                                      FormatPositiveCount(frame.stack_max_ceiling_mount)})});
  }
  return section;
}

// In percent; -1 when the catalogue has none.
double LossAt(const ProjectorSpecSheet& sheet, double ratio) {
  // The -1 makes FormatNonNegative return an empty text. One known end is enough to go on to the
  // calculation.
  if (sheet.LuminosityLossW < 0 && sheet.LuminosityLossT < 0) return -1;
  return LensLightLossPercent(sheet.LuminosityLossW, sheet.LuminosityLossT, sheet.commercial_ratio_low,
                              sheet.commercial_ratio_high, ratio)
      .percent;
}

void AddLossCells(const ProjectorSpecSheet& sheet, const InfoSheetRequest& request,
                  std::vector<InfoSheetCell>& cells) {
  constexpr Unit kPercent{1, " %"};
  const double wide = sheet.LuminosityLossW;
  const double tele = sheet.LuminosityLossT;
  // Equal losses are written once: 10 and 10 give "10.0 %", while 10 and 15 give "10.0 % / 15.0
  // %". The test for wide >= 0 sends two unknown values of -1 to the pair, which gives an empty
  // text.
  cells.push_back({"LIGHT LOSS (WIDE / TELE)", wide >= 0 && wide == tele
                                                   ? FormatNonNegative(kPercent, wide)
                                                   : FormatValuePair(kPercent, wide, tele)});

  std::string current;
  // Several different ratios have no single loss, so this case goes before the live ratio. Without
  // a relation or a positive ratio the text stays empty.
  if (request.live_several) {
    current = "Multiple";
  } else if (sheet.relation_found && request.live_throw_ratio > 0) {
    current = FormatNonNegative(kPercent, LossAt(sheet, request.live_throw_ratio));
  }
  cells.push_back({"AT CURRENT THROW", current});
}

std::string ThrowRatioText(const ProjectorSpecSheet& sheet) {
  const double low = sheet.commercial_ratio_low;
  const double high = sheet.commercial_ratio_high;
  if (!sheet.relation_found || !(high > 0)) return "";
  const auto text = [](double ratio) {
    return FormatAdaptiveDecimals(number_style::kField, 0, false, ratio);
  };
  // A range needs two different positive ends. Equal ends, or a low end that isn't positive, leave
  // just the high one.
  return low > 0 && low != high ? text(low) + " - " + text(high) : text(high);
}

InfoSheetSection LensSection(const ProjectorSpecSheet& sheet, const InfoSheetRequest& request) {
  if (!sheet.lens_found) return {"LENS", {{"MODEL", ""}, {"REFERENCE", ""}}};
  InfoSheetSection section{"LENS",
                           {{"MODEL", FirstText(sheet.lens_label, sheet.lens_model_name)},
                            {"REFERENCE", sheet.lens_ref},
                            {"TYPE", sheet.lens_type_label},
                            {"F-VALUE", FormatValuePair({1}, sheet.MinFValue, sheet.MaxFValue)}}};
  // The loss cells go in before the throw ratio, which therefore stays the last cell of the
  // section with or without them.
  if (request.loss_shown) AddLossCells(sheet, request, section.cells);
  section.cells.push_back({"THROW RATIO", ThrowRatioText(sheet)});
  return section;
}

}  // namespace

InfoSheet FillInfoSheet(const InfoSheetRequest& request, const quern::ProjectorDatabase* catalogue) {
  InfoSheet info;
  // The sheet returned here keeps its default reason, "No model selected.", and has no sections.
  if (!catalogue || request.projector_id <= 0) return info;

  const ProjectorSpecSheet sheet =
      BuildProjectorSpecSheet(*catalogue, request.projector_id, request.lens_id, request.quad_pixel);
  if (!sheet.projector_found) {
    info.empty_reason = "Model " + std::to_string(request.projector_id) + " is not in this database.";
    return info;
  }
  info.title = Title(sheet);
  info.subtitle = Subtitle(sheet);

  const StackFrameSummary frame =
      SummarizeStackFrame(*catalogue, request.projector_id, 0, request.frame_reference);
  if (frame.has_frame) {
    const quern::AccessoryRow& accessory = *FindAccessory(*catalogue, frame.frame_accessory_id);
    info.frame_caption = "Frame";
    info.frame_name = FirstText(accessory.Ref, accessory.Label);
  } else if (request.frame_reference == kCustomFrameReference) {
    info.frame_caption = "Frame";
    info.frame_name = "Custom Frame";
  }

  info.sections = {ImagingSection(sheet), LuminositySection(sheet), PhysicalSection(sheet, frame),
                   LensSection(sheet, request)};
  return info;
}

}  // namespace halvo
