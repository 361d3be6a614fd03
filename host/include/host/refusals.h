#pragma once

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

}  // namespace host
