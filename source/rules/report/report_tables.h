// What the report's tables say. Figures have a decimal comma.
#pragma once

#include <string>
#include <vector>

#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"

namespace halvo {

struct TableColumn {
  std::string group = {};  // stands over neighbours that share it
  std::string head = {};
  bool is_text = false;  // wraps and stands left; figures stand right
};

struct TableCell {
  std::string text = {};
  bool alert = false;  // in red
};

struct TableRow {
  enum Kind {
    kPlain,
    kMachine,  // one machine of the rig above
    kNote,     // one text over all columns, about the row above
    kTotal,
  };
  Kind kind = kPlain;
  std::vector<TableCell> cells = {};
};

struct ReportTable {
  std::string title = {};
  std::vector<TableColumn> columns = {};
  std::vector<TableRow> rows = {};
  std::vector<std::string> legend = {};  // below the table
};

ReportTable MakeReportTable(const ReportBlock& block, const ReportScene& scene);

// As the editor's menu names them.
std::string TableSourceName(TableSource source);

}  // namespace halvo
