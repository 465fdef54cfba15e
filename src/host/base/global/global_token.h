#pragma once

#include "engine/tasks/cancellation.h"

namespace Lumora::Corla {

/// The cancellation of the whole app, which all long work hangs on.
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

/// Cancels the source, unless that has happened, and lets go of what it is linked to. None is ignored.
void Terminate(const Engine::CancelSource& tokenSrc);

}  // namespace Lumora::Corla
