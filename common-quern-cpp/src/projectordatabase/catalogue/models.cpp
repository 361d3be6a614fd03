#include "projectordatabase/catalogue/models.h"

#include <string_view>
#include <utility>

#include "projectordatabase/catalogue/catalogue.h"
#include "projectordatabase/file/database_file.h"
#include "projectordatabase/models/model3d_json.h"

namespace quern {
namespace {

std::string ReadModelText(const ProjectorDatabase& catalogue, const std::string& model_name) {
  const DatabaseConnection database = OpenDatabaseInMemory(catalogue.path);
  if (!database) return {};
  const DatabaseStatement statement = PrepareStatement(
      database.get(),
      "SELECT ModelFile FROM Model3D WHERE Model3DName=? AND FileFormat IN ('json','procedural') LIMIT 1");
  if (!statement) return {};
  sqlite3_bind_text(statement.get(), 1, model_name.data(), static_cast<int>(model_name.size()),
                    SQLITE_STATIC);
  if (sqlite3_step(statement.get()) != SQLITE_ROW) return {};
  return std::string(BytesOf(statement.get(), 0));
}

// The file is closed again before the parsing, which may take a while.
std::unique_ptr<const ParsedModel3D> ParseModel3DJson(const ProjectorDatabase& catalogue,
                                                      const std::string& model_name) {
  return ParseModel3DText(ReadModelText(catalogue, model_name));
}

}  // namespace

const ParsedModel3D* GetModel3D(const ProjectorDatabase& catalogue, const std::string& model_name) {
  if (model_name.empty()) return nullptr;
  Model3DCache& cache = *catalogue.model_cache;
  {
    const std::lock_guard lock(cache.mutex);
    const auto found = cache.models.find(model_name);
    if (found != cache.models.end()) return found->second.get();
  }
  // Read without the lock, so that a large model holds nobody up. Of two threads that read the same model the
  // first one's is kept.
  std::unique_ptr<const ParsedModel3D> model = ParseModel3DJson(catalogue, model_name);
  const std::lock_guard lock(cache.mutex);
  return cache.models.try_emplace(model_name, std::move(model)).first->second.get();
}

bool LoadTextureBlob(const ProjectorDatabase& catalogue, RowId texture_id, TextureBlob& texture) {
  if (texture_id <= 0) return false;
  const DatabaseConnection database = OpenDatabaseInMemory(catalogue.path);
  if (!database) return false;
  const DatabaseStatement statement = PrepareStatement(
      database.get(), "SELECT FileName, MimeType, FileData FROM Texture WHERE IdTexture = ?");
  if (!statement) return false;
  sqlite3_bind_int(statement.get(), 1, texture_id);
  if (sqlite3_step(statement.get()) != SQLITE_ROW) return false;
  const std::string_view data = BytesOf(statement.get(), 2);
  if (data.empty()) return false;
  texture.FileData.assign(data.begin(), data.end());
  texture.FileName = BytesOf(statement.get(), 0);
  texture.MimeType = BytesOf(statement.get(), 1);
  return true;
}

}  // namespace quern
