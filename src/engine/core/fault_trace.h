#pragma once

/// Where the program was when it failed, for whoever has to mend it.
namespace Engine {

/// Prints the calls of this thread to the standard error, and those of the hot code that it runs.
void PrintStack();

/// From now on the program prints that before a signal ends it, such as that of a wrong memory access or of `std::abort`.
void TraceFaults();

}  // namespace Engine
