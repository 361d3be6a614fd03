#pragma once

#include <utility>

#include "host/registration.h"

namespace host {

// What a test can make the host refuse, to see how the module copes.
enum class Resource {
  kBitmap,
  kAlphaChannel,
  kSaving,
  kCanvas,
  kGradient,
  kRamDiskById,
  kRamDisk,
  kWorldContainer,
  kInput,
  kWindow,
  kList,
  kJob,
  kParallelLoop,
  kCount,
};

// Refuses every request for the resource while it lives.
class Refusal {
 public:
  explicit Refusal(Resource resource);
  ~Refusal();
  Refusal(const Refusal&) = delete;
  Refusal& operator=(const Refusal&) = delete;

 private:
  Resource resource_;
};

// Asked by the host itself before it hands out a resource.
bool IsRefused(Resource resource);

// While one lives, the host refuses to register that id, or to create nodes of that type.
class RegistrationRefusal {
 public:
  explicit RegistrationRefusal(PluginKind kind, int32_t id);
  ~RegistrationRefusal();
  RegistrationRefusal(const RegistrationRefusal&) = delete;
  RegistrationRefusal& operator=(const RegistrationRefusal&) = delete;

 private:
  const std::pair<PluginKind, int32_t> refused_;
};

class CreationRefusal {
 public:
  explicit CreationRefusal(int32_t type);
  ~CreationRefusal();
  CreationRefusal(const CreationRefusal&) = delete;
  CreationRefusal& operator=(const CreationRefusal&) = delete;

 private:
  const int32_t type_;
};

}  // namespace host
