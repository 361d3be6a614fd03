/*
 * Opens a scene file and writes what its projectors show into one JSON report: handles, drawn
 * beams, light at probe points and, in the second report, which points are blocked from the lens.
 * OpenScene keeps the document open and active while a report is made and puts the former one back
 * afterwards. ProbeGrid spreads points over each cone, and one LuxEvaluator serves the whole
 * report, so its results are copied out after each evaluation. Values from the scene are reported
 * in scene units.
 */
#include "parity/projection/scene_reports.h"

#include <span>
#include <stdexcept>

#include "engine/beam/scene_axes.h"
#include "host/application.h"
#include "host/document.h"
#include "host/scene_file.h"
#include "illumination/scene_lux.h"
#include "illumination/scene_snapshot.h"
#include "projector/state/beam_geometry.h"
#include "projector/state/lit_cone.h"
#include "projector/view/handle_points.h"
#include "rules/light/scene_beam.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"

namespace halvo::parity {
namespace {

// A scene as the user has it after opening its file.
class OpenScene {
 public:
  // The active document is remembered before anything is loaded. If loading fails the constructor
  // throws before the active document is touched, so there is nothing to undo although the
  // destructor will not run.
  explicit OpenScene(const std::string& path) : previous_(host::ActiveDocument()) {
    auto loaded = host::LoadScene(path);
    if (!loaded) throw std::runtime_error("cannot load " + path);
    document_ = host::OpenDocument(std::move(loaded));
    host::SetActiveDocument(document_);
    constexpr int kPassesUntilAllIsBuilt = 4;
    // The reports read what these passes build, so they have to finish before an OpenScene is
    // handed to any caller.
    for (int pass = 0; pass < kPassesUntilAllIsBuilt; ++pass) document_->Evaluate();
  }
  ~OpenScene() {
    // Runs also when a report throws halfway, so the former document becomes active again.
    // Pointers taken from the scene, such as those of Projectors, are not to be used after this.
    host::CloseDocument(document_);
    host::SetActiveDocument(previous_);
  }
  // A copy would close the same document a second time.
  OpenScene(const OpenScene&) = delete;
  OpenScene& operator=(const OpenScene&) = delete;

  const host::Document& operator*() const { return *document_; }

  // Those at the top of the tree.
  std::vector<const host::Object*> Projectors() const {
    std::vector<const host::Object*> projectors;
    // Walks from sibling to sibling without going down, so a projector grouped under another
    // object is left out.
    for (const host::Object* object = document_->FirstObject(); object; object = object->Next()) {
      if (object->Type() == kCustomProjectorType) projectors.push_back(object);
    }
    return projectors;
  }

 private:
  host::Document* const previous_;
  host::Document* document_ = nullptr;
};

json PointToJson(const host::Vector& point) {
  return VectorToJson(FromHost(point));
}

// Clockwise from the top left, as it is seen against the light.
json PictureToJson(const BeamCorners& c) {
  // Exchanges the corners within each pair: the stored order 0, 1, 2, 3 is written as 1, 0, 3, 2.
  return {PointToJson(c[1]), PointToJson(c[0]), PointToJson(c[3]), PointToJson(c[2])};
}

json UnitsToJson(const BeamGeometry& beam) {
  json units = json::array();
  for (const UnitBeam& unit : beam.UnitBeams()) {
    json corners = PictureToJson(unit.corners);
    // A unit that falls short keeps its corners in the stored order 0, 1, 2, 3, so a reader of the
    // report must not expect the order of PictureToJson here.
    if (unit.falls_short) {
      corners = json::array();
      for (const host::Vector& corner : unit.corners) corners.push_back(PointToJson(corner));
    }
    units.push_back({{"apex", PointToJson(unit.apex)}, {"c", std::move(corners)}});
  }
  return units;
}

json ThrowRangeDrawing(ConstProjector projector) {
  const BeamGeometry beam(projector);
  const LensReach reach = beam.Reach();
  // Gives the pictures at both ends of the lens's reach. The flag selects whether the distance is
  // held, and both variants are reported below.
  const auto markers = [&](bool holds_distance) {
    const auto pictures = beam.PicturesAtEnds(reach, holds_distance);
    return json::array({PictureToJson(pictures[0]), PictureToJson(pictures[1])});
  };
  return {{"draw_mat", MatrixToJson(FromHost(beam.Frame()))},
          {"d_scr", beam.Distance()},
          {"tr_min", reach.tr_min},
          {"tr_max", reach.tr_max},
          {"screen", PictureToJson(beam.Screen())},
          {"far", PictureToJson(beam.Image())},
          {"apexes", UnitsToJson(beam)},
          {"markers_width", markers(false)},
          {"markers_l", markers(true)}};
}

// The lengths stay as the cone has them. The throw ratio is read from the projector's own
// parameter rather than from the cone, so the two sources can differ.
json ConeToJson(const ProjectorCone& cone, const host::Object& projector) {
  return {{"world", MatrixToJson(cone.frame)},
          {"sw", cone.screen_width},
          {"aspect", cone.aspect},
          {"d_scr", cone.distance},
          {"h", cone.shift_x},
          {"v", cone.shift_y},
          {"lumens", cone.lumens},
          {"aperture", cone.aperture_width},
          {"tr", projector.Data().GetReal(param::kThrowRatio)}};
}

// Points all over a beam and around it: fractions of the screen's distance, then image widths and heights
// from the picture's centre.
struct ProbeGrid {
  // The spans only refer to the caller's arrays, which must live until ForEachPoint returns.
  std::span<const double> depths;
  std::span<const double> across;
  std::span<const double> up;

  template <class Visit>
  void ForEachPoint(const ProjectorCone& cone, Visit visit) const {
    const Pose& beam = cone.frame;
    // Depth changes slowest and height fastest. The reports are flat lists without coordinates, so
    // changing this nesting or the values would shift the entries.
    for (const double a : depths) {
      for (const double b : across) {
        for (const double c : up) {
          // The sideways offsets grow with the depth a, so points with equal b and c lie on one
          // line through the lens, and a negative a lies behind it. The frame's v1 points left and
          // the light runs along -v3, hence the minus signs. With a = 1, b = 0.25, no shift, a
          // width of 200 and a distance of 400, the point is 50 to the right and 400 ahead.
          const Vector3D point = beam.off - beam.v1 * ((cone.shift_x + b) * cone.screen_width * a) +
                                 beam.v2 * ((cone.aspect * c + cone.shift_y) * cone.screen_width * a) -
                                 beam.v3 * (cone.distance * a);
          visit(a, b, c, point);
        }
      }
    }
  }
};

json LightAt(const ProjectorCone& cone, const BeamWithInverse& prepared, const Vector3D& point) {
  // The zeros keep the row defined whether or not the functions write to their outputs on a miss.
  double lux = 0;
  double distance = 0;
  const bool hit = SceneConeLuxAtPoint(cone, point, lux, distance);
  double prepared_lux = 0;
  // Computes the lux a second way, from the prepared engine beam, so the point has to be converted
  // first. Both values go into one row to be compared.
  LuxAtPoint(prepared.beam, prepared.world_to_beam, PointToEngine(point), prepared_lux);
  return json::array({hit, lux, distance, prepared_lux});
}

json MeterReading(LuxEvaluator& meter, const host::Document& document, const Vector3D& point,
                  bool occlusion) {
  // The result is left in the meter, so it is copied into JSON before the next evaluation.
  EvaluateLuxAtPoint(meter, document, ToHost(point), occlusion);
  json rows = json::array();
  for (const LuxReading& reading : meter.readings) {
    rows.push_back(json::array({reading.name, reading.lux, reading.distance, reading.pixel_size_mm}));
  }
  return {{"occlusion", occlusion}, {"total", meter.total}, {"rows", std::move(rows)}};
}

void AddLight(json& entry, const ProjectorCone& cone, LuxEvaluator& meter, const host::Document& document) {
  constexpr double kDepths[] = {0.02, 0.3, 1.0, 1.6};
  constexpr double kAcross[] = {-0.6, -0.45, -0.25, 0.0, 0.25, 0.45, 0.6};
  constexpr double kUp[] = {-0.6, -0.4, 0.0, 0.4, 0.6};
  // Prepared once per cone, since the same beam serves all 140 points of the grid (4 by 7 by 5).
  const BeamWithInverse prepared = BeamModelWithInverse(cone);
  json probes = json::array();
  json readings = json::array();
  ProbeGrid{kDepths, kAcross, kUp}.ForEachPoint(
      cone, [&](double a, double b, double c, const Vector3D& point) {
        probes.push_back(LightAt(cone, prepared, point));
        // The meter is read only at the screen's distance, at centre height and for b of -0.25, 0
        // and 0.25: three points, each without and with occlusion, so six readings. The exact
        // comparisons hold because these are the very constants of the arrays.
        if (a != 1 || c != 0 || std::abs(b) > 0.25) return;
        for (const bool occlusion : {false, true}) {
          readings.push_back(MeterReading(meter, document, point, occlusion));
        }
      });
  entry["probes"] = std::move(probes);
  entry["meter"] = std::move(readings);
}

void AddOcclusion(json& entry, const host::Object& projector, const ProjectorCone& cone,
                  const SceneSurfaces& surfaces, LuxEvaluator& meter, const host::Document& document) {
  constexpr double kDepths[] = {-0.3, -0.05, 0.004, 0.01, 0.03, 0.1, 0.3, 1.0, 1.5};
  constexpr double kAcross[] = {-0.7, -0.5, -0.3, 0.0, 0.3, 0.5, 0.7};
  constexpr double kUp[] = {-0.7, -0.4, 0.0, 0.4, 0.7};
  const host::Vector lens = ToHost(cone.frame.off);
  json as_emitter = json::array();
  json no_emitter = json::array();
  json readings = json::array();
  ProbeGrid{kDepths, kAcross, kUp}.ForEachPoint(cone, [&](double a, double, double c, const Vector3D& point) {
    // The same segment is tested with this projector named and, on the next line, with none, so
    // the two lists match entry by entry over 315 points.
    as_emitter.push_back(surfaces.SegmentBlocked(lens, ToHost(point), nullptr, &projector));
    no_emitter.push_back(surfaces.SegmentBlocked(lens, ToHost(point), nullptr, nullptr));
    // Leaves the centre row at depths 0.1 and 1, which makes 14 meter readings, taken with
    // occlusion on.
    if (c != 0 || (a != 0.1 && a != 1)) return;
    EvaluateLuxAtPoint(meter, document, ToHost(point), true);
    json rows = json::array();
    for (const LuxReading& reading : meter.readings) {
      rows.push_back(json::array({reading.name, reading.lux}));
    }
    readings.push_back({{"total", meter.total}, {"rows", std::move(rows)}});
  });
  entry["occluded_as_emitter"] = std::move(as_emitter);
  entry["occluded_no_emitter"] = std::move(no_emitter);
  entry["meter"] = std::move(readings);
}

}  // namespace

json SceneProbeReport(const json& input) {
  const auto path = input.at("path").get<std::string>();
  const OpenScene scene(path);
  json projectors = json::array();
  LuxEvaluator meter;
  for (const host::Object* projector : scene.Projectors()) {
    json entry{{"name", projector->Name()}};
    // A projector without state is still listed, but with its name alone.
    if (ProjectorState* state = StateOf(*projector)) {
      const host::Handle handle = HandlePoints({*state, *projector}).Of(placement_handle::kScreenWidth);
      entry["handle"] = {{"position", PointToJson(handle.position)},
                         {"direction", PointToJson(handle.direction)}};
      entry["draw"] = ThrowRangeDrawing({*state, *projector});
      const auto cone = ProjectorConeForReport(*projector);
      entry["cone"] = cone ? ConeToJson(*cone, *projector) : json();
      // Without a cone the entry holds null and has neither probes nor meter readings.
      if (cone) AddLight(entry, *cone, meter, *scene);
    }
    projectors.push_back(std::move(entry));
  }
  // Taken while the scene is still open, as the snapshot is built from the document.
  const SceneSnapshot snapshot = BuildSceneSnapshot(*scene);
  return {{"path", path},
          {"projectors", std::move(projectors)},
          {"lit_area", {{"area", snapshot.lit_area}, {"approximate", snapshot.approximate}}}};
}

json OcclusionSceneReport(const json& input) {
  const auto path = input.at("path").get<std::string>();
  const OpenScene scene(path);
  // Declared after the scene and so destroyed before it closes; swapping the two lines would not
  // compile, and the surfaces should not outlive their document.
  const SceneSurfaces surfaces(*scene);
  json projectors = json::array();
  LuxEvaluator meter;
  for (const host::Object* projector : scene.Projectors()) {
    json entry{{"name", projector->Name()}};
    if (const auto cone = ProjectorConeForReport(*projector)) {
      entry["lens_exit"] = VectorToJson(cone->frame.off);
      AddOcclusion(entry, *projector, *cone, surfaces, meter, *scene);
    } else {
      // Here "cone" appears only as null, to mark a projector without one; the others carry
      // "lens_exit" and the occlusion lists instead.
      entry["cone"] = nullptr;
    }
    projectors.push_back(std::move(entry));
  }
  return {{"path", path}, {"projectors", std::move(projectors)}};
}

}  // namespace halvo::parity
