/*
 * Builds test cards from JSON settings and reports how they render: pixel hashes and probes, the
 * resolved parameters, colour samples or the bake size. All four public functions begin with
 * TestCardFromJson, which makes a new shader and applies the settings one by one, so no card is
 * shared between calls. Pictures in the settings are painted by DrawPicture and saved to scratch
 * files, and the card receives their paths. Problems such as unknown keys, unsupported modes or
 * failed renders are thrown as exceptions, never returned as JSON.
 */
#include "parity/pictures/card_operations.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <filesystem>
#include <stdexcept>

#include "drawing/image_bitmap.h"
#include "host/bitmap.h"
#include "parity/toolkit/bitmap_json.h"
#include "parity/toolkit/scratch_files.h"
#include "shader/test_pattern_parameters.h"
#include "shader/test_pattern_shader.h"

namespace halvo::parity {
namespace {

// Takes exactly three numbers. Their range is not checked, so values below 0 or above 1 pass
// through unchanged.
host::Value ColourFromJson(const json& value) {
  if (!value.is_array() || value.size() != 3) {
    throw std::runtime_error("[r, g, b] expected, got " + value.dump());
  }
  for (const json& component : value) {
    if (!component.is_number()) throw std::runtime_error("[r, g, b] expected, got " + value.dump());
  }
  return host::Vector(value[0].get<double>(), value[1].get<double>(), value[2].get<double>());
}

// As the type of the field that the parameter fills.
host::Value ValueFor(const CardParameter& parameter, const json& value) {
  // The cases follow the order of the alternatives in the parameter's field: integer, real, flag,
  // colour, and text for the rest. Reordering those alternatives means changing these numbers too.
  switch (parameter.field.index()) {
    case 0:
      return ToInteger(value);
    case 1:
      return value.get<double>();
    case 2:
      return value.get<bool>();
    case 3:
      return ColourFromJson(value);
    default:
      return value.get<std::string>();
  }
}

// Opaque in the middle, and gone before it reaches the edge.
std::uint8_t AlphaAt(int x, int y, int width, int height) {
  // Pixel centres are measured from the middle of the picture, so u and v stay between -0.5 and
  // 0.5 whatever its size.
  const double u = (x + 0.5) / width - 0.5;
  const double v = (y + 0.5) / height - 0.5;
  // Full up to a distance of 0.375 and zero from 0.5 on, with a straight fade between. At 0.45
  // this is (1 - 0.9) * 4 = 0.4, which is stored as 102.
  const double alpha = std::clamp((1 - 2 * std::sqrt(u * u + v * v)) * 4, 0.0, 1.0);
  return static_cast<std::uint8_t>(alpha * 255 + 0.5);
}

// A picture whose every pixel tells where it is.
std::string DrawPicture(const json& picture) {
  const std::int32_t width = Integer(picture, "w");
  const std::int32_t height = Integer(picture, "h");
  const bool with_alpha = picture.value("alpha", true);
  const auto bitmap = host::Bitmap::Create(width, height);
  if (!bitmap) throw std::runtime_error("no picture bitmap");
  if (with_alpha) bitmap->AddAlpha();
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      // Taking at least 2 for the size avoids a division by zero in a picture one pixel wide or
      // high. The 64-bit product can't overflow. In a width of 5, x = 2 gives 510 / 4 = 127.
      bitmap->SetPixel(x, y,
                       {static_cast<std::uint8_t>(std::int64_t{x} * 255 / (std::max(width, 2) - 1)),
                        static_cast<std::uint8_t>(std::int64_t{y} * 255 / (std::max(height, 2) - 1)),
                        static_cast<std::uint8_t>(37U * static_cast<unsigned>(x ^ y))});
      // Asks the bitmap and not the setting, so alpha is written only where the channel is really
      // there.
      if (bitmap->HasAlpha()) bitmap->SetAlpha(x, y, AlphaAt(x, y, width, height));
    }
  }
  const std::filesystem::path path = NewScratchFile("picture.png");
  if (!bitmap->Save(path, host::ImageFormat::kPng)) {
    throw std::runtime_error("picture not saved: " + path.string());
  }
  return path.string();
}

// Writes the members of one text or picture slot at fixed offsets from its first id. Members that
// are absent keep the card's defaults, and a slot that is not an object throws.
void ApplySlot(const std::string& kind, const json& slot, std::int32_t first, host::Container& card) {
  const bool is_picture = kind == "images";
  for (const auto& [member, value] : slot.get_ref<const json::object_t&>()) {
    if (member == "show") {
      card.Set(first + card_slot::kShow, value.get<bool>());
    } else if (member == "text" && !is_picture) {
      card.Set(first + card_slot::kContent, value.get<std::string>());
    } else if (member == "picture" && is_picture) {
      card.Set(first + card_slot::kContent, host::FileName{DrawPicture(value)});
    } else if (member == "x") {
      card.Set(first + card_slot::kX, value.get<double>());
    } else if (member == "y") {
      card.Set(first + card_slot::kY, value.get<double>());
    } else if (member == "size") {
      card.Set(first + card_slot::kSize, value.get<double>());
    } else if (member == "alpha") {
      card.Set(first + card_slot::kAlpha, value.get<double>());
    } else {
      throw std::runtime_error("unknown " + kind + " field " + member);
    }
  }
}

// Named parameters are tried first. What is left must be one of three list settings, or it throws,
// so a misspelt key can't pass unnoticed.
void ApplySetting(const std::string& key, const json& value, host::Container& card) {
  const auto parameters = CardParameters();
  const auto parameter = std::ranges::find(parameters, key, &CardParameter::name);
  if (parameter != parameters.end()) {
    card.Set(parameter->id, ValueFor(*parameter, value));
    return;
  }
  const bool is_circle = key == "circle";
  if (!is_circle && key != "custom_texts" && key != "images") {
    throw std::runtime_error("unknown card setting " + key);
  }
  // A card has three places of each kind. Further entries are ignored, and a shorter list leaves
  // the remaining places at their defaults.
  for (std::size_t i = 0; i < std::min<std::size_t>(value.size(), 3); ++i) {
    if (is_circle) {
      // The circle colours have consecutive ids, so entry i goes to the first id plus i.
      card.Set(kFirstCircleColour + static_cast<std::int32_t>(i), ColourFromJson(value.at(i)));
    } else {
      ApplySlot(key, value.at(i), CardSlot(key == "images" ? kFirstCardPicture : kFirstCardText, i), card);
    }
  }
}

// A shader of its own, with what the document says and its defaults for the rest. Pictures that the document
// describes are drawn into scratch files.
std::unique_ptr<host::Shader> TestCardFromJson(const json& settings) {
  auto card = host::NewShader(kTestPatternType);
  if (!card) throw std::runtime_error("no Test Pattern shader");
  // Null settings mean a card made of defaults only.
  if (settings.is_null()) return card;
  for (const auto& [key, value] : settings.get_ref<const json::object_t&>()) {
    ApplySetting(key, value, card->Data());
  }
  return card;
}

CardWindow WindowFromJson(const json& input) {
  // The key has to be checked first, because [] on a constant JSON object must not be used with a
  // missing key. Without a window the default one is returned, which Render treats as the whole
  // card.
  if (!input.is_object() || !input.contains("window")) return {};
  const json& window = input["window"];
  const auto edge = [&](std::size_t i) { return window.at(i).get<double>(); };
  return {edge(0), edge(1), edge(2), edge(3)};
}

PixelSize SizeFromJson(const json& input, const host::Shader& card) {
  const PixelSize asked{IntegerOr(input, "width", 0), IntegerOr(input, "height", 0)};
  // Both sides must be given to count. A width of 640 without a height is dropped, and the card's
  // own size is used for both sides.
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
    // Both options default to true, so a plain request passes here. Any other combination is
    // refused, not rendered differently.
    if (!encoded || !linear) {
      throw std::runtime_error("C4D bakes a render region from linear, sRGB-encoded only");
    }
    if (!RenderTestPattern(card, bitmap, window)) throw std::runtime_error("TestPatternBakeRegion failed");
  } else if (mode == "Preview") {
    if (window != CardWindow()) {
      throw std::runtime_error("C4D bakes its viewport texture over the whole card only");
    }
    // Leaves two combinations: both on or both off. That is why a single flag is enough for the
    // call below.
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

  // Only an explicit 3 leaves out the fourth channel; any other number counts as 4.
  const std::int32_t channels = IntegerOr(input, "channels", 4) == 3 ? 3 : 4;
  // The hash, the byte count and the probes all use this one buffer, so the hash depends on the
  // number of channels asked for.
  const std::vector<std::uint8_t> bytes = ImageOfBitmap(*bitmap, channels).pixels;
  json probes = json::array();
  for (const json& probe : input.value("probes", json::array())) {
    const auto x = ToInteger(probe.at(0));
    const auto y = ToInteger(probe.at(1));
    // Rows follow each other without gaps. At width 100 with 4 channels, x = 5 and y = 2 start at
    // (200 + 5) * 4 = 820. 64 bits hold the product for large pictures.
    const std::int64_t first = (std::int64_t{y} * size.width + x) * channels;
    // Checked before any iterator is formed, since moving one outside the vector is already
    // undefined.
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
    // Each point needs three numbers; at() throws when one is missing.
    points.push_back({point.at(0).get<double>(), point.at(1).get<double>(), point.at(2).get<double>()});
  }
  const auto colours = SampleTestPattern(*card, points, input.value("preview", false));
  if (!colours) throw std::runtime_error("no samples");
  return {{"rgb", *colours}};
}

json CardBakeSize(const json& input) {
  // Only the two display sizes are set, so everything else about this card is a default.
  const auto card = TestCardFromJson({{"disp_w", input.at("disp_w")}, {"disp_h", input.at("disp_h")}});
  const std::int32_t edge = Integer(input, "max_edge");
  // Accepts powers of two from 1 to 16384. Zero and negative edges are refused first, so the cast
  // to unsigned never sees them; 1000 fails the single bit test.
  if (edge < 1 || edge > 1 << 14 || !std::has_single_bit(static_cast<unsigned>(edge))) {
    throw std::runtime_error("C4D takes a power of two edge");
  }
  // For a power of two, the number of trailing zero bits is its exponent: 1024 gives 10 and 1
  // gives 0.
  const std::int32_t exponent = std::countr_zero(static_cast<unsigned>(edge));
  const auto size = TestPatternBakeSize(*card, exponent, Flag(input, "no_scale"));
  if (!size) throw std::runtime_error("GetGLImageSize failed");
  return {{"size", {size->width, size->height}}};
}

}  // namespace halvo::parity
