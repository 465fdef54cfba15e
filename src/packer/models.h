#pragma once

#include <set>

#include "packer/archive.h"

namespace Packer {

/// Makes a glTF 2.0 file into files of the engine, by their keys. With "toys/fox" as its `place` in the game there are:
///
/// - "toys/fox.mesh", or "toys/fox/Body.mesh" and so on where there are several meshes.
/// - "toys/fox.template" with all nodes, which show the meshes.
/// - "toys/fox/materials/Fur.asset", and "toys/fox/pictures/fur.png" where the picture lies in the model.
/// - "toys/fox/clips/Walk.asset" and "toys/fox/animator.asset", whose states are named like the clips.
///
/// It throws a `FormatException` when the file can't be read. glTF is right-handed, so x is mirrored.
Files ReadModel(const std::string& path, const std::string& place);
/// The other files of which a model was made. With "toys/fox.gltf" as the `place` of the file in `path`, they are such as
/// "toys/fox.bin".
std::set<std::string> PartsOfModel(const std::string& path, const std::string& place);

}  // namespace Packer
