// The 3-D models and the textures of a catalogue. They stay in the database file and are read on demand.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "projectordatabase/models/model3d.h"
#include "projectordatabase/records/rows.h"

namespace quern {

struct ProjectorDatabase;

// The models that were read for a catalogue. A name without a usable model is kept as well, as null, so
// that it isn't read again. Entries are never changed or removed.
struct Model3DCache {
  std::mutex mutex;
  std::unordered_map<std::string, std::unique_ptr<const ParsedModel3D>> models;
};

struct TextureBlob {
  std::string FileName;
  std::string MimeType;
  std::vector<std::uint8_t> FileData;
};

// Null when there is no usable model of that name. The first call for a name reads the file and parses; any
// thread may call. The model lives as long as the catalogue.
const ParsedModel3D* GetModel3D(const ProjectorDatabase& catalogue, const std::string& model_name);

// False, with the texture as it was, when the file has no bytes for the id. Every call opens the file: load a
// texture once, not per sample.
bool LoadTextureBlob(const ProjectorDatabase& catalogue, RowId texture_id, TextureBlob& texture);

}  // namespace quern
