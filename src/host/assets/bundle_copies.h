#pragma once

#include "engine/content/resource_location.h"
#include "engine/tasks/task.h"

/// Bundles can't be opened inside the app package. These functions copy them to where `SubAppCachingSystem` opens them,
/// before somebody needs them. Each bundle is copied only once.
namespace Lumora::Nimbra::Assets::BundleCopies {

// These copy the bundles that the location depends on, and with `recursive` also what those depend on. The first only
// logs its errors.
void CopyIfInStreamingAssets(const Engine::ResourceLocationPtr& location, bool recursive);
Engine::Task<> CopyIfInStreamingAssetsAsync(Engine::ResourceLocationPtr location, bool recursive);
/// Copies the bundle of the location itself.
Engine::Task<> CopyResourceLocationAsync(Engine::ResourceLocationPtr location);

}  // namespace Lumora::Nimbra::Assets::BundleCopies
