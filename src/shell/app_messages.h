#pragma once

#include "engine/native/native.h"
#include "engine/tasks/timers.h"

/// Messages from the shell to the app. One object of the app receives them all.
namespace Shell::AppMessages {

inline constexpr const char* kReceiver = "NativePluginEventHandler";
/// In seconds. What this device doesn't have, such as an ad, is over after it: callers expect no answer before their call
/// returns.
inline constexpr double kMoment = 0.3;

inline void Send(const char* message, Engine::Text data = nullptr) {
  Engine::Native::Send(kReceiver, message, std::move(data));
}
inline void SendAfter(double seconds, const char* message, Engine::Text data = nullptr) {
  Engine::Timers::Start(seconds, [message, data = std::move(data)] { Send(message, data); });
}

}  // namespace Shell::AppMessages
