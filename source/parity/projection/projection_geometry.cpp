/*
 * Runs named operations on the geometry and light of a projected picture: rectangles, corners,
 * cones, windows, lens changes, illuminance and areas. GeneratorLotL4 first checks the lens shift,
 * then lets RunOperation pick a handler from kOperations. Small readers such as ImageOf and
 * ParamsOf build the engine's structs from JSON, and small writers turn the results back. Some
 * handlers work in the input's own unit and others in centimetres, so a width and a distance that
 * meet in one call must be scaled alike.
 */
#include <algorithm>

#include "engine/beam/scene_axes.h"
#include "engine/geometry/image_window.h"
#include "engine/geometry/projected_rect.h"
#include "engine/geometry/projection_cone.h"
#include "parity/projection/scene_reports.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/beams.h"
#include "parity/toolkit/centimetres.h"
#include "parity/toolkit/polygon.h"
#include "rules/light/polygon_area.h"
#include "rules/light/scene_beam.h"

namespace halvo::parity {
namespace {

// A missing shift counts as 0. The fallback covers only a missing key: a shift that is present but
// null or text throws.
double ShiftH(const json& input) {
  return input.value("shift_h", 0.0);
}
double ShiftV(const json& input) {
  return input.value("shift_v", 0.0);
}

LensImage ImageOf(const json& input) {
  return {Number(input, "throw_ratio"), Number(input, "aspect"), ShiftH(input), ShiftV(input)};
}

// Only the screen width is a length; the ratio, the aspect and the shifts are plain ratios and
// stay as they are. With per_metre at 100 a width of 2 becomes 200, and the caller must then scale
// its distances by 100 too.
ProjectionParams ParamsOf(const json& input, double per_metre = 1) {
  return {Number(input, "throw_ratio"), Number(input, "aspect"), Number(input, "screen_width") * per_metre,
          ShiftH(input), ShiftV(input)};
}

json RectToJson(const ProjectedRect& rect) {
  return {{"cx", rect.cx},
          {"cy", rect.cy},
          {"half_w", rect.half_w},
          {"half_h", rect.half_h},
          {"distance", rect.distance}};
}

json WindowToJson(const TangentWindow& window) {
  return {{"x0", window.x0},
          {"x1", window.x1},
          {"y0", window.y0},
          {"y1", window.y1},
          {"tan_half_h", window.tan_half_h},
          {"tan_half_v", window.tan_half_v}};
}

json CornersToJson(const Corners& corners) {
  json list = json::array();
  for (const Vector3D& corner : corners) list.push_back(VectorToJson(corner));
  return list;
}

// From a point of the projector's own frame, where +X is the picture's right: the frame's first axis points
// to the left.
Vector3D ImagePointToEngine(const Pose& frame, const Vector3D& p) {
  // The point must already be in centimetres like the frame. For example (30, 10, 200) enters
  // ToWorld as (-30, 10, 200), and PointToEngine then converts the placed point for the report.
  return PointToEngine(ToWorld(frame, {-p.x, p.y, p.z}));
}

json PhysicalShift(const json& input) {
  const auto [lens_x, lens_y, h, v] =
      InOrder(Number, input, "center_lens_x", "center_lens_y", "stored_h", "stored_v");
  // The horizontal shift pairs with the lens centre's x and the vertical one with its y: a stored
  // 0.1 and a centre of 0.25 give 0.35.
  return {{"h", h + lens_x}, {"v", v + lens_y}};
}

json RectAt(const json& input) {
  const ProjectionParams params = ParamsOf(input);
  return RectToJson(ProjectedRectAt(params, Number(input, "distance")));
}

json ScreenAt(const json& input) {
  const ProjectionParams params = ParamsOf(input);
  return RectToJson(ProjectedScreenAt(params, Number(input, "distance")));
}

json CornersInWorld(const json& input) {
  const Pose frame = ConeFrameFromJson(input);
  const ProjectionParams params = ParamsOf(input, 100);
  // Width and distance are both multiplied by 100 here. If only one were, the throw ratio would no
  // longer fit the rectangle.
  Corners corners = ProjectedCorners(ProjectedRectAt(params, Number(input, "distance") * 100));
  // Replaces the corners in place, so their order stays the one that ProjectedCorners gives.
  for (Vector3D& corner : corners) corner = ImagePointToEngine(frame, corner);
  return CornersToJson(corners);
}

json PointOfImage(const json& input) {
  const Pose frame = ConeFrameFromJson(input);
  const ProjectionParams params = ParamsOf(input, 100);
  const auto [distance, u, v] = InOrder(Number, input, "distance", "u", "v");
  // The point is first laid out from the origin on plain axes, with +X to the right and +Y up.
  // ImagePointToEngine then applies the same mirroring and placing as for the corners, which keeps
  // the two operations consistent.
  const Vector3D point = ImagePoint({}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}, params, distance * 100, u, v);
  return VectorToJson(ImagePointToEngine(frame, point));
}

json FramesOfLensChange(const json& input) {
  const ProjectionParams params = ParamsOf(input);
  const auto [low, high] = InOrder(Number, input, "tr_min", "tr_max");
  const bool hold_distance = Flag(input, "hold_distance");
  const LensChange change = LensChangeFrames(params, hold_distance, low, high, Number(input, "distance"));
  // Both elements are JSON objects, so these braces make an array of two, with the rectangle
  // before the change first.
  return {RectToJson(change.before), RectToJson(change.after)};
}

// A unit that falls short and yet has the shared corners got no cone of its own.
json ConeOfUnit(const json& input) {
  Corners shared;
  // Too few corners in the input throw at this access; extra ones are ignored.
  for (std::size_t i = 0; i < shared.size(); ++i) shared[i] = JsonToVector(input.at("shared_corners").at(i));
  const Vector3D apex = Vector(input, "apex_local");
  const auto [ratio, aspect, distance] = InOrder(Number, input, "throw_ratio", "aspect", "plane_distance");
  const bool falls_short = Flag(input, "falls_short");
  const StackUnitCone cone =
      ConeOfStackUnit(apex, shared, falls_short, ShiftH(input), ShiftV(input), ratio, aspect, distance);
  // The comparison is exact. A unit that does not fall short reaches even if its corners equal the
  // shared ones; one that falls short reaches only if at least one corner differs.
  return {{"corners", CornersToJson(cone.corners)}, {"reaches", !falls_short || cone.corners != shared}};
}

json TiltedConeOf(const json& input) {
  // The margin and the cap are the same constants that FitUntiltedConeTangent gets in the table,
  // so the tilted and untilted fits can be set side by side.
  const TiltedCone cone = FitTiltedProjectionCone(ImageOf(input), kConeMargin, kConeTangentCap);
  // The cone looks along its own negative Z, so the axis is tilt_z reversed: a tilt_z of (0, 0, 1)
  // reports an axis pointing to -1.
  return {{"axis", VectorToJson(-cone.tilt_z)},
          {"tilt_x", VectorToJson(cone.tilt_x)},
          {"tilt_y", VectorToJson(cone.tilt_y)},
          {"tilt_z", VectorToJson(cone.tilt_z)},
          {"max_u", cone.max_u},
          {"max_v", cone.max_v}};
}

json Collar(const json& input) {
  constexpr double kGrow = 1.1;
  const LensImage image = ImageOf(input);
  const std::optional<Corners> corners = CollarCorners(image, Number(input, "clearance"), kGrow);
  // When there is no collar the answer is JSON null, not an empty list.
  return corners ? CornersToJson(*corners) : json();
}

json GateScale(const json& input) {
  const LensImage image = ImageOf(input);
  return ProjectionGateScale(image, Number(input, "clearance"));
}

json Gobo(const json& input) {
  const GoboWindow window = UntiltedGoboWindow(ImageOf(input));
  return {{"cone_tangent", window.cone_tangent}, {"side", window.side}, {"u0", window.u0}, {"v0", window.v0}};
}

json BoxScale(const json& input) {
  constexpr double kClearanceCm = 5;
  // The clearance goes in as centimetres and the scale comes out in the same unit, so 120 is
  // reported as 1.2.
  return OpenBoxCacheScale(Number(input, "throw_ratio"), kClearanceCm) * 0.01;
}

json GateClearance(const json& input) {
  // The reach and the resulting clearance both pass through ThroughCentimetres, as the lengths in
  // ApertureWidth do.
  return ThroughCentimetres(ShadowGateClearanceFor(ThroughCentimetres(Number(input, "scene_reach"))));
}

json CameraOfProjector(const json& input) {
  const CameraIntrinsics camera = ProjectorCameraIntrinsics(ImageOf(input));
  return {{"focal_mm", camera.focal_mm},
          {"sensor_mm", camera.sensor_mm},
          {"offset_x_widths", camera.offset_x_widths},
          {"offset_y_heights", camera.offset_y_heights}};
}

json CullWindow(const json& input) {
  constexpr double kMargin = 0.02;
  const auto [sensor, focal, offset_x, offset_y, aspect] =
      InOrder(Number, input, "sensor_mm", "focal_mm", "offset_x_widths", "offset_y_heights", "aspect");
  // The aspect is height over width, so it is inverted here and inverted again in the call. The
  // two divisions can change the last digit, so passing the aspect directly might not give an
  // identical result.
  const double width_over_height = 1 / aspect;
  // The braced camera takes the focal length first, although the input is read with the sensor
  // first. Both are doubles, so a mix-up would go unnoticed by the compiler.
  return WindowToJson(CameraCullWindow({focal, sensor, offset_x, offset_y}, 1 / width_over_height, kMargin));
}

json SlideMappingOf(const json& input) {
  const SlideMapping mapping = ProjectorSlideMapping(ImageOf(input));
  return {{"norm_u", mapping.norm_u},
          {"centre_u", mapping.centre_u},
          {"norm_v", mapping.norm_v},
          {"centre_v", mapping.centre_v}};
}

json LightSource(const json& input) {
  const BeamModel beam = BeamModelFromSceneUnits(ProjectorConeFromJson(input), "");
  return {{"apertureWidth", beam.aperture_width},
          {"aspect", beam.aspect},
          {"coneWorld", Matrix4x4ToJson(beam.cone_world)},
          {"lensShiftH", beam.lens_shift_h},
          {"lensShiftV", beam.lens_shift_v},
          {"lumens", beam.lumens},
          {"matrixWidth", beam.matrix_width},
          {"nominalDistance", beam.nominal_distance},
          {"screenDistance", beam.screen_distance},
          {"screenWidth", beam.screen_width},
          {"shiftBaseIsHeight", beam.shift_base_is_height}};
}

json Illuminance(const json& input) {
  double lux = 0;
  double distance = 0;
  const ProjectorCone cone = ProjectorConeFromJson(input.at("source"));
  // The cone is in scene units, so the point is converted to match. When the function returns
  // false the answer is null rather than a lux of 0.
  if (!SceneConeLuxAtPoint(cone, PointToScene(Vector(input, "point")), lux, distance)) return nullptr;
  // Only the distance is a length in centimetres: 350 is reported as 3.5, and the lux is left
  // alone.
  return {{"lux", lux}, {"distance", distance * 0.01}};
}

json PixelSize(const json& input) {
  const BeamModel beam = BeamModelFromSceneUnits(ProjectorConeFromJson(input.at("source")), "");
  // This point meets a beam model in engine units, so it keeps its axes and does not go through
  // PointToScene as in Illuminance.
  const Vector3D point = ThroughCentimetres(Vector(input, "point"));
  return PixelSizeMmAtPoint(beam, point, Integer(input, "pixel_columns"));
}

json ApertureWidth(const json& input) {
  const bool custom = Flag(input, "is_custom");
  // Both diameters and both flags are read whatever the flags say, so a case has to give all four.
  const double custom_diameter = ThroughCentimetres(Number(input, "custom_diameter"));
  const bool has_geometry = Flag(input, "has_db_lens_geometry");
  const double diameter = ThroughCentimetres(Number(input, "db_lens_diameter"));
  // The two flags come first and the two diameters after them, the custom one leading; this
  // differs from the order in which they are read.
  return ThroughCentimetres(LensApertureWidth(custom, has_geometry, custom_diameter, diameter));
}

json UnionArea(const json& input) {
  std::vector<Polygon2> polygons;
  // Polygons are collected in input order. An empty "polys" passes on an empty list, while a
  // missing one throws.
  for (const json& points : input.at("polys")) polygons.push_back(PolygonFromJson(points));
  return UnionAreaOfConvexPolygons(polygons);
}

constexpr Operation kOperations[] = {
    {"PhysicalShift", PhysicalShift},
    {"ProjectedRectAt", RectAt},
    {"ProjectedScreenAt", ScreenAt},
    {"ProjectedCorners", CornersInWorld},
    {"ImagePoint", PointOfImage},
    {"LensChangeFrames", FramesOfLensChange},
    {"StackUnitCone", ConeOfUnit},
    {"FitTiltedProjectionCone", TiltedConeOf},
    {"ProjectionGateScale", GateScale},
    {"CollarCorners", Collar},
    {"FitUntiltedConeTangent",
     [](const json& input) -> json {
       // The return type is spelled out because the function gives a plain number, and the table's
       // entries must return json.
       return FitUntiltedConeTangent(ImageOf(input), kConeMargin, kConeTangentCap);
     }},
    {"UntiltedGoboWindow", Gobo},
    {"OpenBoxCacheScale", BoxScale},
    {"ShadowGateClearanceFor", GateClearance},
    {"ProjectorCameraIntrinsics", CameraOfProjector},
    {"CameraCullWindow", CullWindow},
    {"MakeProjectorLightSource", LightSource},
    {"IlluminanceAtPoint", Illuminance},
    {"PixelSizeMmAtPoint", PixelSize},
    {"LensApertureWidth", ApertureWidth},
    {"ProjectorImageWindow",
     [](const json& input) { return WindowToJson(ProjectorImageWindow(ImageOf(input))); }},
    {"RectangleSolidAngle",
     [](const json& input) -> json {
       const auto [x0, x1, y0, y1] = InOrder(Number, input, "x0", "x1", "y0", "y1");
       return RectangleSolidAngle(x0, x1, y0, y1);
     }},
    {"ProjectorSlideMapping", SlideMappingOf},
    {"UnionAreaOfConvexPolygons", UnionArea},
    {"Scene", SceneProbeReport},
};

}  // namespace

// The two shift reads look idle but are kept for their exceptions: handlers such as BoxScale never
// read a shift and would otherwise accept a malformed one. They also require the input to be a
// JSON object, even for "Scene".
json GeneratorLotL4(const std::string& operation, const json& input) {
  // A case may always give a lens shift, and a wrong one is never overlooked.
  ShiftH(input);
  ShiftV(input);
  return RunOperation(kOperations, operation, input, "unknown function: ");
}

}  // namespace halvo::parity
