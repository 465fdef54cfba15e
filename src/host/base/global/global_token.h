#pragma once

#include "engine/tasks/cancellation.h"

namespace Lumora::Corla {

/// The token that is cancelled when the app ends. All long work should end with it.
///
///     _source = GlobalToken::CreateSource({token});
///     co_await Download(url, _source.Token());
///     Terminate(_source);
class GlobalToken {
  REFLECT()
 public:
  /// Fires with the app's, with any of `tokens`, or by itself. Its owner ends it with `Terminate`.
  HIDDEN static Engine::CancelSource CreateSource(std::initializer_list<Engine::CancelToken> tokens = {});
  PROPERTY static Engine::CancelToken Master();
};

/// Cancels a source, if that hasn't happened yet, and disposes it. Does nothing for none.
void Terminate(const Engine::CancelSource& tokenSrc);

}  // namespace Lumora::Corla
