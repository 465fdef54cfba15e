#pragma once

namespace Engine {

/// Finds a function in one of our libraries that programs don't link, because it brings many others along: every start
/// would wait for them. The library is loaded now, and stays. Throws `InvalidOperationException` when it can't be loaded.
///
///     LateFunction<decltype(OpenWindow)>("engine_window", "OpenWindow")("Nimbra");
void* FindLate(const char* library, const char* function);
template <class F>
F* LateFunction(const char* library, const char* function) {
  return reinterpret_cast<F*>(FindLate(library, function));
}

}  // namespace Engine
