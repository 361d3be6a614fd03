#include <gtest/gtest.h>

#include "headless/program.h"
#include "host/description.h"
#include "host/registration.h"
#include "parity/replay/lots.h"
#include "paths.h"
#include "small_objects/small_objects.h"

namespace halvo::parity {
namespace {

TEST(GateBox, IsReadFromARealBox) {
  json input = {{"throw_ratio", 0.25}, {"aspect", 0.5}, {"offset_h", 0.1}, {"offset_v", -0.2}};
  EXPECT_THROW(GeneratorLotL18("ProjectionGateBox", input), std::runtime_error) << "there are no boxes yet";

  host::SetDescriptionFolder(HALVO_SOURCE_DIR "/res/description");
  ASSERT_TRUE(RegisterOpenBox());
  const json metres = GeneratorLotL18("ProjectionGateBox", input);
  input["lamp_clearance"] = 5;
  const json centimetres = GeneratorLotL18("ProjectionGateBox", input);
  // Four times the clearance of 5 cm, since the beam is four times as wide as it is long.
  const std::pair<const char*, double> expected[] = {{"scale", 20}, {"width", 20},       {"height", 10},
                                                     {"depth", 5},  {"offset_right", 2}, {"offset_up", -4}};
  for (const auto& [key, value] : expected) {
    EXPECT_DOUBLE_EQ(centimetres[key], value) << key;
    EXPECT_DOUBLE_EQ(metres[key], value / 100) << key;
  }
  input["lamp_clearance"] = 5.1;
  EXPECT_THROW(GeneratorLotL18("ProjectionGateBox", input), std::runtime_error);
  host::ForgetRegistrations();
}

}  // namespace
}  // namespace halvo::parity
