/*
 * Reads and writes the JSON preset of a custom projector, and converts between the preset and the
 * fields that the parameters are filled from. Reading is strict: ReadPreset throws PresetRefused
 * at the first bad value, and ParseCustomProjectorPreset runs it through quern::ParsePreset to
 * report the outcome as a bool and a message. Building a preset from fields is lenient instead:
 * MakeCustomProjectorPreset swaps unusable values for usable ones. Shifts are halved on the way
 * into a preset and doubled on the way out, so the two conversions have to change together.
 */
#include "rules/model/custom_preset.h"

#include <algorithm>
#include <cmath>

#include "engine/lens/custom_shift.h"
#include "projectordatabase/models/preset_json.h"
#include "projectordatabase/models/procedural_preset.h"

namespace halvo {
namespace {

using nlohmann::json;
using quern::PresetMember;
using quern::PresetRefused;
using quern::PresetSection;

// The procedural format is tested first so that its users get a message that names the mix-up; the
// general test below would refuse it too, but with a less helpful text.
void CheckFormat(const json& document) {
  const json* format = PresetMember(document, "format");
  if (format && *format == quern::kProceduralPresetFormat) {
    throw PresetRefused{
        "this is a procedural 3D preset for the database (a body or a lens alone), not a custom projector "
        "preset"};
  }
  if (!format || *format != kCustomPresetFormat) {
    throw PresetRefused{"\"format\" must be \"" + std::string(kCustomPresetFormat) + "\""};
  }
}

// An absent section reads as one without members.
const json& Section(const json& document, const char* key) {
  // Static, because the function returns a reference that has to stay valid after the call. Other
  // results point into the document, which must therefore outlive them.
  static const json kEmpty = json::object();
  const json* section = PresetMember(document, key);
  if (!section) return kEmpty;
  if (!section->is_object()) throw PresetRefused{"\"" + std::string(key) + "\" must be an object"};
  return *section;
}

void ReadPixels(const json& matrix, const char* key, std::int32_t& pixels) {
  const json* value = PresetMember(matrix, key);
  if (!value) return;
  const std::string name = std::string("matrix.") + key;
  // The JSON library keeps 1920.0 as a floating-point number, so it is refused although its value
  // is whole.
  if (!value->is_number_integer()) throw PresetRefused{name + " must be a whole number of pixels"};
  // The upper limit is tested on the unsigned value because a number above the signed 64-bit range
  // would turn negative in the signed read below. Parsed numbers that aren't negative are stored
  // as unsigned, so this covers the large ones, and the signed test catches zero and negatives.
  // What passes fits 32 bits: 1000000 is accepted, 1000001 is not.
  const bool too_large = value->is_number_unsigned() && value->get<std::uint64_t>() > kMostPresetPixels;
  if (too_large || value->get<std::int64_t>() < 1) {
    throw PresetRefused{name + " must be between 1 and " + std::to_string(kMostPresetPixels)};
  }
  pixels = value->get<std::int32_t>();
}

// Without the member the default stays; 0 is accepted.
void ReadLumens(const json& document, double& lumens) {
  const json* value = PresetMember(document, "lumens");
  if (!value) return;
  if (!value->is_number() || value->get<double>() < 0)
    throw PresetRefused{"\"lumens\" must be a number >= 0"};
  lumens = value->get<double>();
}

void ReadShift(const PresetSection& shift, CustomProjectorPreset& preset) {
  shift.ReadNonNegative("up", preset.shift_up);
  shift.ReadNonNegative("down", preset.shift_down);
  shift.ReadNonNegative("left", preset.shift_left);
  shift.ReadNonNegative("right", preset.shift_right);
}

void ReadThrowRatio(const PresetSection& ratio, CustomProjectorPreset& preset) {
  ratio.ReadPositive("min", preset.throw_ratio_min);
  ratio.ReadPositive("max", preset.throw_ratio_max);
  // Tested after both reads, so a value left out counts with its default. A file that gives only a
  // max of 0.5 is refused, because min is still 0.8.
  if (preset.throw_ratio_min > preset.throw_ratio_max) {
    throw PresetRefused{"throwRatio.max must be >= throwRatio.min"};
  }
}

void ReadFrame(const PresetSection& frame, CustomProjectorPreset& preset) {
  // The mere presence of the section turns the frame on, unless "enabled" says otherwise. The
  // sizes are read in either case, so a disabled frame keeps them.
  preset.frame_enabled = true;
  if (const json* enabled = PresetMember(frame.object, "enabled")) {
    if (!enabled->is_boolean()) throw PresetRefused{"frame.enabled must be true or false"};
    preset.frame_enabled = enabled->get<bool>();
  }
  frame.ReadPositive("width", preset.frame.width);
  frame.ReadPositive("height", preset.frame.height);
  frame.ReadPositive("depth", preset.frame.depth);
  frame.ReadPositive("tubeDiameter", preset.frame.tube_diameter);
}

// Fills a fresh preset, so members absent from the text keep the defaults of
// CustomProjectorPreset, and a throw halfway leaves no caller's preset partly changed.
CustomProjectorPreset ReadPreset(std::string_view text) {
  const json document = quern::ParsePresetObject(text);
  CheckFormat(document);
  quern::CheckPresetFrame(document);

  CustomProjectorPreset preset;
  const json* name = PresetMember(document, "name");
  // A name that isn't a string is passed over, not refused.
  if (name && name->is_string()) preset.name = name->get<std::string>();

  // All sections are looked at before the first value, so that the message doesn't depend on the values.
  const json& frame = Section(document, "frame");
  const json& centre = Section(document, "opticalCentre");
  const json& body = Section(document, "body");
  const json& mount = Section(document, "lensMount");
  const json& lens = Section(document, "lens");
  const json& matrix = Section(document, "matrix");
  const json& shift = Section(document, "shift");
  const json& ratio = Section(document, "throwRatio");

  quern::ReadPresetBody({body, "body"}, preset);
  quern::ReadPresetLensMount({mount, "lensMount"}, preset);
  quern::ReadPresetLens({lens, "lens"}, preset);
  ReadPixels(matrix, "width", preset.matrix_width);
  ReadPixels(matrix, "height", preset.matrix_height);
  ReadLumens(document, preset.lumens);
  ReadShift({shift, "shift"}, preset);
  const PresetSection optical_centre{centre, "opticalCentre"};
  optical_centre.ReadFinite("x", preset.optical_centre_x);
  optical_centre.ReadFinite("y", preset.optical_centre_y);
  ReadThrowRatio({ratio, "throwRatio"}, preset);
  // Section returns an empty object for an absent frame, and ReadFrame would take that for a frame
  // that is on. Hence the separate test for presence.
  if (PresetMember(document, "frame")) ReadFrame({frame, "frame"}, preset);
  return preset;
}

// NaN fails the comparison and gets the fallback as well.
double PositiveOr(double value, double fallback) {
  return value > 0 ? value : fallback;
}

double FiniteOr0(double value) {
  return std::isfinite(value) ? value : 0;
}

}  // namespace

bool ParseCustomProjectorPreset(std::string_view text, CustomProjectorPreset& preset, std::string* error) {
  return quern::ParsePreset(ReadPreset, text, preset, error);
}

std::string WriteCustomProjectorPreset(const CustomProjectorPreset& p) {
  // The ordered type keeps the members in the order given here. The keys must match those that
  // ReadPreset looks up, since an absent key there silently means the default. The frame is
  // written even when it is off, and "enabled" then keeps it off on reading.
  const nlohmann::ordered_json document = {
      {"format", kCustomPresetFormat},
      {"version", 1},
      {"name", p.name},
      {"units", "m"},
      {"body", quern::PresetBodyJson(p)},
      {"lensMount", quern::PresetLensMountJson(p)},
      {"lens", quern::PresetLensJson(p)},
      {"opticalCentre", {{"x", p.optical_centre_x}, {"y", p.optical_centre_y}}},
      {"matrix", {{"width", p.matrix_width}, {"height", p.matrix_height}}},
      {"lumens", p.lumens},
      {"shift",
       {{"up", p.shift_up}, {"down", p.shift_down}, {"left", p.shift_left}, {"right", p.shift_right}}},
      {"throwRatio", {{"min", p.throw_ratio_min}, {"max", p.throw_ratio_max}}},
      {"frame",
       {{"enabled", p.frame_enabled},
        {"width", p.frame.width},
        {"height", p.frame.height},
        {"depth", p.frame.depth},
        {"tubeDiameter", p.frame.tube_diameter}}}};
  return document.dump(2);
}

CustomProjectorPreset MakeCustomProjectorPreset(const CustomProjectorFields& f, std::string_view name) {
  // The fields hold twice the travel of the image's centre, the preset holds the travel itself.
  const auto half_travel = [](double shift) { return PercentOrFraction(shift) * 0.5; };
  CustomProjectorPreset p;
  p.name = name;
  p.body.width = PositiveOr(f.body.width, p.body.width);
  p.body.height = PositiveOr(f.body.height, p.body.height);
  p.body.depth = PositiveOr(f.body.depth, p.body.depth);
  p.body.lens_offset_x = f.body.lens_offset_x;
  p.body.lens_offset_y = f.body.lens_offset_y;
  p.lens.type = lens_type::IsBent(f.lens.type) ? f.lens.type : lens_type::kStraight;
  p.lens.diameter = PositiveOr(f.lens.diameter, p.lens.diameter);
  // A missing lens length becomes 0 here, unlike the diameter, which falls back on the default of
  // the preset.
  p.lens.l1 = PositiveOr(f.lens.l1, 0);
  p.lens.l2 = PositiveOr(f.lens.l2, 0);
  p.lens.l3 = PositiveOr(f.lens.l3, 0);
  p.lens.rotation_deg = f.lens.rotation_deg;
  // The same range that ReadPixels accepts, so that the written counts can be read back.
  p.matrix_width = std::clamp(f.matrix_h, 1, kMostPresetPixels);
  p.matrix_height = std::clamp(f.matrix_v, 1, kMostPresetPixels);
  p.lumens = PositiveOr(f.lumens, 0);
  p.shift_up = half_travel(f.shift_up);
  p.shift_down = half_travel(f.shift_down);
  p.shift_left = half_travel(f.shift_left);
  p.shift_right = half_travel(f.shift_right);
  p.throw_ratio_min = PositiveOr(f.throw_ratio_min, p.throw_ratio_min);
  // Compared with the minimum already repaired above, so that max is never below min, which
  // ReadThrowRatio would refuse. A min of 2 with a max of 1.5 gives 2 for both.
  p.throw_ratio_max = f.throw_ratio_max > p.throw_ratio_min ? f.throw_ratio_max : p.throw_ratio_min;
  p.optical_centre_x = FiniteOr0(f.optical_centre_x);
  p.optical_centre_y = FiniteOr0(f.optical_centre_y);
  p.frame_enabled = f.frame_enabled;
  // The fallback follows the repaired body, so the body sizes have to be set before these lines.
  p.frame.width = PositiveOr(f.frame.width, kFrameRoom * p.body.width);
  p.frame.height = PositiveOr(f.frame.height, kFrameRoom * p.body.height);
  p.frame.depth = PositiveOr(f.frame.depth, kFrameRoom * p.body.depth);
  p.frame.tube_diameter = PositiveOr(f.frame.tube_diameter, p.frame.tube_diameter);
  return p;
}

CustomProjectorFields PresetToCustomFields(const CustomProjectorPreset& p) {
  CustomProjectorFields f;
  f.body = p.body;
  f.lens = p.lens;
  f.matrix_h = p.matrix_width;
  f.matrix_v = p.matrix_height;
  f.lumens = p.lumens;
  f.throw_ratio_min = p.throw_ratio_min;
  f.throw_ratio_max = p.throw_ratio_max;
  // Undoes the halving in MakeCustomProjectorPreset: a travel of 0.25 becomes a shift of 0.5.
  f.shift_up = 2 * p.shift_up;
  f.shift_down = 2 * p.shift_down;
  f.shift_left = 2 * p.shift_left;
  f.shift_right = 2 * p.shift_right;
  f.optical_centre_x = p.optical_centre_x;
  f.optical_centre_y = p.optical_centre_y;
  f.frame_enabled = p.frame_enabled;
  f.frame = p.frame;
  return f;
}

std::string SanitizeFileName(std::string_view name) {
  constexpr std::string_view kForbidden = "<>:\"/\\|?*";
  std::string result(name);
  // The cast matters where char is signed: bytes of non-ASCII UTF-8 characters would be negative,
  // count as control characters and be replaced.
  std::ranges::replace_if(
      result,
      [&](char c) { return static_cast<unsigned char>(c) < 0x20 || kForbidden.find(c) != kForbidden.npos; },
      '_');
  // If only dots and spaces are left, the search returns npos, and npos + 1 wraps to 0, which
  // erases the whole name. Otherwise the text now ends in another character, so the next line
  // finds where to stop: " a/b. " ends up as "a_b".
  result.erase(result.find_last_not_of(". ") + 1);
  result.erase(0, result.find_first_not_of(' '));
  return result;
}

}  // namespace halvo
