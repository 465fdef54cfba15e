#pragma once

#include "engine/tasks/cancellation.h"

namespace Lumora::Corla {

/// Links all long work to one token, so that it could be ended in one place. Nothing cancels that token so far.
///
///     _source = GlobalToken::CreateSource({token});
///     co_await Download(url, _source.Token());
///     Terminate(_source);
class GlobalToken {
  REFLECT()
 public:
  /// A source that is cancelled with `Master`, with any of `tokens`, or by itself. Its owner ends it with `Terminate`.
  HIDDEN static Engine::CancelSource CreateSource(std::initializer_list<Engine::CancelToken> tokens = {});
  PROPERTY static Engine::CancelToken Master();
};

/// Cancels a source, if that hasn't happened yet, and disposes it. Does nothing for none.
void Terminate(const Engine::CancelSource& tokenSrc);

}  // namespace Lumora::Corla
