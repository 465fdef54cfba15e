#pragma once

/// Makes the search for leaks short, which `ProgramThread::End` begins. It reads all memory that may hold a pointer, and by far
/// the most of that are the libraries' global variables. Nearly all of them still are as the program's start has left them, so
/// they know of nothing that a test has allocated. Only the pages that the test's process has changed are read.
namespace Leaks {

void Begin();  ///< What was allocated before is no leak.

}  // namespace Leaks
