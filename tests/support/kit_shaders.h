#pragma once

#include <filesystem>
#include <fstream>
#include <list>
#include <sstream>

#include "engine/gpu/compute_shader.h"
#include "engine/gpu/shader.h"

/// The render kit's shaders, as the package has them. Tests run in the folder of the sources.
namespace Vesko {

inline std::string ShaderText(const std::filesystem::path& file) {
  std::ifstream stream("content/builtin/Packages/com.dunmere.vesko/Shaders" / file);
  std::ostringstream text;
  text << stream.rdbuf();
  return text.str();
}

/// Makes all of them known by their names.
inline void ProvideKitShaders() {
  static auto& texts = *new std::list<std::string>();  // which are read when somebody asks for the shader
  if (!texts.empty()) return;
  for (const auto& entry :
       std::filesystem::recursive_directory_iterator("content/builtin/Packages/com.dunmere.vesko/Shaders")) {
    if (entry.path().extension() == ".shader")
      Engine::Shader::Provide(texts.emplace_back(ShaderText(std::filesystem::absolute(entry))));
  }
}

}  // namespace Vesko
