#pragma once

#include <tiny_gltf.h>

#include "packer/archive.h"

namespace Packer {

/// Makes the template, the materials and the clips of a glTF model, by their keys. `place` is its path in the game without
/// the ending, and `meshes` holds the keys of its meshes.
Files MakeFigure(const tinygltf::Model& model, const std::string& place, const std::vector<std::string>& meshes);

}  // namespace Packer
