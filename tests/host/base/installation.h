#pragma once

#include "engine/application/app.h"
#include "engine/files/temporary_folder.h"
#include "host/base/package/kelvane_loader.h"
#include "support/make_archive.h"

/// An installed app: a folder of package files, and the app pointed at it.
///
///     Installation app;
///     app.Install("base.apk", {{"assets/corla.cfg", "[app]"}});
struct Installation {
  explicit Installation(bool isDebugBuild = false) {
    Engine::App::Configure({.package = folder / "base.apk", .data = folder / "data", .isDebugBuild = isDebugBuild});
  }
  void Install(std::string_view name, std::initializer_list<std::pair<Engine::Text, Engine::Text>> entries) {
    Engine::MakeArchive(folder / name, entries);
    Lumora::Corla::KelvaneLoader::ReInitialize();
  }

  Engine::TemporaryFolder folder;
};
