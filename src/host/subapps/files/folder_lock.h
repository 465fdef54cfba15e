#pragma once

#include "engine/tasks/cancellation.h"

namespace App::Main {

/// Lets one run at a time work on a folder. Whoever changes a sub-app's files holds it from its first look at them to
/// its last marker; a run that was broken off does so until it has really ended.
///
///     const auto lock = co_await FolderLock::Take(folder, token);     // free again when the last copy is gone
///
/// Use it on the main thread only. Runs that need two take the sub-app's folder first and that of its archives second:
/// then none waits for another one in a circle.
class FolderLock {
 public:
  using Ptr = std::shared_ptr<FolderLock>;

  /// In the order of asking. Ends with an `OperationCanceledException` when the token fires first.
  static Engine::Task<Ptr> Take(Engine::Text folder, Engine::CancelToken token);

  explicit FolderLock(Engine::Text key) : _key(std::move(key)) {}
  FolderLock(const FolderLock&) = delete;
  ~FolderLock();

 private:
  Engine::Text _key;
};

}  // namespace App::Main
