/*
 * Hands out cancel sources linked to one master token, and ends them.
 */
#include "host/base/global/global_token.h"

#include <vector>

namespace Lumora::Corla {

using namespace Engine;

CancelToken GlobalToken::Master() {
  static auto& masterTokenSrc = *new CancelSource();
  return masterTokenSrc.Token();
}

CancelSource GlobalToken::CreateSource(std::initializer_list<CancelToken> tokens) {
  // `Master` always comes first, so even a call without tokens gives a linked source.
  std::vector<CancelToken> linked{Master()};
  linked.insert(linked.end(), tokens);
  return CancelSource::Linked(linked);
}

void Terminate(const CancelSource& tokenSrc) {
  if (!tokenSrc) return;
  if (!tokenSrc.IsCancellationRequested()) tokenSrc.Cancel();
  tokenSrc.Dispose();
}

}  // namespace Lumora::Corla
