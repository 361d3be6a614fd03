// Who of a document's projectors keeps a light of its own: those that the user selected last.
#pragma once

#include <cstdint>
#include <span>
#include <unordered_set>

#include "host/document.h"

namespace halvo {

class OwnLights {
 public:
  // True when something in the document changed.
  bool AssignLightBudget(host::Document& document, std::span<host::Object* const> projectors);
  void ForgetSelection() { selected_.clear(); }

 private:
  void StampSelected(std::span<host::Object* const> projectors);
  bool TurnOffTransparency(host::Document& document);

  std::unordered_set<std::uint64_t> selected_;  // at the last run
  bool told_user_ = false;
};

}  // namespace halvo
