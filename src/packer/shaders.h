#pragma once

#include "packer/sources.h"

namespace Packer {

/// Compiles all shaders as tablets do, with each of their keywords, and adds what is refused there. Throws
/// `InvalidOperationException` where there is no graphics driver.
void CheckShaders(const Sources& sources, Mistakes& mistakes);

}  // namespace Packer
