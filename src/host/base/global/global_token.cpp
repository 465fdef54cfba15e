#include "host/base/global/global_token.h"

#include <vector>

namespace Lumora::Corla {

using namespace Engine;

CancelSource GlobalToken::CreateSource(std::initializer_list<CancelToken> tokens) {
  static auto& masterTokenSrc = *new CancelSource();
  std::vector<CancelToken> linked{masterTokenSrc.Token()};
  linked.insert(linked.end(), tokens);
  return CancelSource::Linked(linked);
}

void Terminate(const CancelSource& tokenSrc) {
  if (!tokenSrc) return;
  if (!tokenSrc.IsCancellationRequested()) tokenSrc.Cancel();
  tokenSrc.Dispose();
}

}  // namespace Lumora::Corla
