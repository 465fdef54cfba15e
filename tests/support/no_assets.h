#pragma once

#include "engine/content/asset_format.h"

namespace Engine {

/// For scenes that refer to no asset.
struct NoAssets : IAssetSource {
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
};

}  // namespace Engine
