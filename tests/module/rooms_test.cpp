// The folders of the sources have an order, and includes keep to it.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "paths.h"

namespace fs = std::filesystem;

namespace {

const fs::path kSources = fs::path(HALVO_SOURCE_DIR) / "source";

// Rows are numbered from the top, and a folder may include only from rows with a smaller number.
// Brackets are kept by top folder, so engine/lens and its neighbours under engine share one set.
struct Rooms {
  std::map<std::string, int> row;                     // by folder
  std::map<std::string, std::set<std::string>> uses;  // by top folder, with what those use in turn
};

std::string TopOf(const std::string& folder) {
  // Without a slash find gives npos, and substr then returns the whole name.
  return folder.substr(0, folder.find('/'));
}

Rooms ReadRooms() {
  Rooms rooms;
  std::ifstream readme(kSources / "README.md");
  // A row needs folders in backquotes in its first cell, so the heading and the dividing line do
  // not match. The brackets may be missing, which leaves the second cell empty.
  const std::regex row(R"(\| (`.*`) \| (?:\[(.*)\])? ?\| .*)"), folder("`([^`]+)/`"), name("[a-z_]+");
  int number = 0;
  for (std::string line; std::getline(readme, line);) {
    std::smatch cells;
    if (!std::regex_match(line, cells, row)) continue;
    const std::string folders = cells[1], brackets = cells[2];
    // Folders named in one row share its number, so they may not include each other.
    ++number;
    for (std::sregex_iterator it(folders.begin(), folders.end(), folder), end; it != end; ++it) {
      rooms.row[(*it)[1]] = number;
      std::set<std::string>& uses = rooms.uses[TopOf((*it)[1])];
      for (std::sregex_iterator use(brackets.begin(), brackets.end(), name); use != end; ++use) {
        uses.insert(use->str());
        // Merge takes elements out of its source, hence the copy. What a used folder uses in turn
        // is known only if its row was read before, so this relies on the table's order.
        uses.merge(std::set(rooms.uses[use->str()]));
      }
    }
  }
  return rooms;
}

// What the include breaks, or nothing.
std::string Objection(const Rooms& rooms, const std::string& from, const std::string& to) {
  if (!rooms.row.contains(from)) return "its folder has no row in the table";
  if (from == to) return {};
  // These two have no rows, so the order cannot be checked for them, but they still have to be in
  // the brackets.
  const bool outside = to == "host" || to == "catalogue";
  if (!outside && !rooms.row.contains(to)) return "no folder of the table";
  if (TopOf(from) != TopOf(to) && !rooms.uses.at(TopOf(from)).contains(TopOf(to)))
    return "not in its brackets";
  // Equal numbers are refused too; the case of one and the same folder has already returned.
  if (!outside && rooms.row.at(to) >= rooms.row.at(from)) return "it stands below in the table";
  return {};
}

std::string FolderOfInclude(const std::string& path) {
  // Headers below these three folders count as one room, whatever their depth. Others keep their
  // own folder: host/clock.h gives "host".
  for (const char* folder : {"projectordatabase/", "networkconfig/", "text/"})
    if (path.starts_with(folder)) return "catalogue";
  return fs::path(path).parent_path().string();
}

TEST(Rooms, NoIncludeRunsUp) {
  const Rooms rooms = ReadRooms();
  // A table that cannot be read gives no rows; this stops the test with a plain reason before
  // every include is objected to.
  ASSERT_GT(rooms.row.size(), 10u);
  const std::regex include(R"re(#include "([^"]+)")re");
  int includes = 0;
  for (const auto& entry : fs::recursive_directory_iterator(kSources)) {
    const fs::path file = fs::relative(entry.path(), kSources);
    // Files directly in the source folder belong to no room and are skipped.
    if (!entry.is_regular_file() || !file.has_parent_path()) continue;
    std::ifstream text(entry.path());
    for (std::string line; std::getline(text, line);) {
      std::smatch found;
      if (!std::regex_search(line, found, include)) continue;
      ++includes;
      EXPECT_EQ(Objection(rooms, file.parent_path().string(), FolderOfInclude(found[1])), "")
          << file << " includes " << found[1];
    }
  }
  // Guards against passing because nothing was found to check.
  EXPECT_GT(includes, 100);
}

TEST(Rooms, AnIncludeThatRunsUpIsRefused) {
  const Rooms rooms = ReadRooms();
  EXPECT_NE(Objection(rooms, "engine/lens", "rules/model"), "");
  EXPECT_NE(Objection(rooms, "rules/projector", "host"), "");
  // Both share a top folder, so the brackets do not apply and the order of rows alone decides; the
  // reverse below is allowed.
  EXPECT_NE(Objection(rooms, "projector/state", "projector/view"), "");
  EXPECT_EQ(Objection(rooms, "projector/view", "projector/state"), "");
}

}  // namespace
