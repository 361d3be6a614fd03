#include "parity/projector/manager_lot.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <stdexcept>

namespace halvo::parity {
namespace {

using nlohmann::json;

TEST(ManagerLot, AnswersByName) {
  struct Case {
    const char* operation;
    const char* input;
    const char* output;
  };
  const Case cases[] = {
      {"CountManager", R"({"states": [[true, true, false], [true, true, true], [false, true, false]]})",
       R"({"live": 1, "total": 3, "all_cut": false})"},
      {"CountManager", R"({"states": []})", R"({"live": 0, "total": 0, "all_cut": true})"},
      {"ManagerCutAllTarget", R"({"states": []})", R"({"value": true})"},
      {"ManagerCutAllTarget", R"({"states": [[true, true, true]]})", R"({"value": true})"},
      {"ManagerCutAllTarget", R"({"states": [[true, true, false]]})", R"({"value": false})"},
      {"SwitchToggleTarget", R"({"switch_on": [true, true]})", R"({"value": false})"},
      {"SwitchToggleTarget", R"({"switch_on": [true, false]})", R"({"value": true})"},
      {"SwitchToggleTarget", R"({"switch_on": []})", R"({"value": false})"},
      {"GroupTriState", R"({"on": 0, "count": 0})", R"({"tri": "None"})"},
      {"GroupTriState", R"({"on": 3, "count": 3})", R"({"tri": "All"})"},
      {"GroupTriState", R"({"on": 1, "count": 3})", R"({"tri": "Mixed"})"},
      {"GroupTriStates", R"({"members": [[false, true, false], [true, true, false]]})",
       R"({"active": "Mixed", "lamp": "Mixed"})"},
      {"GroupTriStates", R"({"members": [[true, false, false], [true, false, false]]})",
       R"({"active": "All", "lamp": "None"})"},
      {"GroupTriStates", R"({"members": []})", R"({"active": "None", "lamp": "None"})"},
      {"PruneEmptyGroups", R"({"table": [["A", true], ["B", false]], "member_groups": ["A"]})",
       R"({"table": [["A", true]]})"},
      {"ReconcileGroups", R"({"table": [["A", true]], "member_groups": ["B"]})",
       R"({"table": [["A", true], ["B", false]]})"},
      {"AddGroup", R"({"table": [], "name": "A"})", R"({"table": [["A", false]]})"},
      {"RenameGroup", R"({"table": [["A", false]], "old": "A", "new": "B"})", R"({"table": [["B", false]]})"},
      {"DeleteGroup", R"({"table": [["A", false]], "name": "A"})", R"({"table": []})"},
      {"MoveGroup", R"({"table": [["A", false], ["B", false]], "name": "A", "delta": 1})",
       R"({"table": [["B", false], ["A", false]]})"},
      {"MoveGroup", R"({"table": [["A", false], ["B", false]], "name": "A", "delta": 2})",
       R"({"table": [["A", false], ["B", false]]})"},
      {"ToggleGroupCollapsed", R"({"table": [["A", false]], "name": "A"})", R"({"table": [["A", true]]})"},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(RunManagerLotCase(c.operation, json::parse(c.input)), json::parse(c.output))
        << c.operation << c.input;
  }
}

TEST(ManagerLot, SaysWhatItCannotRead) {
  const auto error = [](const char* operation, const json& input) -> std::string {
    try {
      RunManagerLotCase(operation, input);
    } catch (const std::runtime_error& e) {
      return e.what();
    }
    return "none";
  };
  EXPECT_EQ(error("addgroup", {{"table", json::array()}}), "manager: no L16 function addgroup");
  EXPECT_THROW(RunManagerLotCase("addgroup", json::object()), json::out_of_range);
  EXPECT_THROW(RunManagerLotCase("CountManager", {{"states", {{1, 0, 0}}}}), json::type_error);
  EXPECT_THROW(RunManagerLotCase("CountManager", {{"states", nullptr}}), json::type_error);
  EXPECT_THROW(RunManagerLotCase("AddGroup", {{"table", nullptr}, {"name", "A"}}), json::type_error);
}

}  // namespace
}  // namespace halvo::parity
