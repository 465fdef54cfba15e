#pragma once

#include "engine/content/content_system.h"

namespace Lumora::Nimbra::Assets {

/// The content system of the running sub-app, which knows the catalogs that `CatalogKit` loads.
class ContentCatalogs {
  REFLECT()
 public:
  using Text = Engine::Text;

  /// Ends the current one, and with it all catalogs and scenes that it loaded.
  static void StartUp(const Text& name);
  static void Destory();
  /// Only when it is this sub-app's: of two that run side by side, the other one has started one of its own since.
  static void Destory(const Text& name);
  PROPERTY static std::shared_ptr<Engine::ContentSystem> Current();  ///< None before the first `StartUp`.

  static void Clear();  ///< Forgets all catalogs of the current one.

  /// Gives the catalog's `ContentLocator`. Release the operation; the catalog stays.
  static Engine::ContentOperationPtr LoadContentCatalogWithoutHashAsync(const Text& catalogPath,
                                                                        const Text& providerSuffix = nullptr);
  /// One location of the key that a `type` can be loaded from, or none. Catalogs don't know the classes of hot code, so a
  /// data asset of such a class is found as well.
  static Engine::ResourceLocationPtr LoadResourceLocation(const Text& key, const Engine::TypeInfo& type);
};

}  // namespace Lumora::Nimbra::Assets
