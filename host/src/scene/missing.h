// Stand-ins for what a missing plug-in wrote into a scene file. They keep it for the next save.
#pragma once

#include <vector>

#include "host/plugin.h"
#include "host/sequential_file.h"

namespace host {

// Takes in a file's values uninterpreted on Read, along with their level, and gives them back
// unchanged on Write. MissingPlugin does this for a node's plug-in, MissingData for a custom
// value, where it also remembers the type it stands for.
class MissingPlugin final : public NodePlugin {
 public:
  int Level() const { return level_; }
  bool Read(SequentialFile& file, int level) override {
    level_ = level;
    values_ = file.Values();
    return true;
  }
  bool Write(SequentialFile& file) const override {
    file = SequentialFile(values_);
    return true;
  }
  bool CopyTo(NodePlugin& target) const override {
    // A target of another class is left as it is, and the answer is still true.
    if (auto* other = dynamic_cast<MissingPlugin*>(&target)) *other = *this;
    return true;
  }

 private:
  int level_ = 0;
  std::vector<Value> values_;
};

class MissingData final : public CustomData {
 public:
  explicit MissingData(int type) : type_(type) {}
  int TypeId() const override { return type_; }
  int Level() const { return level_; }
  int Compare(const CustomData& other) const override {
    const auto* missing = dynamic_cast<const MissingData*>(&other);
    // Tells only equal (0) from different (1), so the result can't be used for sorting. Type and
    // level are not compared.
    return missing && missing->values_ == values_ ? 0 : 1;
  }
  bool Write(SequentialFile& file) const override {
    // Replaces the whole file object, including what was written to it before.
    file = SequentialFile(values_);
    return true;
  }
  bool Read(SequentialFile& file, int level) override {
    level_ = level;
    values_ = file.Values();
    return true;
  }

 private:
  int type_;
  int level_ = 0;
  std::vector<Value> values_;
};

}  // namespace host
