/*
 * Replays the picture operations: gobo windows, beam fades, name bands, icons, casings and luma
 * shading. CalcParityLotL11 passes the operation's name and the table to RunOperation; an entry
 * reads its JSON input, calls the drawing or rules code and returns a JSON object. Bitmaps are
 * mostly reported through BitmapToParityJson and casings as hashes of their pixels, so results can
 * be compared without carrying the images. Several operations depend on the active document, which
 * is read at the time of the call.
 */
#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "drawing/handle_icons.h"
#include "drawing/image_bitmap.h"
#include "drawing/white_icon.h"
#include "host/application.h"
#include "host/location.h"
#include "parity/pictures/card_operations.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/bitmap_json.h"
#include "parity/toolkit/scratch_files.h"
#include "projector/view/viewport_bitmaps.h"
#include "rules/model/casing.h"
#include "rules/test_card/canvas_layout.h"
#include "rules/test_card/card_window.h"
#include "scene/luma_gradient.h"
#include "scene/materials/casing_material.h"
#include "scene/materials/module_materials.h"
#include "shader/database_texture_shader.h"
#include "shell/prefs_gradient.h"

namespace halvo::parity {
namespace {

json RatioText(const json& input) {
  const auto [ratio_width, ratio_height, card_width, card_height] =
      InOrder(Integer, input, "ratio_w", "ratio_h", "disp_w", "disp_h");
  return {{"value", CardRatioText(ratio_width, ratio_height, card_width, card_height)}};
}

json ModelBehind(const json& input) {
  const auto [name, model] = InOrder(Text, input, "name", "model");
  return {{"value", TextUnlessContained(name, model)}};
}

json WindowOfGobo(const json& input) {
  const double aspect = Number(input, "aspect");
  const json& gobo = input.at("gobo");
  const CardWindow window = GoboCardWindow(
      {.side = Number(gobo, "side"), .u0 = Number(gobo, "u0"), .v0 = Number(gobo, "v0")}, aspect);
  return {{"window", {window.u_min, window.v_min, window.u_max, window.v_max}}};
}

json BakeSizeOfGobo(const json& input) {
  const double side = Number(input, "side");
  const std::int32_t card_width = Integer(input, "card_w");
  return {{"value", GoboEdge(card_width, Flag(input, "for_render"), side)}};
}

// The knots of a case in the form in which the preferences store them.
host::Container KnotsFromJson(const json& input) {
  // Explicit knots win over lens_alpha, bias and end, which are then not read at all. A null input
  // also works here, since contains is asked after is_object.
  json knots;
  if (input.is_object() && input.contains("knots")) {
    knots = input["knots"];
  } else {
    // Read first: GCC 12 destroys too much when an exception interrupts a list in a conditional expression.
    const double lens_alpha = input.value("lens_alpha", 0.27), bias = input.value("bias", 0.2476);
    const double end = input.value("end", 0.66);
    knots = {{0.0, lens_alpha, bias, 3}, {end, 0.0, 0.5, 3}};
  }
  constexpr std::int32_t kCount = 1099;
  host::Container stored;
  // Knots follow the count without gaps, four ids to a knot. The two default knots fill 1100 to
  // 1107, and 1099 holds 2.0. The count is stored as a double, like the knot values.
  std::int32_t id = kCount + 1;
  for (const json& knot : knots) {
    // A knot with fewer than four numbers throws; further numbers are ignored.
    for (std::size_t i = 0; i < 4; ++i) stored.Set(id++, knot.at(i).get<double>());
  }
  stored.Set(kCount, static_cast<double>(knots.size()));
  return stored;
}

// Returns one value for each position, in the order given, taken from the x component of the
// sampled colour. A gradient that cannot be built throws, but a sampler that cannot be prepared
// gives 0 at each position.
json SampleFade(const json& input, const std::vector<double>& positions) {
  const auto gradient = GradientFromPrefKnots(KnotsFromJson(input));
  if (!gradient) throw std::runtime_error("the gradient could not be sampled");
  const auto sampler = host::GradientSampler::Prepare(*gradient, host::ActiveDocument());
  json values = json::array();
  for (const double position : positions) {
    values.push_back(sampler ? std::clamp(sampler->Sample(position).x, 0.0, 1.0) : 0.0);
  }
  return values;
}

json FadeOfPreferences(const json& input) {
  const std::int32_t count = IntegerOr(input, "count", 256);
  constexpr std::int32_t kMost = 1 << 20;
  // Must come before the vector: a negative count would turn into a huge unsigned size. Zero is
  // allowed and asks for an empty ramp.
  if (count < 0 || count > kMost) throw std::length_error("count out of range");
  std::vector<double> rows(count);
  if (!SampleGradient(host::ActiveDocument(), rows)) {
    throw std::runtime_error("the preference ramp could not be sampled");
  }
  return {{"rows", rows}};
}

json FadeRamp(const json& input) {
  const host::Document none;
  const host::Document* document = host::ActiveDocument();
  // BeamFadeRamp needs a document by reference, so an empty one steps in when none is active.
  const json ramp =
      BitmapToParityJson(BeamFadeRamp(document ? *document : none, Number(input, "intensity")).get());
  if (ramp.is_null()) throw std::runtime_error("no fade ramp");
  // The alpha entry falls back to 255, fully opaque, when the bitmap's JSON has none.
  return {{"fnv1a64", ramp["rgba"]}, {"alpha_row0", ramp.value("alpha_row0", 255)}, {"bitmap", ramp}};
}

json ScreenTile(const json&) {
  const json tile = BitmapToParityJson(ScreenFillTile().get());
  if (tile.is_null()) throw std::runtime_error("no screen tile");
  return {{"fnv1a64", tile["rgba"]}, {"bitmap", tile}};
}

json BandOfName(const json& input) {
  const auto [width, height] = InOrder(Integer, input, "width", "height");
  const std::string name = Text(input, "name");
  const NameBand band = MakeNameBand(name, width, height, Integer(input, "pad"));
  // A band without a texture is a valid answer, told by nulls instead of an exception.
  if (!band.texture) return {{"fnv1a64", nullptr}, {"texture", nullptr}};
  json texture = BitmapToParityJson(band.texture.get());
  // Hashes the width by height corner on its own, since the texture may be larger than the band.
  // The top-level hash is taken from this part, so padding outside it does not affect the
  // comparison; u and v tell how far the band reaches.
  texture["band"] = BitmapToParityJson(band.texture.get(), {0, 0, width, height});
  texture["u"] = band.u;
  texture["v"] = band.v;
  return {{"fnv1a64", texture["band"]["rgb"]}, {"texture", texture}};
}

json ManagerIcon(const json& input) {
  const std::int32_t which = Integer(input, "which");
  // Numbers outside 0 to 2 never reach ProjectorUiIcon; MakeWhiteIcon then gets a null picture and
  // decides the result.
  const auto picture = which >= 0 && which <= 2 ? ProjectorUiIcon(which) : nullptr;
  return {{"bitmap", BitmapToParityJson(MakeWhiteIcon(picture.get(), Integer(input, "size")).get())}};
}

// Fills a bare container with the parameters that PaintCasingOf reads, so no shader has to exist.
// The three body sizes and the lens diameter are required, while the lens offsets default to 0. An
// empty image is reported as ok = false.
json PaintedCasing(const json& input) {
  host::Container shader;
  shader.Set(db_texture_param::kBodyWidth, Number(input, "width"));
  shader.Set(db_texture_param::kBodyHeight, Number(input, "height"));
  shader.Set(db_texture_param::kBodyDepth, Number(input, "depth"));
  shader.Set(db_texture_param::kLensX, input.value("offset_x", 0.0));
  shader.Set(db_texture_param::kLensY, input.value("offset_y", 0.0));
  shader.Set(db_texture_param::kLensDiameter, Number(input, "lens_diameter"));
  shader.Set(db_texture_param::kUnbranded, input.value("unbranded", false));
  const PixelImage image = PaintCasingOf(shader);
  return {{"ok", !image.pixels.empty()},
          {"width", image.width},
          {"height", image.height},
          {"rgb", Fnv1a64Hex(image.pixels)}};
}

// Saves the casing and reads it back, so the answer describes what is on disk. It carries two
// hashes because the same pixels can be encoded to different PNG bytes: rgb covers the decoded
// pixels, file the bytes themselves.
json SavedCasing(const json& input) {
  const CasingPresetCm casing{.width = input.value("body_w", 80.0),
                              .height = input.value("body_h", 40.0),
                              .depth = input.value("body_d", 110.0),
                              .lens_offset_x = input.value("lens_x", 0.0),
                              .lens_offset_y = input.value("lens_y", 0.0),
                              .diameter = input.value("lens_diam", 10.0)};
  const std::filesystem::path path = NewScratchFile("casing.png");
  // A failed save is a result that a case can expect; a saved file that does not load is an error
  // and throws.
  if (!MakeCasingTextureBitmap(path, casing, LensPlacementCm(casing))) return {{"ok", false}};
  const auto bitmap = host::Bitmap::Load(path);
  const auto file = host::ReadFile(path);
  if (!bitmap || !file) throw std::runtime_error("the saved casing does not load");
  return {{"ok", true},
          {"width", bitmap->Width()},
          {"height", bitmap->Height()},
          {"rgb", Fnv1a64Hex(ImageOfBitmap(*bitmap, 3).pixels)},
          {"file_bytes", file->size()},
          {"file", Fnv1a64Hex(*file)}};
}

json LumaShadePixel(const json& input) {
  // A copy that ShadeLumaPixel works on in place. Without a ramp the call is skipped, so the input
  // colour comes back with changed = false.
  auto pixel = input.at("rgb").get<std::array<float, 3>>();
  std::vector<LumaFragment> fragments;
  for (const json& fragment : input.at("fragments")) {
    fragments.push_back({fragment.at(0).get<double>(), fragment.at(1).get<float>()});
  }
  const LumaShading shading{.show_unlit = Flag(input, "show_unlit"),
                            .linear = Flag(input, "linear"),
                            .minimum_lux = Number(input, "range_min"),
                            .lux_span = Number(input, "span"),
                            .opacity = input.at("opacity").get<float>()};
  const auto ramp = SampleLumaGradient(DefaultLumaGradient(), host::ActiveDocument());
  const bool changed = ramp && ShadeLumaPixel(pixel, fragments, *ramp, shading);
  return {{"changed", changed}, {"rgb", pixel}};
}

// Listed in the table all the same, so that a case with this name fails with the reason and not as
// an unknown function.
json NoBandText(const json&) {
  throw std::runtime_error("not replayable: C4D keeps the band's pixels, not the text it shows");
}
json NoCasingPixels(const json&) {
  throw std::runtime_error(
      "not replayable: C4D draws its casing at 2048 px, RGB, top row first (see CasingShader)");
}

// BeamFadeRamp and BeamFadeRampImage share one function, as do IcNameBand and NameBandImage; a
// change to either function shows under both names.
constexpr Operation kOperations[] = {
    {"RenderTestCard", RenderTestCard},
    {"CardParams", CardParams},
    {"CardSamples", CardSamples},
    {"CardBakeSize", CardBakeSize},
    {"CardRatioText", RatioText},
    {"CardModelBehind", ModelBehind},
    {"GoboCardWindow", WindowOfGobo},
    {"GoboBakeSize", BakeSizeOfGobo},
    {"BeamFadeAlpha",
     [](const json& input) -> json {
       // One position in gives one value out, so element 0 exists.
       return {{"value", SampleFade(input, {Number(input, "s")})[0]}};
     }},
    {"BeamFadeGradient",
     [](const json& input) -> json {
       return {{"values", SampleFade(input, input.at("t").get<std::vector<double>>())}};
     }},
    {"BeamFadePrefRows", FadeOfPreferences},
    {"BeamFadeRamp", FadeRamp},
    {"BeamFadeRampImage", FadeRamp},
    {"ScreenFillTile", ScreenTile},
    {"IcSolidTile",
     [](const json&) -> json {
       return {{"bitmap", BitmapToParityJson(ButtonTile().get())}};
     }},
    {"IcNameBand", BandOfName},
    {"NameBandImage", BandOfName},
    {"WhiteIcon", ManagerIcon},
    {"CasingShader", PaintedCasing},
    {"CasingSave", SavedCasing},
    {"LumaShadePixel", LumaShadePixel},
    {"NameBandText", NoBandText},
    {"ProceduralCasingTexturePixels", NoCasingPixels},
};

}  // namespace

json CalcParityLotL11(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown L11 function ");
}

}  // namespace halvo::parity
