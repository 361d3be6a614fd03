/*
 * Follows the values of the configuration window from a projector's container into ConfigValues
 * and back. Reading fills gaps with start values and converts older or differently scaled entries;
 * writing touches only the fields that belong to the chosen type of projector. The eyes switch
 * groups of visibility keys within the same values, and comparing two sets of values gives the
 * list of pending edits.
 */
#include "windows/configuration/config_values.h"

#include <gmock/gmock.h>

#include "rules/projector/visibility_keys.h"
#include "windows/configuration/visibility_eyes.h"

namespace halvo {
namespace {

TEST(ConfigValuesTest, FieldsThatASceneNeverFilledHaveTheirStartValue) {
  host::Container projector;
  projector.Set(param::kSource, 1);
  // A zero means never filled where zero makes no sense, as for a width or a throw ratio, but a
  // shift of zero is kept. Shifts are stored in percent, so 50 reads as 0.5.
  projector.Set(param::kBodyWidth, 0.0);
  projector.Set(param::kThrowRatioMin, 0.0);
  projector.Set(param::kShiftUp, 0.0);
  projector.Set(param::kShiftDown, 50.0);
  // The older switch alone turns the frame on and also supplies the choice, 1.
  projector.Set(param::kCustomFrame, true);
  const ConfigValues values = ReadConfigValues(&projector);
  EXPECT_EQ(values.GetReal(config::kBodyWidth), 30);
  EXPECT_EQ(values.GetReal(config::kThrowRatioMin), 0.8);
  EXPECT_EQ(values.GetReal(config::kShiftUp), 0) << "no shift is a value";
  EXPECT_EQ(values.GetReal(config::kShiftDown), 0.5) << "percent";
  EXPECT_TRUE(values.GetBool(config::kFrameSwitch)) << "the older switch counts";
  EXPECT_EQ(values.GetInt(config::kFrame), 1);
}

TEST(ConfigValuesTest, WritingReplacesOnlyWhatTheTypeOfProjectorHas) {
  host::Container projector;
  projector.Set(param::kProjectorId, 5);
  projector.Set(param::kLensId, 9);
  projector.Set(param::kShowThrowScale, true);

  // With no container to read, these are the start values and hold no model, so writing them must
  // not wipe the ids set above.
  ConfigValues values = ReadConfigValues(nullptr);
  values.Set(config::kFrame, 1002);
  WriteConfigValues(values, projector);
  EXPECT_EQ(projector.GetInt(param::kProjectorId), 5) << "no model was chosen";
  EXPECT_EQ(projector.GetInt(param::kFrameChoice), 1002);
  EXPECT_FALSE(projector.Has(param::kBodyWidth));
  EXPECT_TRUE(projector.GetBool(param::kShowThrowScale));

  values.Set(config::kType, 1);
  values.Set(config::kFrameSwitch, true);
  WriteConfigValues(values, projector);
  // The switch of the custom type replaces the 1002 that was written for the catalogue type.
  EXPECT_EQ(projector.GetInt(param::kFrameChoice), 1);
  EXPECT_EQ(projector.GetReal(param::kLensL2), 10) << "also those that a straight lens hides";
  EXPECT_FALSE(projector.GetBool(param::kShowThrowScale, true)) << "of no use without a catalogue lens";
  EXPECT_EQ(projector.GetInt(param::kLensId), 9);

  projector.Set(param::kShowThrowScale, true);
  // The throw scale is turned off only on the change to custom. Writing therefore has to look at
  // the type that the projector had before, or this second call would undo the user's choice.
  WriteConfigValues(values, projector);
  EXPECT_TRUE(projector.GetBool(param::kShowThrowScale)) << "it was custom already";
}

TEST(ConfigValuesTest, HidingEverythingSurvivesTheNextLook) {
  host::Container projector;
  EXPECT_TRUE(AreAllShown(ReadConfigValues(&projector), KeysOfEye(param::kBodyGroup)))
      << "an old scene shows everything";
  ConfigValues values = ReadConfigValues(&projector);
  for (const bool custom : {false, true}) {
    const auto keys = KeysOfMasterEye(custom);
    // A toggle shows everything as long as one key is hidden. This first one makes sure that all
    // are shown, so that the next is certain to hide them.
    if (!AreAllShown(values, keys)) ToggleVisibility(values, keys);
    ToggleVisibility(values, keys);
  }
  WriteConfigValues(values, projector);
  const ConfigValues again = ReadConfigValues(&projector);
  // A missing key counts as shown, so hiding has to be stored as an explicit false; the fallback
  // of true reveals a key that was not written.
  for (const VisibilityKey& key : kVisibilityKeys) EXPECT_FALSE(again.GetBool(key.key, true)) << key.key;
}

TEST(ConfigValuesTest, AnEyeOfManyShowsAllBeforeItHidesAll) {
  const auto optics = KeysOfEye(param::kLensGroup);
  EXPECT_EQ(optics.size(), 16u);
  EXPECT_EQ(KeysOfMasterEye(true).size(), 27u);
  EXPECT_EQ(KeysOfMasterEye(false).size(), 4u);
  EXPECT_THAT(KeysOfEye(param::kSpecGroup), testing::ElementsAre(1023));

  ConfigValues values;
  // Only 1308 is hidden. That is enough for the group not to count as shown, so the first toggle
  // shows all and the second hides all.
  for (const int32_t key : optics) values.Set(key, key != 1308);
  EXPECT_FALSE(AreAllShown(values, optics));
  ToggleVisibility(values, optics);
  EXPECT_TRUE(AreAllShown(values, optics));
  ToggleVisibility(values, optics);
  for (const int32_t key : optics) EXPECT_FALSE(values.GetBool(key, true));
}

TEST(ConfigValuesTest, OnlyWhatIsShownCountsAsAnEdit) {
  ConfigValues before = ReadConfigValues(nullptr);
  before.Set(config::kType, 1);
  ConfigValues now = before;
  // None of these three is an edit: the difference is within rounding, the lens is straight and
  // has no use for L2, and the brand belongs to the catalogue type.
  now.Set(config::kBodyWidth, 30.0000001);
  now.Set(config::kLensL2, 12.0);
  now.Set(config::kBrand, 2);
  EXPECT_TRUE(ListPendingEdits(before, now).empty())
      << "rounding, a bent lens's length, the other type's field";
  now.Set(config::kBodyWidth, 35.0);
  now.Set(config::kFrameSwitch, true);
  now.Set(1301, false);
  std::string texts;
  for (const PendingEdit& edit : ListPendingEdits(before, now)) texts += edit.text;
  // The order is fixed by the list and not by the calls above: the eye comes first although it was
  // set last. A real shows its old and new value, a switch just its id.
  EXPECT_EQ(texts, " eye:1301 flt:1112[30.000000|35.000000] bool:1151");
}

}  // namespace
}  // namespace halvo
