/*
 * Passes the catalog calls of sub-app managers on to `CatalogKit`. On loading,
 * `SubAppPlaces::RootsOf` turns the sub-app's id and root into the places that the kit is given.
 */
#include "host/assets/sub_app_catalogs.h"

#include "host/assets/catalog_kit.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;
using ::App::Main::SubAppPlaces;

Task<bool> SubAppCatalogs::Load(Text path, Text subAppId, Text root) {
  // The caller learns only whether there is a catalog: null becomes false.
  co_return co_await CatalogKit::LoadCatalogAsync(path, subAppId, SubAppPlaces::RootsOf(subAppId, root)) != nullptr;
}
Task<bool> SubAppCatalogs::LoadSub(Text path, Text subAppId, Text identifier, Text root) {
  co_return co_await CatalogKit::LoadSubCatalogAsync(
      path, subAppId, identifier, SubAppPlaces::RootsOf(subAppId, root)) != nullptr;
}
bool SubAppCatalogs::Remove(const Text& subAppId) { return CatalogKit::RemoveCatalog(subAppId); }
bool SubAppCatalogs::RemoveSub(const Text& subAppId, const Text& identifier) {
  return CatalogKit::RemoveSubCatalog(subAppId, identifier);
}

}  // namespace Lumora::Nimbra::Assets
