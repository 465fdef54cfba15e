#pragma once

#include "host/subapps/schedule/super_download_entry.h"

namespace App::Main {

/// The scheduler's two lists.
class SuperDownloadQueue {
 public:
  using EntryPtr = std::shared_ptr<SubAppSuperDownloadEntry>;

  int32_t concurrentDownloadNumber = 1;  ///< Below 1 counts as 1.

  const std::vector<EntryPtr>& Running() const { return _downloadQueue; }  ///< In the order of their start.
  const std::vector<EntryPtr>& Waiting() const { return _waitQueue; }      ///< The next one first.
  std::vector<EntryPtr> All() const;                                       ///< The running ones first.
  bool CanDownload() const;

  /// Puts an entry in line, unless it stands there: in front of all, or behind those of its mode. `Manual` ones come
  /// before `Automatic` ones.
  void Enqueue(const EntryPtr& entry, bool jumpInLine);
  void Dequeue(const EntryPtr& entry);              ///< Removes the entry from wherever it is.
  void MoveToDownloadQueue(const EntryPtr& entry);  ///< Moves the entry from the waiting ones to the running ones.

 private:
  std::vector<EntryPtr> _downloadQueue;
  std::vector<EntryPtr> _waitQueue;
};

}  // namespace App::Main
