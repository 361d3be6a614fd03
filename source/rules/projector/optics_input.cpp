/*
 * Translates a projector's parameters and sources into what the optics engine takes: a state that
 * says what the machine and its lenses can do, and a request that says which image is wanted. Both
 * are built anew at each call and nothing is kept between calls. The state, the check for a
 * missing record and the light loss all take the record through FoundSpec, so they agree on when
 * it applies. The remaining functions pass the same parameters on to the engine for lens windows,
 * stack layout and image circle.
 */
#include "rules/projector/optics_input.h"

#include <algorithm>

#include "engine/lens/optics_edits.h"
#include "text/numbers.h"

namespace halvo {

const ProjectorSpec* FoundSpec(const ProjectorParameters& p, const ProjectorSpec* spec) {
  return !IsCustom(p) && spec && spec->projector_found ? spec : nullptr;
}

bool LacksRecord(const ProjectorParameters& p, const ProjectorSources& sources) {
  return !IsCustom(p) && !FoundSpec(p, sources.spec) && !sources.solve_without_record;
}

LensThrowList NodeLensRelations(const quern::ProjectorDatabase* catalogue, quern::RowId projector) {
  // Without a catalogue or a chosen projector there is nothing to look up, and the list is empty.
  if (!catalogue || projector < 1) return {};
  return RelationsOfProjector(*catalogue, projector);
}

std::int32_t BuiltLensId(std::string_view built_lens) {
  // An absent parameter leaves the text empty and so gives -1, which stays distinct from a count
  // of 0.
  return built_lens.empty() ? -1 : quern::TakeInteger(built_lens).value_or(0);
}

OpticsState BuildOpticsState(const ProjectorParameters& p, const ProjectorSources& sources,
                             double lumens_factor) {
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  OpticsState state;
  // Without a record the typed matrix is used even for a catalogue model, unlike PictureMatrixOf,
  // which then takes 1920 x 1080.
  state.matrix_h = spec ? spec->matrix_h : p.matrix_h;
  state.matrix_v = spec ? spec->matrix_v : p.matrix_v;
  state.lumens = (spec ? spec->lumens : p.lumens) * lumens_factor;
  state.custom_minimum = p.throw_ratio_min;
  state.custom_maximum = p.throw_ratio_max;
  // This follows the source alone. A catalogue model without its record is in database mode too,
  // but database_ready is not set for it below.
  state.database_mode = !IsCustom(p);
  if (state.database_mode) state.relations = sources.relations;
  state.projector_id = p.projector_id;
  state.node_lens_id = p.lens_id;
  state.lens_locked = p.lens_lock;
  state.use_formula_range = p.locked_lens_option;
  state.apply_light_loss = sources.apply_light_loss;
  state.follow_window = sources.follow_window;
  state.keep_lens = sources.keep_lens;
  if (spec) {
    state.database_ready = true;
    state.spec_lens_id = spec->lens_id;
    state.pixel_factor = OpticsPixelFactor(true, spec->has_quad_pixel_drive, p.quad_pixel_drive);
  }
  return state;
}

OpticsRequest BuildOpticsRequest(const ProjectorParameters& p, bool hold) {
  OpticsRequest request;
  request.mode = EngineMode(p.optics_mode);
  request.hold = hold;
  request.width = p.screen_width;
  // The raw parameter is compared here: an absent mode (0) is solved as width mode as well, but
  // remembers no width.
  request.remembered_width = p.optics_mode == 1 ? p.asked_width : 0;
  request.distance = p.distance;
  request.pixel_target = p.pixel_size;
  request.illuminance_target = p.lux;
  request.ratio = p.throw_ratio;
  request.measured_distance = p.free_from_target ? 0 : p.measured_distance;
  request.lens_mounted = BuiltLensId(p.built_lens);
  return request;
}

OpticsRequest RequestStoredImage(const ProjectorParameters& p) {
  OpticsRequest request = BuildOpticsRequest(p, true);
  // Width mode makes the stored screen width the thing asked for, whatever mode the user is in.
  // The remembered width and measured distance are cleared because either could bring in a
  // different image.
  request.mode = kWidthMode;
  request.remembered_width = 0;
  request.measured_distance = 0;
  return request;
}

std::vector<LensThrowWindow> NodeLensThrowWindows(const ProjectorParameters& p,
                                                  const LensThrowList& relations, std::int32_t matrix_h,
                                                  std::int32_t matrix_v, double width) {
  if (p.projector_id < 1) return {};
  // The windows are collected in metres, so 250 cm goes in as 2.5. ResolveOpticsRange below passes
  // centimetres instead.
  return CollectLensThrowWindows(relations, p.projector_id, EngineMode(p.optics_mode), matrix_h, matrix_v,
                                 width / 100, p.distance / 100);
}

ThrowRatioRange ResolveOpticsRange(const ProjectorParameters& p, const ProjectorSources& sources,
                                   double width) {
  return ResolveThrowWindow(BuildOpticsState(p, sources), EngineMode(p.optics_mode), width, p.distance);
}

double LightLossOf(const ProjectorParameters& p, const ProjectorSources& sources) {
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  if (!spec || !sources.apply_light_loss) return 0;
  return LensLightLossPercent(spec->loss_w, spec->loss_t, spec->tr_min, spec->tr_max, p.throw_ratio).percent;
}

StackLayout StackLayoutOf(const ProjectorParameters& p, const ProjectorSpec* spec) {
  // The record goes in unfiltered here; custom_projector tells the engine which kind of projector
  // it has.
  return ResolveStackLayout({.custom_projector = IsCustom(p),
                             .stacking = p.stacking,
                             .units = p.stack_units,
                             .units_cross = p.stack_units_cross,
                             .typed_pitch = p.stack_pitch,
                             .extra_gap = p.stack_gap,
                             .frame_choice = FrameChoiceOf(p),
                             .custom_frame_width = p.frame_width,
                             .custom_frame_height = p.frame_height,
                             .custom_body_width = p.body_width,
                             .custom_body_height = p.body_height},
                            spec);
}

CustomShiftTravel CustomShiftTravelRaw(const ProjectorParameters& p) {
  return MakeCustomShiftTravel(p.matrix_h, p.matrix_v, p.shift_up, p.shift_down, p.shift_left, p.shift_right);
}

ImageCircle ImageCircleOfNode(const ProjectorParameters& p, const ProjectorSpec* spec) {
  // A custom projector has no record, so its circle comes from its matrix and four shift limits.
  return IsCustom(p) ? CustomShiftImageCircle(CustomShiftTravelRaw(p)) : ImageCircleOfSpec(spec);
}

}  // namespace halvo
