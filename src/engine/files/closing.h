#pragma once

#include "engine/core/handle.h"
#include "engine/files/stream.h"

namespace Engine {

inline void Close(Stream* stream) { stream->Close(); }

/// Closes a stream at the end of a scope, even when the work there fails.
using Closing = Handle<Stream, &Close>;

}  // namespace Engine
