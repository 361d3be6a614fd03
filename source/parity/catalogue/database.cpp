/*
 * Answers cases about the projector database: a snapshot of its state and contents, a forced
 * update, and small questions about channels, spec values and model extents. Environment and
 * Update look at the shared catalogue and the files on this machine and take nothing from their
 * input, so their answers change with both. The other handlers work from the values in the case.
 * CalcParityLotL10 picks one by name.
 */
#include <chrono>
#include <stdexcept>
#include <thread>

#include "networkconfig/database_update.h"
#include "parity/replay/lots.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/queries.h"
#include "projectordatabase/catalogue/service.h"
#include "projectordatabase/install/database_candidates.h"
#include "rules/search/lens_rows.h"

namespace halvo::parity {
namespace {

constexpr std::int32_t kProduction = 0;
constexpr std::int32_t kBeta = 1;

// The spelling has to be exact: "beta" in small letters is refused like any unknown name, and
// there is no default channel.
std::int32_t ParseDatabaseChannel(const json& input) {
  const auto name = input.at("channel").get<std::string>();
  if (name == "Production") return kProduction;
  if (name == "Beta") return kBeta;
  throw std::runtime_error("unknown channel " + name);
}

// One download runs at a time: lets another one end first. Returns for how many milliseconds.
std::int64_t WaitForRunningDownload() {
  using namespace std::chrono_literals;
  // A steady clock, so that setting the system time can't stretch or cut the wait. After two
  // minutes the caller goes on even if the other download still runs.
  const auto deadline = std::chrono::steady_clock::now() + 120s;
  // Adds up the sleeps and doesn't measure: three rounds give 300, though somewhat more time has
  // passed. 0 means that nothing was running.
  std::int64_t waited_ms = 0;
  while (quern::IsDatabaseDownloadRunning() && std::chrono::steady_clock::now() < deadline) {
    std::this_thread::sleep_for(100ms);
    waited_ms += 100;
  }
  return waited_ms;
}

json Update(const json&) {
  const std::int64_t waited_ms = WaitForRunningDownload();
  std::string version;
  std::string error;
  bool needs_newer_module = false;
  const bool ok = quern::ForceUpdate(version, error, needs_newer_module);
  // Fetched after the update, so the count is of the catalogue that is current by then. A result
  // that isn't ok still gets all the fields, and the catalogue may be null.
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  return {{"ok", ok},
          {"version", version},
          {"error", error},
          {"waited_ms", waited_ms},
          {"requires_plugin_update", needs_newer_module},
          {"on_disk", quern::LocalDatabaseVersion(quern::ProjectorDatabasePath())},
          {"loaded", catalogue != nullptr},
          {"projectors", catalogue ? quern::ProjectorRows(*catalogue).size() : 0}};
}

// An empty list of vertices is passed on as well; valid tells what ComputeModelExtents made of it.
json ModelExtents(const json& input) {
  std::vector<quern::ModelPoint> points;
  for (const json& vertex : input.at("vertices")) {
    const Vector3D point = JsonToVector(vertex);
    points.push_back({point.x, point.y, point.z});
  }
  const quern::ModelExtents extents = quern::ComputeModelExtents(points);
  return {{"valid", extents.valid}, {"min", extents.min}, {"max", extents.max}};
}

json DatabaseState(const quern::ProjectorDatabase* catalogue) {
  // Scans the candidates anew instead of relying on the loaded catalogue. The answer has both the
  // file found here and the shared path, so a difference between them shows.
  const auto scan = quern::ScanDatabaseCandidates(quern::SharedDatabaseService().DatabaseCandidates());
  // The chosen path is used only when this is true, both for resolved and for the schema check,
  // which is left out otherwise.
  const bool found = scan.outcome == quern::CandidateOutcome::kChosen;
  const std::filesystem::path path = quern::ProjectorDatabasePath();
  return {{"found", found},
          {"resolved", found ? scan.chosen.string() : ""},
          {"shared_path", path.string()},
          {"loaded", catalogue != nullptr},
          {"version", quern::LocalDatabaseVersion(path)},
          {"schema_supported", found && quern::DatabaseSchemaAcceptable(scan.chosen)},
          {"projectors", catalogue ? quern::ProjectorRows(*catalogue).size() : 0},
          {"brands", catalogue ? quern::BrandRows(*catalogue).size() : 0}};
}

json VersionCheck() {
  const quern::DatabaseUpdateStatus status = quern::CheckDatabaseUpdateStatus();
  return {{"ok", status.ok},
          {"has_update", status.has_update},
          {"requires_plugin_update", status.needs_newer_module},
          {"local", status.local_version},
          {"remote", status.remote_version},
          {"error", status.error}};
}

// These have to stay ids that no row uses. They go ahead of the real ones, so that the answers to
// unknown ids are recorded too.
constexpr quern::RowId kUnknownIds[] = {0, -1, 999999};

json ProjectorsByBrand(const quern::ProjectorDatabase& catalogue) {
  std::vector<quern::RowId> brands(std::begin(kUnknownIds), std::end(kUnknownIds));
  for (const quern::LookupRow& brand : quern::BrandRows(catalogue)) brands.push_back(brand.id);
  json cycles = json::array();
  for (const quern::RowId brand : brands) {
    json items = json::array();
    for (const auto& [id, label] : quern::ProjectorChoices(catalogue, brand)) {
      // A pair in an array, so the choices keep the order in which they are offered.
      items.push_back(json::array({id, label}));
    }
    cycles.push_back({{"brand", brand}, {"items", std::move(items)}});
  }
  return cycles;
}

json FramesOf(const quern::ProjectorDatabase& catalogue, quern::RowId projector) {
  std::vector<quern::RowId> accessories(std::begin(kUnknownIds), std::end(kUnknownIds));
  for (const auto* link : quern::AccessoriesOfProjector(catalogue, projector)) {
    accessories.push_back(link->IdAccessory);
  }
  // Linked accessories come up a second time here. With links to 7 and 9 in a catalogue of 7, 8
  // and 9 the ids asked for are 0, -1, 999999, 7, 9, 7, 8, 9, and a frame among the links can be
  // listed twice.
  for (const auto& row : quern::AccessoryRows(catalogue)) accessories.push_back(row.IdAccessory);

  json frames = json::array();
  for (const quern::RowId id : accessories) {
    const auto [accessory, frame] = quern::FrameAccessoryOfProjector(catalogue, projector, id);
    // Most ids aren't a frame of this projector and are passed over. Only the accessory is tested,
    // so the lookup has to give both pointers or neither.
    if (!accessory) continue;
    frames.push_back({{"accessory", accessory->IdAccessory},
                      {"ref", accessory->Ref},
                      {"label", accessory->Label},
                      {"table", frame->StackMaxTableMount},
                      {"ceiling", frame->StackMaxCeilingMount}});
  }
  return frames;
}

json AccessoriesByLens(const quern::ProjectorDatabase& catalogue, quern::RowId projector) {
  // Starts with lens 0, so the rows without a chosen lens are told too and a projector without
  // lenses still has an entry.
  std::vector<quern::RowId> lenses{0};
  for (const quern::LensRow* lens : quern::LensesOfProjector(catalogue, projector)) {
    lenses.push_back(lens->IdLens);
  }
  json accessories = json::array();
  for (const quern::RowId lens : lenses) {
    json rows = json::array();
    for (const AccessoryConflictEntry& entry : AccessoryConflictList(catalogue, projector, lens)) {
      rows.push_back(json::array({entry.accessory_id, entry.kind}));
    }
    accessories.push_back({{"lens", lens}, {"rows", std::move(rows)}});
  }
  return accessories;
}

json Environment(const json&) {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  json snapshot{
      {"db", DatabaseState(catalogue.get())},
      {"feed", {{"prod", quern::DatabaseFeedUrl(kProduction)}, {"beta", quern::DatabaseFeedUrl(kBeta)}}},
      {"version_check", VersionCheck()}};
  // Without a catalogue the keys cycles and models are absent, not empty; the state, the feeds and
  // the version check are told all the same.
  if (!catalogue) return snapshot;

  snapshot["cycles"] = ProjectorsByBrand(*catalogue);
  // Refers into the snapshot, so the loop fills the answer in place and nothing has to be put back
  // afterwards.
  json& models = snapshot["models"] = json::array();
  for (const quern::ProjectorRow& row : quern::ProjectorRows(*catalogue)) {
    models.push_back({{"id", row.IdProjector},
                      {"frames", FramesOf(*catalogue, row.IdProjector)},
                      {"accessories", AccessoriesByLens(*catalogue, row.IdProjector)}});
  }
  return snapshot;
}

constexpr Operation kOperations[] = {
    {"Env", Environment},
    {"ForceUpdate", Update},
    {"DatabaseFeedUrl",
     [](const json& input) -> json {
       return {{"value", quern::DatabaseFeedUrl(ParseDatabaseChannel(input))}};
     }},
    {"DatabaseChannelPath",
     [](const json& input) -> json {
       return {{"value", quern::DatabaseChannelPath(ParseDatabaseChannel(input))}};
     }},
    {"IsUnknownSpec",
     [](const json& input) -> json {
       const double value = Number(input, "value");
       return {{"value", quern::IsUnknownSpec(value, Flag(input, "zero_too"))}};
     }},
    {"SpecValue",
     [](const json& input) -> json {
       const auto [value, missing] = InOrder(Number, input, "value", "missing");
       return {{"value", quern::SpecValue(value, missing, Flag(input, "zero_too"))}};
     }},
    {"ComputeModelExtents", ModelExtents},
};

}  // namespace

json CalcParityLotL10(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "no L10 function ");
}

}  // namespace halvo::parity
