/*
 * Copies the bundles that a location depends on to the paths that `SubAppCachingSystem` names for
 * them. `Copy` works out source and target and whether there is anything to do. The synchronous
 * walk then copies on the caller's thread, while the asynchronous one hands each copy to a worker
 * and enters it in `Running()`, so that a later asynchronous request for the same target waits for
 * it.
 */
#include "host/assets/bundle_copies.h"

#include "engine/core/dictionary.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"
#include "host/assets/asset_log.h"
#include "host/assets/content_catalogs.h"
#include "host/services/fidi/fidi.h"
#include "host/subapps/install/sub_app_caching_system.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;
using ::App::Main::SubAppCachingSystem;

namespace {

/// The copies that are being made, by the path of the new file.
Dictionary<Text, TaskSource<>>& Running() {
  // Never destroyed, so it's still there for code that runs while the program's statics go.
  static auto& running = *new Dictionary<Text, TaskSource<>>();
  return running;
}

struct Copy {
  /// What there is to copy for a location; nothing when `to` is absent.
  static Copy Of(const ResourceLocationPtr& location) {
    const auto content = ContentCatalogs::Current();
    const Text from = content ? content->IdOf(location) : location->internalId;
    const Text to = SubAppCachingSystem::GetCachingFilePath(from);
    if (to == from) return {};
    // The id comes from a catalog or a transformer, so the target is checked before anything is
    // written to it.
    if (!Files::IsInside(to, SubAppCachingSystem::GetCachingRootPath())) {
      kAssetLog.Error("{} leads out of the package.", from);
      return {};
    }
    return {from, to};
  }
  /// A bundle that the package lacks is no error here: opening it will be.
  bool IsDue() const { return to != nullptr && !Files::FileExists(to) && Pivra::FiDi::Exists(from).IsFile(); }

  Text from, to;
};

}  // namespace

void BundleCopies::CopyIfInStreamingAssets(const ResourceLocationPtr& location, bool recursive) {
  if (!location) return;
  for (const ResourceLocationPtr& needed : location->dependencies) {
    if (const Copy copy = Copy::Of(needed); copy.IsDue()) {
      kAssetLog.Info("[CopyIfInStreamingAssets] Copy file from {} to {}", copy.from, copy.to);
      try {
        SubAppCachingSystem::CopyBundle(copy.from, copy.to);
      } catch (...) {
        kAssetLog.Exception(CurrentError());  // whoever opens the bundle tries it again
      }
    }
    // A bundle that is reached on two ways is met twice, but once its file exists `IsDue` is
    // false.
    if (recursive) CopyIfInStreamingAssets(needed, true);
  }
}

Task<> BundleCopies::CopyIfInStreamingAssetsAsync(ResourceLocationPtr location, bool recursive) {
  if (!location) co_return;
  for (const ResourceLocationPtr& needed : location->dependencies) {
    co_await CopyResourceLocationAsync(needed);
    if (recursive) co_await CopyIfInStreamingAssetsAsync(needed, true);
  }
}

Task<> BundleCopies::CopyResourceLocationAsync(ResourceLocationPtr location) {
  const Copy copy = Copy::Of(location);
  // A loop, because another waiter may wake first and start a new copy to the same target.
  while (const TaskSource<>* running = Running().Find(copy.to)) {
    kAssetLog.Info("[CopyIfInStreamingAssetsAsync] await completion task: {}", copy.to);
    // The task is taken out before the wait, since the entry that `running` points to is removed
    // before this coroutine goes on.
    const Task<> done = running->Get();
    co_await done;
  }
  // Asked only after the wait: the other copy has made the file by then, or it failed and this
  // caller tries it itself.
  if (!copy.IsDue()) co_return;
  const TaskSource<> completion;
  Running().Set(copy.to, completion);
  kAssetLog.Info("[CopyIfInStreamingAssetsAsync] CopyAsync file from {} to {}", copy.from, copy.to);
  const Task<> work = Workers::Run([copy] { SubAppCachingSystem::CopyBundle(copy.from, copy.to); });
  ErrorPtr error;
  try {
    co_await work;
  } catch (...) {
    // Kept for later, because the entry must go and the waiters must wake even after a failure.
    error = CurrentError();
  }
  // Goes before `SetResult`. A waiter that resumes at once would otherwise find the finished entry
  // and wait on it again.
  Running().Remove(copy.to);
  kAssetLog.Info("[CopyIfInStreamingAssetsAsync] remove completion task: {}", copy.to);
  completion.SetResult();
  if (error) error->Throw();
}

}  // namespace Lumora::Nimbra::Assets
