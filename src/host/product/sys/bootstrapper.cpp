/*
 * Installs the performance object first and the device information second, and gives the fonts the
 * latter's language.
 */
#include "host/product/sys/bootstrapper.h"

#include "engine/ui/label.h"
#include "host/product/sys/basic_info.h"
#include "host/product/sys/perf.h"

namespace Pivra::Impl::Sys {

void Bootstrapper::Execute() {
  Perf::SubModuleInit::Execute();
  Info::SubModuleInit::Execute();
}

void Perf::SubModuleInit::Execute() { ::Pivra::Sys::SetInstance(std::make_shared<AndroidPerf>()); }
void Info::SubModuleInit::Execute() {
  const auto info = std::make_shared<BasicInfo>();
  // Comes before the installation, so the fonts' language is settled once `Sys` hands out `info`.
  Engine::Font::Language() = info->Language().View();
  ::Pivra::Sys::SetInstance(info);
}

}  // namespace Pivra::Impl::Sys
