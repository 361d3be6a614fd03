/*
 * Counts the living Refusal objects of each resource, which stays refused until the last of them
 * is gone, so refusals may overlap, also between threads.
 */
#include "headless/refusals.h"

#include <array>
#include <atomic>

namespace host {
namespace {

std::atomic<int>& Count(Resource resource) {
  static std::array<std::atomic<int>, static_cast<int>(Resource::kCount)> counts;
  return counts[static_cast<int>(resource)];
}

}  // namespace

Refusal::Refusal(Resource resource) : resource_(resource) {
  ++Count(resource_);
}
Refusal::~Refusal() {
  --Count(resource_);
}
bool IsRefused(Resource resource) {
  return Count(resource) > 0;
}

}  // namespace host
