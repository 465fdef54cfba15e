#pragma once

#include "engine/core/handle.h"
#include "engine/files/stream.h"

namespace Pivra {

inline void Close(Engine::Stream* stream) { stream->Close(); }

/// Closes a stream that is lent out for one piece of work, also when that fails.
using Closing = Engine::Handle<Engine::Stream, &Close>;

}  // namespace Pivra
