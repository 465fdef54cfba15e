/*
 * Gives each save test an app with its own temporary data folder and a running Save service, and
 * stands in for the app's next run by swapping the region provider. What a provider hadn't saved
 * is gone after Restart, so tests that expect values to last go through SaveAndRestart.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/application/app.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "host/services/save/bootstrapper.h"
#include "host/services/save/lm_json_region.h"
#include "support/console_lines.h"
#include "support/console_log.h"

namespace Pivra {

struct Painting {
  REFLECT()
  Engine::Text name;
  int32_t strokes = 0;
  float scale = 1;
};
using PaintingPtr = std::shared_ptr<Painting>;

struct Diary {
  REFLECT()
  PROPERTY int32_t Page() const {
    // Lets a test act in the midst of whatever reads the property, such as a save.
    if (onRead) onRead();
    return 1;
  }
  void SetPage(int32_t) {}
  HIDDEN Engine::Action<> onRead;
};

/// An app with an empty data folder.
struct SaveTest : testing::Test {
  SaveTest() {
    Engine::App::Configure({.data = folder.Path()});
    ConsoleLog::Register();
    Bootstrapper::AddBootstrapper("Save", std::make_shared<Impl::Save::Bootstrapper>());
    // Starts the module now, so that its bootstrapper has run before Restart installs a provider
    // over it.
    Save::Provider();
    Restart();
    // Drops the lines of the setup, so that a test finds only its own.
    console.Take();
  }

  /// From here on everything comes from files, as in the app's next run.
  static std::shared_ptr<Impl::Save::LMJson::LMJsonRegionProvider> Restart() {
    auto provider = std::make_shared<Impl::Save::LMJson::LMJsonRegionProvider>();
    Save::SetInstance(std::shared_ptr<Save::IRegionProvider>(provider));
    return provider;
  }
  static void SaveAndRestart() {
    Forget(Save::Provider()->Save());
    Restart();
  }
  static Save::IRegionPtr Region(const Engine::Text& name = "a") { return Save::Provider()->GetRegion(name); }

  Engine::Text PathOf(std::string_view file) const { return folder / ("appdata/" + std::string(file)); }
  std::string Read(std::string_view file) const { return std::string(ViewOf(Engine::Files::ReadAll(PathOf(file)))); }
  void Write(std::string_view file, std::string_view content) const {
    Engine::Files::CreateParent(PathOf(file));
    Engine::Files::WriteAll(PathOf(file), Engine::BytesOf(content).Span());
  }

  Engine::TemporaryFolder folder;
  ConsoleLines console;
};

}  // namespace Pivra
