// The parameters in which a "Test Pattern" shader keeps its test card.
#pragma once

#include <span>
#include <string_view>
#include <variant>

#include "host/container.h"
#include "rules/test_card/test_pattern_settings.h"

namespace halvo {

constexpr std::int32_t kTestPatternType = 1069758;

// The three free texts and the three pictures have their parameters in groups of ten.
constexpr std::int32_t kFirstCardText = 1200;
constexpr std::int32_t kFirstCardPicture = 1250;
namespace card_slot {
constexpr std::int32_t kShow = 0;
constexpr std::int32_t kContent = 1;  // a text, or the file of a picture
constexpr std::int32_t kX = 2;
constexpr std::int32_t kY = 3;
constexpr std::int32_t kSize = 4;
constexpr std::int32_t kAlpha = 5;
}  // namespace card_slot
constexpr std::int32_t CardSlot(std::int32_t first, std::size_t slot) {
  return first + static_cast<std::int32_t>(10 * slot);
}

constexpr std::int32_t kFirstCircleColour = 1116;  // of three

// What a projector tells its card.
namespace card_param {
constexpr std::int32_t kBackground = 1012;
constexpr std::int32_t kName = 1073;
constexpr std::int32_t kNameX = 1074;
constexpr std::int32_t kNameY = 1075;
constexpr std::int32_t kNameHeight = 1188;
constexpr std::int32_t kTextScale = 1192;
constexpr std::int32_t kWidth = 1077;
constexpr std::int32_t kHeight = 1078;
constexpr std::int32_t kRatioWidth = 1085;
constexpr std::int32_t kRatioHeight = 1086;
constexpr std::int32_t kPixelScale = 1087;
constexpr std::int32_t kModel = 1181;
constexpr std::int32_t kLens = 1121;
constexpr std::int32_t kLensX = 1122;
constexpr std::int32_t kLensY = 1123;
constexpr std::int32_t kLensSize = 1140;
constexpr std::int32_t kLayout = 1190;         // which arrangement of the texts the card was made for
constexpr std::int32_t kOldNameHeight = 1130;  // of the first arrangement
}  // namespace card_param

// Everything else is one parameter for each field, which bears its name.
template <class Field>
using SettingsField = Field TestPatternSettings::*;
struct CardParameter {
  std::int32_t id;
  std::string_view name;
  std::variant<SettingsField<std::int32_t>, SettingsField<double>, SettingsField<bool>, SettingsField<Colour>,
               SettingsField<std::string>>
      field;
};
std::span<const CardParameter> CardParameters();

// Those of a new shader.
void WriteTestPatternDefaults(host::Container& shader);
const host::Container& TestPatternDefaults();
TestPatternSettings ReadTestPatternParameters(const host::Container& shader);

}  // namespace halvo
