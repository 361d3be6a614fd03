/*
 * Turns a JSON object of settings into a Test Pattern shader. TestCardFromJson creates the shader,
 * then hands each member to ApplySetting, which writes into the shader's container. A name in the
 * parameter table is converted to that parameter's field type; circle colours, texts and images
 * are lists that go to numbered ids or slots instead. An image is first drawn to a scratch PNG,
 * whose path the container holds. Unknown names throw, so a misspelt setting cannot pass as a
 * default.
 */
#include "parity/pictures/card_settings.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <stdexcept>

#include "host/bitmap.h"
#include "parity/toolkit/scratch_files.h"
#include "shader/test_pattern_parameters.h"

namespace halvo::parity {
namespace {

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
  // The index is the position of the type in the field's variant, so reordering the variant
  // without these cases would convert values to the wrong type.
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
  // Measured from pixel centres, as a distance from the middle of the picture. Up to 0.375 the
  // formula gives (1 - 0.75) * 4 = 1 or more, so full opacity; from there it falls to 0 at 0.5,
  // and the clamp holds the corners at 0.
  const double u = (x + 0.5) / width - 0.5;
  const double v = (y + 0.5) / height - 0.5;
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
      // Red follows the column, green the row, and blue wraps modulo 256. At width 5 red runs 0,
      // 63, 127, 191, 255. The max keeps a picture one pixel wide or high from dividing by zero.
      bitmap->SetPixel(x, y,
                       {static_cast<std::uint8_t>(std::int64_t{x} * 255 / (std::max(width, 2) - 1)),
                        static_cast<std::uint8_t>(std::int64_t{y} * 255 / (std::max(height, 2) - 1)),
                        static_cast<std::uint8_t>(37U * static_cast<unsigned>(x ^ y))});
      if (bitmap->HasAlpha()) bitmap->SetAlpha(x, y, AlphaAt(x, y, width, height));
    }
  }
  const std::filesystem::path path = NewScratchFile("picture.png");
  if (!bitmap->Save(path, host::ImageFormat::kPng)) {
    throw std::runtime_error("picture not saved: " + path.string());
  }
  return path.string();
}

void ApplySlot(const std::string& kind, const json& slot, std::int32_t first, host::Container& card) {
  const bool is_picture = kind == "images";
  // A slot that is not an object throws here, null included; an empty object leaves the slot as it
  // was.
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
  // Entries past the third are ignored, a shorter list leaves the later slots untouched, and null
  // has size 0 and so sets nothing.
  for (std::size_t i = 0; i < std::min<std::size_t>(value.size(), 3); ++i) {
    if (is_circle) {
      card.Set(kFirstCircleColour + static_cast<std::int32_t>(i), ColourFromJson(value.at(i)));
    } else {
      ApplySlot(key, value.at(i), CardSlot(key == "images" ? kFirstCardPicture : kFirstCardText, i), card);
    }
  }
}

}  // namespace

std::unique_ptr<host::Shader> TestCardFromJson(const json& settings) {
  auto card = host::NewShader(kTestPatternType);
  if (!card) throw std::runtime_error("no Test Pattern shader");
  if (settings.is_null()) return card;
  for (const auto& [key, value] : settings.get_ref<const json::object_t&>()) {
    ApplySetting(key, value, card->Data());
  }
  return card;
}

}  // namespace halvo::parity
