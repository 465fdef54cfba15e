#pragma once

/// The thread that runs the program. It is the main thread, but not always the first one: some systems load a program on a
/// thread of their own.
namespace Engine::ProgramThread {

void Begin();  ///< `main` calls this before all else. Until then, the thread of the static initialisers counts.
bool IsCurrent();
/// Ends the program. Static objects aren't destroyed, because workers may still be using them. With the arguments of `main`,
/// the program starts again in its place. An Android package can't do that, since its process runs a program of the system:
/// it has to ask the system for a new start instead.
[[noreturn]] void End(int code, char** again = nullptr);

}  // namespace Engine::ProgramThread
