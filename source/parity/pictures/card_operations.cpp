#include "parity/pictures/card_operations.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

#include "drawing/image_bitmap.h"
#include "parity/pictures/card_settings.h"
#include "parity/toolkit/bitmap_json.h"
#include "shader/test_pattern_parameters.h"
#include "shader/test_pattern_shader.h"

namespace halvo::parity {
namespace {

CardWindow WindowFromJson(const json& input) {
  if (!input.is_object() || !input.contains("window")) return {};
  const json& window = input["window"];
  const auto edge = [&](std::size_t i) { return window.at(i).get<double>(); };
  return {edge(0), edge(1), edge(2), edge(3)};
}

PixelSize SizeFromJson(const json& input, const host::Shader& card) {
  const PixelSize asked{IntegerOr(input, "width", 0), IntegerOr(input, "height", 0)};
  if (asked.width >= 1 && asked.height >= 1) return asked;
  const TestPatternSettings settings = ReadTestPatternParameters(card.Data());
  return {std::max(settings.disp_w, 1), std::max(settings.disp_h, 1)};
}

// The module has one encoding for each of the two ways in which it renders a card.
void Render(const json& input, host::Shader& card, host::Bitmap& bitmap) {
  const std::string mode = input.value("mode", "Render");
  const bool encoded = input.value("encoding", "LinearToSRGB") == "LinearToSRGB";
  const bool linear = input.value("linear", true);
  const CardWindow window = WindowFromJson(input);
  if (mode == "Render") {
    if (!encoded || !linear) {
      throw std::runtime_error("C4D bakes a render region from linear, sRGB-encoded only");
    }
    if (!RenderTestPattern(card, bitmap, window)) throw std::runtime_error("TestPatternBakeRegion failed");
  } else if (mode == "Preview") {
    if (window != CardWindow()) {
      throw std::runtime_error("C4D bakes its viewport texture over the whole card only");
    }
    if (linear != encoded) throw std::runtime_error("C4D ties the viewport encoding to the linear workflow");
    if (!RenderTestPatternPreview(card, bitmap, linear)) throw std::runtime_error("InitGLImage failed");
  } else {
    throw std::runtime_error("unknown mode " + mode);
  }
}

}  // namespace

json RenderTestCard(const json& input) {
  const auto card = TestCardFromJson(input.at("settings"));
  const PixelSize size = SizeFromJson(input, *card);
  const auto bitmap = host::Bitmap::Create(size.width, size.height);
  if (!bitmap) throw std::runtime_error("no bitmap");
  Render(input, *card, *bitmap);

  const std::int32_t channels = IntegerOr(input, "channels", 4) == 3 ? 3 : 4;
  const std::vector<std::uint8_t> bytes = ImageOfBitmap(*bitmap, channels).pixels;
  json probes = json::array();
  for (const json& probe : input.value("probes", json::array())) {
    const auto x = ToInteger(probe.at(0));
    const auto y = ToInteger(probe.at(1));
    const std::int64_t first = (std::int64_t{y} * size.width + x) * channels;
    if (first < 0 || first + channels > std::ssize(bytes)) throw std::out_of_range("vector");
    probes.push_back(std::vector<std::uint8_t>(bytes.begin() + first, bytes.begin() + first + channels));
  }
  return {{"fnv1a64", Fnv1a64Hex(bytes)}, {"bytes", bytes.size()}, {"probes", std::move(probes)}};
}

json CardParams(const json& input) {
  const auto card = TestCardFromJson(input.at("settings"));
  const auto params = RenderedTestPatternSettings(*card);
  if (!params) throw std::runtime_error("no parameters");
  return {{"width", params->width},
          {"height", params->height},
          {"line_width", params->line_width},
          {"grid_step", params->grid_step},
          {"circle_skip", params->circle_skip},
          {"arrow_height", params->arrow_height},
          {"arrow_border", params->arrow_border},
          {"shows", params->shows},
          {"colors", params->colors}};
}

json CardSamples(const json& input) {
  const auto card = TestCardFromJson(input.at("settings"));
  std::vector<CardPoint> points;
  for (const json& point : input.at("points")) {
    points.push_back({point.at(0).get<double>(), point.at(1).get<double>(), point.at(2).get<double>()});
  }
  const auto colours = SampleTestPattern(*card, points, input.value("preview", false));
  if (!colours) throw std::runtime_error("no samples");
  return {{"rgb", *colours}};
}

json CardBakeSize(const json& input) {
  const auto card = TestCardFromJson({{"disp_w", input.at("disp_w")}, {"disp_h", input.at("disp_h")}});
  const std::int32_t edge = Integer(input, "max_edge");
  if (edge < 1 || edge > 1 << 14 || !std::has_single_bit(static_cast<unsigned>(edge))) {
    throw std::runtime_error("C4D takes a power of two edge");
  }
  const std::int32_t exponent = std::countr_zero(static_cast<unsigned>(edge));
  const auto size = TestPatternBakeSize(*card, exponent, Flag(input, "no_scale"));
  if (!size) throw std::runtime_error("GetGLImageSize failed");
  return {{"size", {size->width, size->height}}};
}

}  // namespace halvo::parity
