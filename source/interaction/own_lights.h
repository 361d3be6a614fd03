// Who of a document's projectors keeps a light of its own: those that the user selected last.
#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "host/document.h"

namespace halvo {

class OwnLights {
 public:
  // True when something in the document changed.
  bool AssignLightBudget(host::Document& document, std::span<host::Object* const> projectors);
  void ForgetSelection() {
    selected_.clear();
    stamps_.clear();
  }

 private:
  void StampSelected(std::span<host::Object* const> projectors);
  bool TurnOffTransparency(host::Document& document);

  // By Node::Id(), at the last run.
  std::unordered_set<std::uint64_t> selected_;
  std::unordered_map<std::uint64_t, std::int32_t> stamps_;
  bool told_user_ = false;
};

}  // namespace halvo
