// What the lots say when they can't answer.
#include <gmock/gmock.h>

#include "parity/lot_test.h"
#include "parity/replay/lots.h"

namespace halvo::parity {
namespace {

struct Refusal {
  std::string lot;
  std::string operation;
  std::string input;
  std::string text;
};

void PrintTo(const Refusal& refusal, std::ostream* out) {
  *out << refusal.lot << ' ' << refusal.operation << ' ' << refusal.input;
}

class RefusalTest : public LotTest, public testing::WithParamInterface<Refusal> {};

TEST_P(RefusalTest, SaysWhy) {
  const Refusal& refusal = GetParam();
  const CalcParityLot lot = FindLot(refusal.lot);
  ASSERT_TRUE(lot);
  try {
    const json output = lot(refusal.operation, json::parse(refusal.input));
    FAIL() << output;
  } catch (const std::exception& error) {
    EXPECT_THAT(error.what(), testing::HasSubstr(refusal.text));
  }
}

INSTANTIATE_TEST_SUITE_P(
    UnknownOperation, RefusalTest,
    testing::Values(
        Refusal{"adapter", "EvaluateLensFormula", "{}", "unknown function: EvaluateLensFormula"},
        Refusal{"L1", "X", "{}", "unknown function: X"},
        Refusal{"L2", "RecalculateOptic", "{}", "unknown or Blender-only function: RecalculateOptic"},
        Refusal{"L3", "X", "{}", "unknown or Blender-only function: X"},
        Refusal{"L4", "X", "{}", "unknown function: X"},
        Refusal{"L5", "holdShiftNearest", "{}", "unknown or Blender-only function: holdShiftNearest"},
        Refusal{"L6", "X", "{}", "unknown or Blender-only function: X"},
        Refusal{"L7", "X", "{}", "unknown L7 function: X"}, Refusal{"L8", "X", "{}", "unknown L8 function X"},
        Refusal{"L10", "X", "{}", "no L10 function X"}, Refusal{"L11", "X", "{}", "unknown L11 function X"},
        Refusal{"L13", "X", "{}", "generator: no L13 function X"},
        Refusal{"L14", "X", "{}", "generator: no L14 function X"},
        Refusal{"L15", "X", "{}", "generator: no L15 function X"},
        Refusal{"L12", "X", R"({"database": {}})", "unknown or Blender-only function: X"},
        Refusal{"L16", "X", R"({"table": []})", "manager: no L16 function X"},
        Refusal{"L17", "X", "{}", "generator: no L17 function X"},
        Refusal{"L18", "X", "{}", "unknown function: X"}));

INSTANTIATE_TEST_SUITE_P(
    FirstOfSeveralMissingKeys, RefusalTest,
    testing::Values(
        Refusal{"adapter", "SignedAngle", "{}", "key 'a' not found"},
        Refusal{"L1", "EvaluateLensFormula", R"({"formula": ""})", "key 'sw_m' not found"},
        Refusal{"L1", "ChooseLensForThrowRatio", R"({"sorted_windows": []})", "key 'tr' not found"},
        Refusal{"L1", "ResolveThrowRatioRange", "{}", "key 'windows' not found"},
        Refusal{"L2", "ProjectorPixelScale", R"({"from_database": true})",
                "key 'quad_pixel_enabled' not found"},
        Refusal{"L2", "LensMoveForDistance", "{}", "key 'lens_pos' not found"},
        Refusal{"L2", "ScreenWidthForLux", R"({"aspect_vh": 0.5625, "lumens": 1})",
                "key 'want_lux' not found"},
        Refusal{"L3", "AimBodyRotation", "{}", "key 'beam_world' not found"},
        Refusal{"L3", "BankAngleFromFrame", R"({"actual": {}})", "key 'right' not found"},
        Refusal{"L3", "HoldAxisOnBuildChange", "{}", "key 'target_world' not found"},
        Refusal{"L4", "CameraCullWindow", "{}", "key 'sensor_mm' not found"},
        Refusal{"L4", "ImagePoint", "{}", "key 'apex' not found"},
        Refusal{"L4", "LensChangeFrames", R"({"throw_ratio": 1, "aspect": 1, "screen_width": 1})",
                "key 'tr_min' not found"},
        Refusal{"L5", "HoldCustomShiftInZone", "{}", "key 'h' not found"},
        Refusal{"L5", "ClampStoredShift", R"({"frame": {}})", "key 'h' not found"},
        Refusal{"L5", "RigHoldsThePicture", R"({"frame_at_min_gap": {}})", "key 'screen_width' not found"},
        Refusal{"L7", "WatchLensForClashingAccessories", R"({"steps": [{}]})",
                "key 'projector_ref' not found"},
        Refusal{"L8", "EvenAxisTicks", "{}", "key 'lo' not found"},
        Refusal{"L8", "LensWindowMidTr", "{}", "key 'tr_min' not found"},
        Refusal{"L8", "LumaRange", "{}", "key 'peak_lux' not found"},
        Refusal{"L8", "RenameWithAutoName", R"({"fresh": {}})", "key 'current' not found"},
        Refusal{"L8", "UniqueGroupName", "{}", "key 'taken' not found"},
        Refusal{"L10", "SpecValue", R"({"value": 1})", "key 'missing' not found"},
        Refusal{"L11", "GoboCardWindow", "{}", "key 'aspect' not found"},
        Refusal{"L13", "HonourRequest", R"({"mode": "SW"})", "key 'sw_m' not found"},
        Refusal{"L13", "PixelSizeAfterQuadPixelToggle", "{}", "key 'mode' not found"},
        Refusal{"L13", "ScreenDistance", R"({"floor_m": 0.00001})", "key 'measured_m' not found"},
        Refusal{"L14", "GaugeTrChangeApplies", R"({"mode": "SW"})", "key 'current_tr' not found"},
        Refusal{"L14", "GaugeLensPick", R"({"window": {}})", "key 'current_tr' not found"},
        Refusal{"L14", "BuildTrScale", R"({"windows": [], "active_lens_id": 1})", "key 'tr' not found"},
        Refusal{"L15", "ImageAspect", "{}", "key 'h' not found"},
        Refusal{"L16", "MoveGroup", R"({"table": []})", "key 'name' not found"},
        Refusal{"L17", "MachineCount", R"({"frame": {}})", "key 'enabled' not found"},
        Refusal{"L17", "RigLoad", R"({"n": 1})", "key 'unit_weight' not found"},
        Refusal{"L18", "BuildKeyChanged", "{}", "key 'before' not found"},
        Refusal{"L18", "OccluderShadowsBeam", "{}", "key 'of_emitter' not found"}));

INSTANTIATE_TEST_SUITE_P(
    BadInput, RefusalTest,
    testing::Values(
        Refusal{"adapter", "ToQuernPoint", R"({"c4d": [1, 2]})", "[x, y, z] expected, got [1,2]"},
        Refusal{"L1", "EvaluateLensThrowWindow", R"({"relation": {}, "mode": "sw", "sw_m": 1, "l_m": 1,
                                                     "matrix_h": 1, "matrix_v": 1})",
                "unknown mode: sw"},
        Refusal{"L2", "ScreenWidthForLux", R"({"aspect_vh": 0.3333, "lumens": 1})",
                "aspect not representable on a 1920 matrix"},
        Refusal{"L2", "ResolveOpticsRange",
                R"({"context": {"relations": null, "id_projector": 1, "db_mode": true, "has_db_data": false,
                                "pixel_scale": 2}})",
                "C4D doubles the pixels of a loaded database record only"},
        Refusal{"L4", "UnionAreaOfConvexPolygons", R"({"polys": [[[1]]]})", "array index 1 is out of range"},
        Refusal{"L4", "OpenBoxCacheScale", R"({"throw_ratio": 2, "shift_h": "left"})",
                "type must be number, but is string"},
        Refusal{"L5", "ClampShiftAxisFollow", R"({"snap_to_display": false})",
                "C4D always snaps to the display precision"},
        Refusal{"L5", "ClampStoredShift", R"({"is_custom": true, "frame": {"enabled": true}})",
                "a stacked custom projector draws its circle from the container"},
        Refusal{"L5", "RefitCustomFrame",
                R"({"fitted_body": [1, 1, 1], "body": [1, 1, 1], "frame": [1, 1, 1], "min_size": 0.02})",
                "C4D's custom frame floor is 1 cm"},
        Refusal{"L6", "ResolveDbModelPlacement", R"({"body": null})", "key 'lens' not found"},
        Refusal{"L6", "BuildProceduralLensMesh",
                R"({"lens": {"type": 0}, "_probe": {"geometry": {"vertices": [-1]}}})",
                "probe vertex out of range"},
        Refusal{"L6", "BuildProjectionGate", R"({"params": {"collar": true, "cone_corners": [[1, 2, 3]]}})",
                "array index 1 is out of range"},
        Refusal{
            "L7", "FaceGroupOfEachFace", "{}",
            "FaceGroupOfEachFace: no C4D counterpart (Blender's list of hand-added accessories, Blender's "
            "material slots)"},
        Refusal{"L7", "AccessoryConflictBlocks", R"({"conflict": 3})",
                "scratch database: conflict 1: ConflictType must be 1 (shadow) or 2 (body), got 3"},
        Refusal{"L7", "ListAccessoryChoices",
                R"({"frames": true, "links": [{"id_accessory": 4, "is_frame": true}]})",
                "scratch database: frame type : a lookup row needs a Label"},
        Refusal{"L8", "SampleGradient", R"({"knots": 0})", "C4D only renders its own default ramp"},
        Refusal{"L8", "ComputeLuxStats", "{}",
                "not replayable: C4D has no lux statistics (the engine took Blender's)"},
        Refusal{"L8", "FormatThrowRatio", R"({"style": "gauge", "tr": 1})",
                "am_gadgets has no TR style gauge"},
        Refusal{"L10", "DatabaseChannelPath", R"({"channel": "beta"})", "unknown channel beta"},
        Refusal{"L11", "RenderTestCard", R"({"settings": {}, "mode": "Preview", "window": [0, 0, 0.5, 0.5]})",
                "C4D bakes its viewport texture over the whole card only"},
        Refusal{"L11", "RenderTestCard", R"({"settings": {}, "linear": false})",
                "C4D bakes a render region from linear, sRGB-encoded only"},
        Refusal{"L11", "RenderTestCard", R"({"settings": {}, "width": 4, "height": 4, "probes": [[0, 4]]})",
                "vector"},
        Refusal{"L11", "CardBakeSize", R"({"disp_w": 1, "disp_h": 1, "max_edge": 3000, "no_scale": true})",
                "C4D takes a power of two edge"},
        Refusal{"L11", "CardParams", R"({"settings": {"bg": [1, 0]}})", "[r, g, b] expected, got [1,0]"},
        Refusal{"L11", "CardParams", R"({"settings": {"images": [{"text": "a"}]}})",
                "unknown images field text"},
        Refusal{"L11", "CardParams", R"({"settings": {"colour": 1}})", "unknown card setting colour"},
        Refusal{"L11", "BeamFadeAlpha", R"({"s": 0, "knots": [[0, 1, 0.5, 3]]})",
                "the gradient could not be sampled"},
        Refusal{"L11", "BeamFadePrefRows", R"({"count": 1})", "the preference ramp could not be sampled"},
        Refusal{"L12", "X", "{}", "X: the case carries no database"},
        Refusal{"L12", "BrandsForMenu", R"({"database": "text"})", "database: not a JSON object"},
        Refusal{"L15", "DefaultCustomTextY", R"({"i": -1})", "no custom text -1"},
        Refusal{"L15", "FieldsToCustomPreset", R"({"name": "", "fields": 5})",
                "cannot use key() for non-object iterators"},
        Refusal{"L15", "FieldsToCustomPreset", R"({"name": "", "fields": {"body_widht": 1}})",
                "no Custom field body_widht"},
        Refusal{"L16", "ScreenColour", R"({"source": "color"})", "unknown slide source color"},
        Refusal{"L16", "ProjectorEmits", R"({"active": true, "lamp": true})", "key 'muted' not found"},
        Refusal{"L13", "ScreenDistance", R"({"floor_m": 0.0001})", "C4D measures against 0.001 cm only"},
        Refusal{"L14", "TrEditable", R"({"surface": "Wall"})", "unknown surface: Wall"},
        Refusal{"L4", "Scene", R"({"path": "/no/such.scene"})", "cannot load /no/such.scene"},
        Refusal{"L18", "OcclusionScene", R"({"path": "/no/such.scene"})", "cannot load /no/such.scene"},
        Refusal{"L14", "BuildTrScale", R"({"windows": 3})", "cannot use value() with number"},
        Refusal{"L18", "ChooseAxisHold", R"({"guards": {"previous_build": 1}})", "must be boolean"}));

}  // namespace
}  // namespace halvo::parity
