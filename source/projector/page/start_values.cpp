/*
 * Fills the container of a new projector group by group: optics, stack, custom fields, display
 * switches and texts. The groups overwrite what is there, except for WriteMissing, which leaves
 * parameters alone that already exist. WriteTexts has to come last, because it reads the
 * parameters back and formats its texts from them.
 */
#include "projector/page/start_values.h"

#include "projector/state/gadget_data.h"
#include "projector/state/projector_update.h"
#include "rules/model/custom_parameters.h"
#include "rules/projector/stack_summary.h"
#include "rules/windows/spec_texts.h"

namespace halvo {
namespace {

void WriteOptics(host::Container& data) {
  data.Set(param::kSource, int32_t{1});
  data.Set(param::kProjectionBase, int32_t{1});
  data.Set(param::kOpticsMode, int32_t{2});
  // The lower end of the custom projector's range, so that the ratio lies within the fields that
  // WriteCustomProjector writes later.
  data.Set(param::kThrowRatio, CustomProjectorFields().throw_ratio_min);
  // Asked and present width start out equal. A first request for 500 is therefore no change, while
  // any clearly different width is.
  for (auto id : {param::kScreenWidth, param::kAskedWidth, param::kDistance}) data.Set(id, 500.0);
  for (auto id : {param::kPixelSize, param::kLux, param::kShiftH, param::kShiftV, param::kBanking}) {
    data.Set(id, 0.0);
  }
  data.Set(param::kBuiltLens, "0");
  data.Set(param::kLensLock, false);
  data.Set(param::kLockedLensOption, true);
  data.Set(param::kQuadPixelDrive, false);
  data.Set(param::kFreeFromTarget, false);
}

void WriteCustomProjector(host::Container& data) {
  for (auto id : {param::kLensOffsetX, param::kLensOffsetY, param::kLensRotation, param::kOpticalCentreX,
                  param::kOpticalCentreY}) {
    data.Set(id, 0.0);
  }
  data.Set(param::kLensType, lens_type::kStraight);
  // The preset is written through the rule layer, on top of the lens fields set just above, which
  // must therefore come first.
  ApplyRule(data, [](ProjectorParameters& p) { WriteCustomPresetParams(p, CustomProjectorFields(), true); });
}

// The counts of 2 and 1 are stored although stacking is off, so they are there as soon as it is
// switched on.
void WriteStack(host::Container& data) {
  data.Set(param::kStacking, false);
  data.Set(param::kStackUnits, int32_t{2});
  data.Set(param::kStackUnitsCross, int32_t{1});
  data.Set(param::kStackPitch, 0.0);
  data.Set(param::kStackGap, 0.0);
  data.Set(param::kShowStackUnits, true);
  data.Set(param::kFrameChoice, int32_t{0});
  data.Set(param::kCustomFrame, false);
  data.Set(param::kAccessoryChoice, int32_t{0});
}

void WriteDisplay(host::Container& data) {
  for (auto id : {param::kShowCones, param::kShowHandles, param::kShowCard, param::kShowCardButtons,
                  param::kShowThrowScale, param::kShowBankingRing, param::kSlideOn}) {
    data.Set(id, true);
  }
  data.Set(param::kShowScreen, false);
  data.Set(param::kDrawUnselected, false);
  data.Set(param::kColour, host::Vector(1));
  data.Set(param::kSlideFile, host::FileName());
  data.Set(param::kSlideIntensity, 1.0);
}

// Other parts may have decided on these before.
void WriteMissing(host::Container& data) {
  // Tests whether the parameter exists and not what it holds, so a switch that was deliberately
  // set to false stays false.
  const auto write = [&](param::Id id, host::Value value) {
    if (!data.Has(id)) data.Set(id, std::move(value));
  };
  write(param::kShowSpecification, true);
  for (auto id : {param::kShowLensL2, param::kShowLensL3, param::kShowLensRotation,
                  param::kShowOpticalCentreX, param::kShowOpticalCentreY}) {
    write(id, false);
  }
  write(param::kVisibilityMask, int32_t{7});
}

// The dashes are placeholders and go in first, since the formatted texts below may replace some of
// them. A new projector has no specification yet, hence the null pointer, and the summary gets an
// empty second argument for the same reason of having nothing resolved.
void WriteTexts(host::Container& data) {
  for (auto id :
       {param::kMatrixText, param::kLumensText, param::kThrowWindowText, param::kBuiltLensWindowText,
        param::kWidthText, param::kDistanceText, param::kPixelSizeText, param::kLuxText}) {
    data.Set(id, "-");
  }
  // Read only now, after the other groups, so that texts and info sheet describe the values that
  // were just written.
  const ProjectorParameters p = ReadParameters(data);
  for (const ParameterText& text : FormatSpecValues(p, nullptr)) data.Set(text.id, text.text);
  for (const ParameterText& text : FormatStackingSummary(p, {})) data.Set(text.id, text.text);
  data.Set(param::kInfoSheet, GadgetData(InfoSheetOf(p)));
}

}  // namespace

void WriteStartValues(host::Container& projector) {
  WriteOptics(projector);
  WriteStack(projector);
  WriteCustomProjector(projector);
  WriteDisplay(projector);
  WriteMissing(projector);
  WriteTexts(projector);
}

}  // namespace halvo
