#pragma once

#include <unordered_map>

#include "engine/cil/image.h"
#include "engine/cil/storage.h"
#include "engine/cil/tokens.h"

namespace Engine::Cil {

/// All that is read from one file. It points into the file and into the storage.
struct Contents {
  Contents(std::string_view file, Storage& storage, const Image::Filter& isElsewhere);

  std::string_view name;
  std::array<uint32_t, 4> version;
  std::span<const Attribute> attributes;
  std::span<const TypeDef> types;
  std::pmr::unordered_map<std::string_view, const TypeDef*> typesByName;
  const MethodDef* entryPoint = nullptr;
  std::span<const Resource> resources;
  Tokens tokens;
};

}  // namespace Engine::Cil
