#include "host/hotcode/domains/halv_exit_bin.h"

#include "host/hotcode/domains/contract.h"
#include "host/hotcode/domains/halv_util.h"

namespace Brannock {

HalvExitBin::HalvExitBin(const IDomainShellPtr& appDomain)
    : _exitBin(appDomain->GetType(HalvUtil::GetClassFullName("ExitBin"))) {}

void HalvExitBin::Dump() const { Call("Dump"); }
void HalvExitBin::CheckDestroyed() const { Call("CheckDestroyed"); }

void HalvExitBin::Call(std::string_view method) const {
  const Engine::MethodInfo* found = _exitBin ? Contract::FindStatic(_exitBin, method, 0) : nullptr;
  if (found) _exitBin->Invoke(found, {});
}

}  // namespace Brannock
