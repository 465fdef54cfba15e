#pragma once

#include "engine/tasks/task.h"

namespace Engine {

/// Ends once frames have run for so many seconds. Use it to limit what the code of a game may take: that stands still in the
/// background, and so does this.
///
///     const bool isDone = co_await WhenAny({work, Patience(5)}) == 0;
Task<> Patience(double seconds);

}  // namespace Engine
