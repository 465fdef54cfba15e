#pragma once

#include "engine/gpu/device.h"

/// Keeps what the driver has made of shaders in the app's cache folder, because many drivers take long for it. Each entry is
/// for one program's texts and one version of the driver. A damaged entry counts as missing.
namespace Engine::Gpu::ProgramCache {

/// The file for a program of these texts. None where nothing can be kept.
Text FileFor(std::span<const std::string> texts);

GLuint Load(const Text& file);  ///< A linked program, or 0.
void Save(const Text& file, GLuint program);

}  // namespace Engine::Gpu::ProgramCache
