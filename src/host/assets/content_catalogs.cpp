#include "host/assets/content_catalogs.h"

#include <fmt/format.h>

#include "engine/content/data_asset.h"
#include "engine/core/console.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;

namespace {
auto& TheCurrent() {
  static auto& current = *new std::shared_ptr<ContentSystem>();
  return current;
}
}  // namespace

void ContentCatalogs::Clear() {
  if (const auto content = Current()) content->ClearLocators();
}
std::shared_ptr<ContentSystem> ContentCatalogs::Current() { return TheCurrent(); }

void ContentCatalogs::StartUp(const Text& name) {
  if (const auto before = std::exchange(TheCurrent(), nullptr)) before->Dispose();
  TheCurrent() = std::make_shared<ContentSystem>(name);
  Console::Info(fmt::format("The content catalogs of {} start.", name));
}

void ContentCatalogs::Destory() {
  const auto ended = std::exchange(TheCurrent(), nullptr);
  if (!ended) return;
  ended->Dispose();
  Console::Info(fmt::format("The content catalogs of {} end.", ended->Name()));
}

void ContentCatalogs::Destory(const Text& name) {
  if (TheCurrent() && TheCurrent()->Name() == name) Destory();
}

ContentOperationPtr ContentCatalogs::LoadContentCatalogWithoutHashAsync(const Text& catalogPath, const Text&) {
  if (!TheCurrent()) throw NullReferenceException("No sub-app has started its content catalogs.");
  return TheCurrent()->LoadCatalogAsync(catalogPath);
}

ResourceLocationPtr ContentCatalogs::LoadResourceLocation(const Text& key, const TypeInfo& type) {
  if (!TheCurrent()) return nullptr;
  auto found = TheCurrent()->Locate(key, &type);
  if (found.empty() && TypeOf<DataAsset>().Accepts(type)) found = TheCurrent()->Locate(key, &TypeOf<DataAsset>());
  return found.empty() ? nullptr : found.front();
}

}  // namespace Lumora::Nimbra::Assets
