#pragma once

#include "engine/content/resource_location.h"
#include "engine/tasks/task.h"

/// Bundles inside the app package can't be opened there. These copy them to where `SubAppCachingSystem` opens them, each
/// once, before somebody needs them.
namespace Lumora::Nimbra::Assets::BundleCopies {

/// Of all that the location depends on, with `recursive` also of what that depends on; not of the location itself.
void CopyIfInStreamingAssets(const Engine::ResourceLocationPtr& location, bool recursive);  ///< Errors are logged.
Engine::Task<> CopyIfInStreamingAssetsAsync(Engine::ResourceLocationPtr location, bool recursive);
Engine::Task<> CopyResourceLocationAsync(Engine::ResourceLocationPtr location);  ///< Of the location itself.

}  // namespace Lumora::Nimbra::Assets::BundleCopies
