#pragma once

#include "packer/archive.h"

namespace Packer {

/// The meshes of a glTF 2.0 file, each as the engine stores it, by name. `FormatException` for whatever can't be read.
///
/// glTF is right-handed, so x is mirrored. Materials and nodes stay with the artist's file: scenes say where a mesh goes
/// and what it looks like.
Files ReadModel(const std::string& path);

}  // namespace Packer
