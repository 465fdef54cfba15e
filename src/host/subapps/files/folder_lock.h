#pragma once

#include "engine/tasks/cancellation.h"

namespace App::Main {

/// Lets one run at a time work on a folder. A run that changes a sub-app's files takes the lock before it first looks
/// at them, and keeps it until the last marker is written. A run that was stopped keeps it until it has really ended.
///
///     const auto lock = co_await FolderLock::Take(folder, token);     // free again when the last copy is gone
///
/// Use it on the main thread only. Runs that need two locks take that of the sub-app's folder first and that of its
/// archives second, so that no two runs wait for each other.
class FolderLock {
 public:
  using Ptr = std::shared_ptr<FolderLock>;

  /// Those who wait get the lock in the order in which they have asked for it. The task ends with an
  /// `OperationCanceledException` when the token fires first.
  static Engine::Task<Ptr> Take(Engine::Text folder, Engine::CancelToken token);

  explicit FolderLock(Engine::Text key) : _key(std::move(key)) {}
  FolderLock(const FolderLock&) = delete;
  ~FolderLock();

 private:
  Engine::Text _key;
};

}  // namespace App::Main
