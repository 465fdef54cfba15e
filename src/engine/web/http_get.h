#pragma once

#include <functional>
#include <span>

#include "engine/tasks/cancellation.h"

namespace Engine {

/// Fetches over http or https, on the calling thread, and hands over the body piece by piece. Gives the
/// answer's status, which may be that of a failure. Throws when there is no complete answer, and what
/// `receive` throws.
int32_t HttpGet(const Text& url, const CancelToken& stop, std::function<void(std::span<const uint8_t>)> receive);

}  // namespace Engine
