#include "host/product/sys/bootstrapper.h"

#include "host/product/sys/basic_info.h"
#include "host/product/sys/perf.h"

namespace Pivra::Impl::Sys {

void Bootstrapper::Execute() {
  Perf::SubModuleInit::Execute();
  Info::SubModuleInit::Execute();
}

void Perf::SubModuleInit::Execute() { ::Pivra::Sys::SetInstance(std::make_shared<AndroidPerf>()); }
void Info::SubModuleInit::Execute() { ::Pivra::Sys::SetInstance(std::make_shared<BasicInfo>()); }

}  // namespace Pivra::Impl::Sys
