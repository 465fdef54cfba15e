#pragma once

#include <map>
#include <string>

#include "engine/core/array.h"

namespace Packer {

using Files = std::map<std::string, Engine::Bytes>;  ///< By their paths.

/// A zip archive of these files. The same files give the same bytes.
Engine::Bytes MakeArchive(const Files& files, bool compressed);

}  // namespace Packer
