/*
 * Lets sub-app managers load and remove content catalogs through their own interface, with plain
 * yes or no answers instead of the kit's catalog objects.
 */
#pragma once

#include "host/subapps/managers/content_catalogs.h"

namespace Lumora::Nimbra::Assets {

/// `CatalogKit` as sub-app managers use it.
class SubAppCatalogs : public ::App::Main::IContentCatalogs {
 public:
  Engine::Task<bool> Load(Text path, Text subAppId, Text root) override;
  Engine::Task<bool> LoadSub(Text path, Text subAppId, Text identifier, Text root) override;
  bool Remove(const Text& subAppId) override;
  bool RemoveSub(const Text& subAppId, const Text& identifier) override;
};

}  // namespace Lumora::Nimbra::Assets
