#include "parity/projector/gadget_lots.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <stdexcept>

namespace halvo::parity {
namespace {

using nlohmann::json;

TEST(GadgetsLotL8, GraduatesShortScalesEvenlyAndLongOnesByDecades) {
  const json even = GadgetsLotL8("TrScaleGraduation", {{"lo", 1.2}, {"hi", 2.5}});
  EXPECT_EQ(even["labels"], json({"1.2", "1.4", "1.6", "1.8", "2.0", "2.2", "2.4", "2.5"}));
  EXPECT_DOUBLE_EQ(even["even_step"], 0.2);
  EXPECT_EQ(even["step_decimals"], 1);

  // An end that is no multiple of the step shows it.
  const json odd = GadgetsLotL8("TrScaleGraduation", {{"lo", 1.25}, {"hi", 2.5}});
  EXPECT_EQ(odd["labels"][0], "1.25");

  const json decades = GadgetsLotL8("TrScaleGraduation", {{"lo", 0.8}, {"hi", 12}});
  EXPECT_EQ(decades["even_step"], 0);
  EXPECT_THAT(decades["labels"],
              testing::IsSupersetOf({json("0.80"), json("1.0"), json("2.0"), json("10"), json("12")}));
}

TEST(GadgetsLotL8, AnswersTheOtherQuestionsOfTheScale) {
  struct Case {
    const char* operation;
    json input;
    json output;
  };
  const Case cases[] = {
      {"InfoSheetRatio",
       {{"matrix_h", 1920}, {"matrix_v", 1200}, {"ratio_h", 0}, {"ratio_v", 0}},
       {{"text", "16/10"}}},
      {"InfoSheetRatio",
       {{"matrix_h", 1920}, {"matrix_v", 1200}, {"ratio_h", 16}, {"ratio_v", 9}},
       {{"text", "16/9"}}},
      {"InfoSheetRatio",
       {{"matrix_h", 0}, {"matrix_v", 1200}, {"ratio_h", 0}, {"ratio_v", 0}},
       {{"text", ""}}},
      {"FormatThrowRatio", {{"style", "Compact"}, {"tr", 2.5}}, {{"text", "2.5"}}},
      {"FormatThrowRatio", {{"style", "Field"}, {"tr", 2.5}}, {{"text", "2.500"}}},
      {"FormatThrowRatio", {{"style", "Fixed"}, {"tr", 2.5}}, {{"text", "2.50"}}},
      {"FormatThrowRatio",
       {{"style", "Fixed"}, {"tr", 2.5}, {"decimals", 3}, {"trim", true}},
       {{"text", "2.5"}}},
      {"LogAxisTicks", {{"lo", 1}, {"hi", 5}}, {{"ticks", {1.0, 2.0, 3.0, 5.0}}}},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(GadgetsLotL8(c.operation, c.input), c.output) << c.operation << c.input;
  }
  EXPECT_FALSE(GadgetsLotL8("EvenAxisTicks", {{"lo", 1}, {"hi", 4}}).contains("decimals"));
  EXPECT_TRUE(GadgetsLotL8("EvenAxisTicks", {{"lo", 1}, {"hi", 3}}).contains("decimals"));
}

TEST(GadgetsLotL8, AGridAnswersForEverySpanAndRatio) {
  const json grid = GadgetsLotL8("Grid", {{"spans", {{1.2, 2.5}, {0.8, 12}}}, {"trs", {0.75}}});
  EXPECT_EQ(grid["graduation"][0], GadgetsLotL8("TrScaleGraduation", {{"lo", 1.2}, {"hi", 2.5}}));
  EXPECT_EQ(grid["log_ticks"].size(), 2u);
  EXPECT_EQ(grid["texts"][0]["compact"], "0.75");
  EXPECT_EQ(grid["texts"][0]["fixed"][3], json({"0.750", "0.75"}));
  EXPECT_THROW(GadgetsLotL8("Grid", {{"spans", {{1.2}}}, {"trs", json::array()}}), json::out_of_range);
}

TEST(GadgetsLotL13, FloorsWhatIsTyped) {
  const auto floor = [](const char* mode, double value) {
    return GadgetsLotL13("FloorCalcBlockInput", {{"mode", mode}, {"value", value}}).get<double>();
  };
  EXPECT_DOUBLE_EQ(floor("SW", 0), 0.0001);
  EXPECT_DOUBLE_EQ(floor("L", 0), 0.01);
  EXPECT_EQ(floor("Pixel", 0), 0.001);
  EXPECT_EQ(floor("Lux", 0), 0.1);
  EXPECT_EQ(floor("Lux", 500), 500);
  EXPECT_EQ(GadgetsLotL13("FloorThrowRatioInput", {{"tr", -1}}), 0.001);
  EXPECT_EQ(GadgetsLotL13("FloorThrowRatioInput", {{"tr", 1.5}}), 1.5);
}

TEST(GadgetsLotL13, ScalesTheImageToHonourARequest) {
  json request{{"mode", "Lux"}, {"sw_m", 2},    {"l_m", 3},         {"pixel_mm", 1},
               {"lux", 500},    {"sw_in_m", 8}, {"pixel_in_mm", 5}, {"lux_in", 2000}};
  EXPECT_EQ(GadgetsLotL13("HonourRequest", request), json({{"applies", true},
                                                           {"request_width_m", 1.0},
                                                           {"distance_m", 1.5},
                                                           {"pixel_mm", 0.5},
                                                           {"lux", 2000.0}}));
  request["mode"] = "L";
  EXPECT_EQ(GadgetsLotL13("HonourRequest", request)["applies"], false);
  EXPECT_EQ(GadgetsLotL13("HonourRequest", request)["request_width_m"], 2);

  request["mode"] = "SW";
  request["sw_in_m"] = std::numeric_limits<double>::quiet_NaN();
  EXPECT_EQ(GadgetsLotL13("HonourRequest", request), nullptr);
}

TEST(GadgetLots, RefuseWhatTheyDontKnow) {
  const auto error = [](const auto& call) -> std::string {
    try {
      call();
    } catch (const std::runtime_error& e) {
      return e.what();
    }
    return "";
  };
  EXPECT_EQ(error([] { GadgetsLotL8("grid", {}); }), "am_gadgets: no L8 function grid");
  EXPECT_EQ(error([] { GadgetsLotL12("Grid", {}, nullptr); }), "am_gadgets: no L12 function Grid");
  EXPECT_EQ(error([] { GadgetsLotL13("Grid", {}); }), "am_gadgets: no L13 function Grid");
  EXPECT_EQ(error([] {
              GadgetsLotL8("FormatThrowRatio", {{"style", "Gauge"}, {"tr", 1}});
            }),
            "am_gadgets has no TR style Gauge");
  EXPECT_EQ(error([] {
              GadgetsLotL13("FloorCalcBlockInput", {{"mode", "sw"}, {"value", 1}});
            }),
            "unknown mode: sw");
  EXPECT_THROW(GadgetsLotL12("InfoSheet", json::object(), nullptr), json::out_of_range);
  EXPECT_THROW(GadgetsLotL8("LogAxisTicks", {{"lo", "1"}, {"hi", 2}}), json::type_error);
}

}  // namespace
}  // namespace halvo::parity
