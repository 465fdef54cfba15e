#pragma once

#include "engine/content/content_system.h"

namespace Lumora::Nimbra::Assets {

/// The content system of the running sub-app, which knows the catalogs that `CatalogKit` loads.
class ContentCatalogs {
  REFLECT()
 public:
  using Text = Engine::Text;

  /// Starts a system for a sub-app. The one before it ends, with its catalogs.
  static void StartUp(const Text& name);
  /// Starts a system for a sub-app that runs beside the present one. When it ends, the one before is current again.
  HIDDEN static void StartUpBeside(const Text& name);
  static void Destory();
  static void Destory(const Text& name);  ///< Ends the system of this sub-app, if there is one.
  PROPERTY static std::shared_ptr<Engine::ContentSystem> Current();  ///< None before the first `StartUp`.

  static void Clear();                         ///< Forgets all catalogs of the current system.
  HIDDEN static void Clear(const Text& name);  ///< The same for the system of this sub-app, if there is one.

  /// Gives the catalog's `ContentLocator`. Release the operation; the catalog stays.
  static Engine::ContentOperationPtr LoadContentCatalogWithoutHashAsync(const Text& catalogPath,
                                                                        const Text& providerSuffix = nullptr);
  /// One location of the key that a `type` can be loaded from, or none. Catalogs don't know the classes of hot code, so a
  /// data asset of such a class is found as well.
  static Engine::ResourceLocationPtr LoadResourceLocation(const Text& key, const Engine::TypeInfo& type);
};

}  // namespace Lumora::Nimbra::Assets
