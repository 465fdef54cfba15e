#pragma once

/// Ends the program, in every build, when something is false that the code leans on. It is for mistakes of our own: what
/// callers or outside data may get wrong throws an exception instead.
///
///     ENGINE_ASSERT(cursor <= end);
#define ENGINE_ASSERT(condition) \
  ((condition) ? static_cast<void>(0) : ::Engine::Detail::FailAssertion(#condition, __FILE__, __LINE__))

namespace Engine::Detail {

[[noreturn]] void FailAssertion(const char* condition, const char* file, int line);

}  // namespace Engine::Detail
