/*
 * Parses the shaders among the assets and asks each for the mistakes that tablets would find in
 * it. During the check a shader can look up others by name, first among the author's and then
 * among the engine's. What is found goes to the author's file that it concerns.
 */
#include "packer/shaders.h"

#include "engine/core/exception.h"
#include "engine/gpu/shader.h"
#include "engine/gpu/shader_source.h"

namespace Packer {
namespace {

using Engine::AssetFormat;
using Engine::Gpu::ShaderSource;

struct Shader {
  std::unique_ptr<ShaderSource> source;
  std::string file;
};

/// By the names that they give themselves. What can't even be taken apart is told where bundles are made.
std::map<std::string, Shader, std::less<>> ShadersOf(const Sources& sources) {
  std::map<std::string, Shader, std::less<>> shaders;
  for (const auto& [key, asset] : sources.assets) {
    if (!asset.content || !(AssetFormat::HasEnding(key, ".shader") || AssetFormat::HasEnding(key, ".compute")))
      continue;
    try {
      auto source = ShaderSource::Parse(Engine::ViewOf(asset.content));
      const std::string name = source->name;
      // Of two shaders with one name, the one whose key sorts later stays.
      shaders[name] = {std::move(source), asset.source};
    } catch (const Engine::FormatException&) {
      continue;
    }
  }
  return shaders;
}

}  // namespace

void CheckShaders(const Sources& sources, Mistakes& mistakes) {
  const auto shaders = ShadersOf(sources);
  // Gives a borrowed pointer, or null for an unknown name. `shaders` keeps the author's sources
  // alive through the loop below.
  auto find = [&](std::string_view name) {
    const auto own = shaders.find(name);
    const auto other = own == shaders.end() ? Engine::Shader::Find(name) : nullptr;
    return own != shaders.end() ? own->second.source.get() : other ? &other->Source() : nullptr;
  };
  for (const auto& [name, shader] : shaders) {
    for (const auto& [where, line, message] : shader.source->MistakesOnTablets(find)) {
      const auto place = shaders.find(where);
      if (place != shaders.end()) mistakes.Add(place->second.file, line, message);
      else mistakes.Add(shader.file, 0, fmt::format("With {}, line {}: {}", where, line, message));
    }
  }
}

}  // namespace Packer
