#pragma once

#include <filesystem>

#include "engine/content/asset_archive.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "support/make_archive.h"

/// An app package with the assets that ship with the app, but for their pictures, and with files of the test.
class BuiltInPackage {
 public:
  explicit BuiltInPackage(std::vector<std::pair<Engine::Text, Engine::Text>> files = {}) {
    const std::filesystem::path sources = "content/builtin";
    for (const auto& file : std::filesystem::recursive_directory_iterator(sources)) {
      if (!file.is_regular_file() || file.path().extension() == ".svg") continue;
      const std::string name = "assets/builtin/" + std::filesystem::relative(file.path(), sources).string();
      files.emplace_back(name, Engine::ViewOf(Engine::Files::ReadAll(file.path().string())));
    }
    Engine::MakeArchive(_folder / "base.apk", files);
    Engine::AssetArchives::SetPackage(_folder / "base.apk");
  }
  ~BuiltInPackage() { Engine::AssetArchives::SetPackage(nullptr); }
  Engine::Text Path() const { return _folder / "base.apk"; }

 private:
  Engine::TemporaryFolder _folder;
};
