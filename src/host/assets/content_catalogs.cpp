/*
 * Keeps the content systems in a list that works like a stack: calls without a name go to the last
 * one. `StartUp` replaces the last, `StartUpBeside` adds one after it, and `Destory` with a name
 * can take one out of the middle. A system leaves the list before it's disposed, so code that runs
 * during the disposal doesn't get it from `Current`. Without a system, loading a catalog throws,
 * while looking up a location gives none.
 */
#include "host/assets/content_catalogs.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/content/hot_classes.h"
#include "engine/core/console.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;

namespace {

using Systems = std::vector<std::shared_ptr<ContentSystem>>;

/// The systems of all sub-apps that run beside each other. The last one is current.
Systems& All() {
  static auto& systems = *new Systems();
  return systems;
}

// If two systems have the same name, this finds the older one.
Systems::iterator Find(const Text& name) {
  return std::ranges::find(All(), name, [](const auto& system) { return system->Name(); });
}

void End(Systems::iterator place) {
  // This pointer keeps the system alive for `Dispose` and `Name` once the list has dropped it.
  // `place` is no longer valid after the erase.
  const auto ended = *place;
  All().erase(place);
  ended->Dispose();
  Console::Info(fmt::format("The content catalogs of {} end.", ended->Name()));
}

}  // namespace

void ContentCatalogs::Clear() {
  if (const auto content = Current()) content->ClearLocators();
}
void ContentCatalogs::Clear(const Text& name) {
  if (const auto found = Find(name); found != All().end()) (*found)->ClearLocators();
}
std::shared_ptr<ContentSystem> ContentCatalogs::Current() { return All().empty() ? nullptr : All().back(); }

void ContentCatalogs::StartUp(const Text& name) {
  if (const auto before = Current()) {
    // Only the last system ends here; those that run beside it stay.
    All().pop_back();
    before->Dispose();
  }
  StartUpBeside(name);
}

void ContentCatalogs::StartUpBeside(const Text& name) {
  All().push_back(std::make_shared<ContentSystem>(name));
  Console::Info(fmt::format("The content catalogs of {} start.", name));
}

void ContentCatalogs::Destory() {
  if (!All().empty()) End(std::prev(All().end()));
}

void ContentCatalogs::Destory(const Text& name) {
  if (const auto found = Find(name); found != All().end()) End(found);
}

ContentOperationPtr ContentCatalogs::LoadContentCatalogWithoutHashAsync(const Text& catalogPath, const Text&) {
  if (!Current()) throw NullReferenceException("No sub-app has started its content catalogs.");
  return Current()->LoadCatalogAsync(catalogPath);
}

ResourceLocationPtr ContentCatalogs::LoadResourceLocation(const Text& key, const TypeInfo& type) {
  if (!Current()) return nullptr;
  const auto found = Current()->Locate(key, &HotClasses::HostTypeOf(type));
  return found.empty() ? nullptr : found.front();
}

}  // namespace Lumora::Nimbra::Assets
