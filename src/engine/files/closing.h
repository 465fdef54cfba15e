#pragma once

#include "engine/core/handle.h"
#include "engine/files/stream.h"

namespace Engine {

inline void Close(Stream* stream) { stream->Close(); }

/// Closes a stream that is lent out for one piece of work, also when that fails.
using Closing = Handle<Stream, &Close>;

}  // namespace Engine
