/*
 * Takes a replay request from the command line, runs its cases through one lot, and writes the
 * outcome to a file and to the console. The request waits in a shared variable until the host has
 * started. The parser and the runner may be called in either order: the runner notes that the host
 * is up, and a request parsed after that runs at once. Errors that stop a run are caught and
 * become part of the result, so a file is still written.
 */
#include "parity/replay/calc_parity.h"

#include <cstdint>
#include <fstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

#include "engine/texts/json_forms.h"
#include "host/console.h"
#include "host/location.h"
#include "host/module.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/compare.h"

namespace halvo::parity {
namespace {

constexpr std::string_view kSwitch = "-lv_calc_parity";

struct Run {
  std::string lot;  // empty: there is nothing to run
  std::string case_file;
  std::string output_file;
};

// Set by the parser and emptied by the runner, so one request runs once.
Run pending;
bool host_started = false;

json ReadCases(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  file.peek();  // a folder can be opened, but not read
  if (!file.is_open() || file.bad()) throw std::runtime_error("cannot read " + path);
  // Whatever walks through a document later goes down into it by recursion.
  constexpr int kDeepest = 200;
  // The callback sees the depth while the text is being read, so parsing stops as soon as the
  // limit is passed. Returning true keeps each value.
  return json::parse(file, [](int depth, json::parse_event_t, json&) {
    if (depth > kDeepest) throw std::runtime_error("the cases are nested too deeply");
    return true;
  });
}

struct Counts {
  std::int64_t passed = 0;
  std::int64_t failed = 0;
  std::int64_t recorded = 0;
};

// A case that the calculation refuses is a result like any other. One that can't be read as a case ends the
// run.
json RunCase(const json& test, CalcParityLot lot, Tolerance tolerance, Counts& counts) {
  // These reads stand outside the try block on purpose of the rule above: a test that isn't an
  // object, or whose name isn't a string, throws through to the runner.
  json record{{"name", test.value("name", "")}, {"function", test.value("function", "")}};
  try {
    record["output"] = lot(record["function"], test.value("input", json::object()));
  } catch (const std::exception& error) {
    // A refusal counts as failed even if the case has no expected value.
    record["error"] = error.what();
    record["ok"] = false;
    ++counts.failed;
    return record;
  }

  const auto expected = test.find("expected");
  // Without an expected value the output is only recorded, and the record has no "ok" key.
  if (expected == test.end()) {
    ++counts.recorded;
    return record;
  }
  // The tolerance is this call's own copy, so a change here doesn't reach the next case. A case
  // that sets one of the two keeps the file's value for the other.
  if (test.contains("tolerance")) tolerance.absolute = JsonToNumber(test["tolerance"]);
  if (test.contains("rel_tolerance")) tolerance.relative = JsonToNumber(test["rel_tolerance"]);
  Comparison comparison;
  CompareParityJson(record["output"], *expected, "", tolerance, comparison);
  const bool ok = comparison.diffs.empty();
  record["expected"] = *expected;
  record["max_error"] = comparison.max_error;
  record["ok"] = ok;
  // The differences are moved out last, after the verdict has been taken from them.
  if (!ok) record["diffs"] = std::move(comparison.diffs);
  ++(ok ? counts.passed : counts.failed);
  return record;
}

void RunCases(const Run& run, json& result) {
  const json file = ReadCases(run.case_file);
  const CalcParityLot lot = FindLot(run.lot);
  if (!lot) throw std::runtime_error("unknown lot: " + run.lot);

  Tolerance tolerance;
  tolerance.absolute = file.value("tolerance", tolerance.absolute);
  tolerance.relative = file.value("rel_tolerance", tolerance.relative);
  Counts counts;
  json records = json::array();
  if (const auto cases = file.find("cases"); cases != file.end()) {
    for (const json& test : *cases) records.push_back(RunCase(test, lot, tolerance, counts));
  }
  // The counts are stored only once all cases are through. If something throws earlier, the result
  // has none of them and the report shows 0.
  result["passed"] = counts.passed;
  result["failed"] = counts.failed;
  result["recorded"] = counts.recorded;
  result["cases"] = std::move(records);
}

bool WriteResult(const json& result, const std::string& path) {
  // Text that isn't valid UTF-8 gets replacement characters. The strict default would throw here,
  // where the runner no longer catches anything.
  return host::ReplaceFile(path, result.dump(2, ' ', false, json::error_handler_t::replace) + '\n');
}

void Report(const Run& run, const json& result, bool written) {
  const auto count = [&](const char* key) { return std::to_string(result.value(key, std::int64_t{0})); };
  std::string error = result.contains("error") ? " -- " + result["error"].get<std::string>() : "";
  if (!written) error += " -- the result can't be written";
  host::WriteConsole("parity", "lv_calc_parity @: @ passed, @ failed, @ recorded@ -> @",
                     {run.lot, count("passed"), count("failed"), count("recorded"), error, run.output_file});
}

}  // namespace

bool ParseCalcParityOption(int argument_count, const char* const* arguments) {
  // The switch needs three arguments after it, which the bound ensures. The first complete match
  // wins.
  for (int i = 0; i + 3 < argument_count; ++i) {
    const char* const* given = arguments + i;
    if (!given[0] || given[0] != kSwitch || !given[1] || !given[2] || !given[3]) continue;
    pending = {given[1], given[2], given[3]};
    break;
  }
  if (!pending.lot.empty() && host_started) CalcParityRunner();
  // A request that has just been run is no longer pending, so the answer is then false.
  return !pending.lot.empty();
}

bool CalcParityRunner() {
  host_started = true;
  if (pending.lot.empty()) return false;
  // The request is taken out before it runs, so a further call finds nothing to do.
  const Run run = std::exchange(pending, {});

  json result{{"format", 1}, {"lot", run.lot}, {"in", run.case_file}};
  try {
    RunCases(run, result);
  } catch (const std::exception& error) {
    result["error"] = error.what();
  }
  const bool written = WriteResult(result, run.output_file);
  Report(run, result, written);
  // A failed case, an error or an unwritten file marks the program's run as failed, but only the
  // last affects the return value.
  if (!written || result.contains("error") || result.value("failed", 0) > 0) host::ReportFailedRun();
  return written;
}

}  // namespace halvo::parity
