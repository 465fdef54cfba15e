/*
 * Loads one asset from the app's own archive with an `AssetLoad` made for the call.
 */
#include "engine/content/built_in.h"

#include "engine/content/asset_archive.h"

namespace Engine {

Value BuiltIn::Load(const TypeInfo& type, const Text& path) {
  return AssetLoad(AssetArchives::BuiltIn(), path, type).Load(path, type, "BuiltIn::Load");
}

}  // namespace Engine
