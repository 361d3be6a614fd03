/*
 * Checks the parts of a catalogue that are fetched from the file on demand, models by name and
 * textures by id. The catalogues here are only given a path and are never loaded, so each first
 * request has to open the file itself. Models are then kept in the catalogue's cache, misses
 * included.
 */
#include "projectordatabase/catalogue/models.h"

#include <gtest/gtest.h>

#include "catalogue/sample_database.h"
#include "projectordatabase/catalogue/catalogue.h"

namespace quern {
namespace {

TEST(Models, ComeFromAnyFormOfTheFile) {
  const TemporaryFolder folder;
  SetDatabaseKey(kTestKey, kTestIv);
  WriteFile(folder / "encrypted", Encrypted(Packed(ReadBytes(kSampleDatabase))));
  for (const std::filesystem::path& path : {kSampleDatabase, folder / "encrypted"}) {
    const ProjectorDatabase catalogue(path);
    const ParsedModel3D* mesh = GetModel3D(catalogue, "Helio body");
    ASSERT_NE(mesh, nullptr) << path;
    EXPECT_FALSE(mesh->faces.empty());
    // The same pointer, so the second request was answered from the cache.
    EXPECT_EQ(GetModel3D(catalogue, "Helio body"), mesh);
    ASSERT_NE(GetModel3D(catalogue, "Lyra lens"), nullptr);
    EXPECT_TRUE(GetModel3D(catalogue, "Lyra lens")->procedural);
  }
  ClearDatabaseKey();
}

TEST(Models, ANameWithoutModelIsLookedUpOnce) {
  const TemporaryFolder folder;
  const std::filesystem::path file = folder / "late.db";
  const ProjectorDatabase catalogue(file);
  EXPECT_EQ(GetModel3D(catalogue, "Helio body"), nullptr);
  std::filesystem::copy_file(kSampleDatabase, file);
  // The miss from before the file existed is remembered. Another name still reaches the file, and
  // the empty name is not stored, which leaves two entries.
  EXPECT_EQ(GetModel3D(catalogue, "Helio body"), nullptr);
  EXPECT_NE(GetModel3D(catalogue, "Orion body"), nullptr);
  EXPECT_EQ(GetModel3D(catalogue, ""), nullptr);
  EXPECT_EQ(catalogue.model_cache->models.size(), 2u);
}

TEST(Textures, AreFilledOnlyWhenTheyAreThere) {
  const ProjectorDatabase catalogue(kSampleDatabase);
  TextureBlob texture;
  texture.FileName = "before";
  // A failed request must not touch the caller's texture.
  for (const RowId id : {-1, 0, 99}) EXPECT_FALSE(LoadTextureBlob(catalogue, id, texture)) << id;
  EXPECT_EQ(texture.FileName, "before");
  ASSERT_TRUE(LoadTextureBlob(catalogue, 1, texture));
  EXPECT_EQ(texture.FileName, "painted_metal.png");
  EXPECT_EQ(texture.MimeType, "image/png");
  // A PNG file begins with a byte that is not text, followed by these three letters.
  EXPECT_EQ(std::string(texture.FileData.begin() + 1, texture.FileData.begin() + 4), "PNG");
}

}  // namespace
}  // namespace quern
