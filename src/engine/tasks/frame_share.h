#pragma once

#include <functional>

#include "engine/tasks/task.h"

/// Work on the main thread that must not hold up a frame, such as making what was loaded.
///
///     co_await FrameShare::Run([texture] { return texture->SendStrip(); });
namespace Engine::FrameShare {

constexpr double kUsual = 0.004;  ///< In seconds.

/// Calls `step` again and again, until it returns false. All work of this kind together takes about `seconds` of each frame;
/// what is left goes on in the next one. An error of `step` ends the task.
Task<> Run(std::function<bool()> step, double seconds = kUsual);

}  // namespace Engine::FrameShare
