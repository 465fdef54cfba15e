/*
 * Holds the one installed options service, which a later Install replaces.
 */
#include "host/diagnostics/panel/option.h"

namespace Lumora::Nimbra::Debugging {

namespace {

std::shared_ptr<IOptionsService>& Installed() {
  // Never destroyed, so it can still be asked while other statics are torn down.
  static auto& service = *new std::shared_ptr<IOptionsService>();
  return service;
}

}  // namespace

void IOptionsService::Install(std::shared_ptr<IOptionsService> service) { Installed() = std::move(service); }
std::shared_ptr<IOptionsService> IOptionsService::Current() { return Installed(); }

}  // namespace Lumora::Nimbra::Debugging
