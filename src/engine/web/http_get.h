#pragma once

#include <functional>
#include <span>

#include "engine/tasks/cancellation.h"

namespace Engine {

/// Takes a body, piece by piece.
using Receiver = std::function<void(std::span<const uint8_t>)>;

/// Fetches over http or https, on the calling thread. Gives the answer's status, which may be that of a failure. Throws
/// when there is no complete answer, and what `receive` throws.
int32_t HttpGet(const Text& url, const Receiver& receive, const CancelToken& stop);

}  // namespace Engine
