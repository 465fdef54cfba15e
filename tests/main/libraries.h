#pragma once

/// What tests load as they run, above all the graphics driver and its compiler: as much work as a short test. Once a test has
/// loaded a library, the first process does, too, and later tests find it there.
namespace Libraries {

void Begin();  ///< In the first process, before the first test.
void Tell();   ///< In a test's process, at its end.
void Load();   ///< In the first process, when a test has ended.

}  // namespace Libraries
