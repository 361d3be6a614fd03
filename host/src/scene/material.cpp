/*
 * Keeps the set of channels that are switched on and carries it along when a material is copied,
 * written or read.
 */
#include "host/material.h"

#include "host/sequential_file.h"

namespace host {

void Material::SetChannel(int32_t channel, bool on) {
  if (on) {
    channels_.insert(channel);
  } else {
    channels_.erase(channel);
  }
}

void Material::Update() {
  MarkChanged(change::kData);
}

void Material::CopyOwnValues(Node& target) const {
  static_cast<Material&>(target).channels_ = channels_;
}

void Material::WriteOwnValues(SequentialFile& file) const {
  // The count goes first, as ReadOwnValues needs it to know how many channel numbers follow.
  file.Write(static_cast<int64_t>(channels_.size()));
  for (int32_t channel : channels_) file.Write(channel);
}

void Material::ReadOwnValues(SequentialFile& file) {
  channels_.clear();
  for (size_t left = file.ReadCount(); left > 0; --left) channels_.insert(file.Read<int32_t>());
}

}  // namespace host
