#include "host/hotcode/domains/halv_domain.h"

namespace Brannock {

using namespace Engine;

void HalvDomainLoadInfo::OnCompleted(Action<> continuation) const {
  if (!continuation) return;
  if (_done) continuation();
  else _onComplete += std::move(continuation);
}

void HalvDomainLoadInfo::Finish(HalvDomainPtr domain, Text errorMessage) {
  const auto alive = shared_from_this();
  _domain = std::move(domain);
  _errorMessage = std::move(errorMessage);
  _done = true;
  if (const auto waiting = _onComplete.Take()) {
    for (const Action<>& continuation : *waiting) {
      if (continuation.IsAlive()) Guarded(continuation);
    }
  }
}

}  // namespace Brannock
