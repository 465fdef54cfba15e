/*
 * Keeps the process's one registry of content catalogs, which `Install` replaces and `Require`
 * hands out, throwing while there is none.
 */
#include "host/subapps/managers/content_catalogs.h"

namespace App::Main {

namespace {
// Not freed, so code that runs at exit can still use it.
auto& Installed() {
  static auto& installed = *new std::shared_ptr<IContentCatalogs>();
  return installed;
}
}  // namespace

void IContentCatalogs::Install(std::shared_ptr<IContentCatalogs> catalogs) { Installed() = std::move(catalogs); }

std::shared_ptr<IContentCatalogs> IContentCatalogs::Require() {
  if (!Installed()) throw Engine::InvalidOperationException("There is no registry of content catalogs.");
  return Installed();
}

}  // namespace App::Main
