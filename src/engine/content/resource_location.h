#pragma once

#include <memory>
#include <vector>

#include "engine/core/value.h"

namespace Engine {

struct ResourceLocation;
using ResourceLocationPtr = std::shared_ptr<ResourceLocation>;

/// Where a content catalog finds something, and what must be loaded before it.
struct ResourceLocation {
  REFLECT()
  Text name;
  Text internalId;  ///< The path or URL to load.
  Text providerId;  ///< The name of the provider that loads it.
  const TypeInfo* resourceType = nullptr;
  std::vector<ResourceLocationPtr> dependencies;
  Value data;  ///< More data for the provider.
};

}  // namespace Engine
