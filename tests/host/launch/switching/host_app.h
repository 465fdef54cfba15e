/*
 * Gives tests a product app whose sub-apps are put together in memory, without a loader. Made
 * builds one from an id and the keys of its entries; Enter does the same and makes it the current
 * one, so that a test can then drive its stages by hand.
 */
#pragma once

#include "host/lifecycle/sub_app_system.h"
#include "host/product/product_app.h"
#include "host/scenes/bootstrapper.h"
#include "host/services/cast/bootstrapper.h"

namespace App::Main {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;
using Switch = Pivra::Scene;

/// The app beside its shell, with sub-apps that the test makes.
class HostApp : public Lumora::Nimbra::Product::ProductApp {
 protected:
  HostApp() {
    // The base class is built first, so these bootstrappers join an app that already stands.
    Pivra::Bootstrapper::AddBootstrapper("Scene", std::make_shared<Pivra::Impl::Scene::Bootstrapper>());
    Pivra::Bootstrapper::AddBootstrapper("Cast", std::make_shared<Pivra::Impl::Cast::Bootstrapper>());
  }

  /// Its entries have these keys.
  static SubAppPtr Made(const Text& id, std::initializer_list<const char*> entries = {}) {
    auto arguments = std::make_shared<SubAppLaunchArgs>();
    std::vector<SubAppEntryDataPtr> all;
    for (const char* key : entries) {
      all.push_back(std::make_shared<SubAppEntryData>());
      all.back()->resKey = key;
    }
    arguments->Entries = Array<SubAppEntryDataPtr>(all);
    return std::make_shared<SubApp>(id, SubAppLaunchMode::Single, arguments, nullptr);
  }
  /// It becomes the current one.
  static SubAppPtr Enter(const Text& id, std::initializer_list<const char*> entries = {}) {
    // The caller gets what the system now holds as current, read back after the change.
    SubAppSystem::SetCurrentSubApp(Made(id, entries));
    return SubAppSystem::CurrentSubApp();
  }
};

}  // namespace App::Main
