#pragma once

#include "engine/gpu/mesh.h"

/// Meshes as files that end in ".mesh": what the packer makes of an artist's models.
namespace Engine::MeshFile {

Bytes Write(const Mesh& mesh);
/// Reads a mesh. Throws a `FormatException` when the file is damaged or no mesh, and never allocates more than a few
/// times the file's size. Any thread may call this.
std::shared_ptr<Mesh> Read(std::span<const uint8_t> file);

}  // namespace Engine::MeshFile
