#pragma once

#include "host/document.h"

namespace host {

struct Document::UndoRecord {
  UndoType type;
  Marker node;
  uint32_t bits = 0;
  // As it was. Nodes that can't be copied (scene hooks, render settings) only have their data.
  std::unique_ptr<Node> before = {};
  Container data = Container();
};

struct Document::UndoStep {
  std::vector<UndoRecord> records;
};

}  // namespace host
