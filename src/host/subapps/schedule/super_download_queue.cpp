/*
 * Keeps download entries in a waiting and a running list, whose order is the order of their turns.
 * An entry comes in through Enqueue, goes over with MoveToDownloadQueue and leaves either list
 * through Dequeue. The limit isn't enforced by the move: the caller has to ask CanDownload first.
 */
#include "host/subapps/schedule/super_download_queue.h"

namespace App::Main {

using namespace Engine;

std::vector<SuperDownloadQueue::EntryPtr> SuperDownloadQueue::All() const {
  std::vector<EntryPtr> all = _downloadQueue;
  all.insert(all.end(), _waitQueue.begin(), _waitQueue.end());
  return all;
}

bool SuperDownloadQueue::CanDownload() const {
  return std::ssize(_downloadQueue) < std::max(concurrentDownloadNumber, 1);
}

void SuperDownloadQueue::Enqueue(const EntryPtr& entry, bool jumpInLine) {
  if (std::ranges::find(_waitQueue, entry) != _waitQueue.end()) return;
  if (std::ranges::find(_downloadQueue, entry) != _downloadQueue.end()) {
    throw InvalidOperationException(fmt::format("当前entry {}正在下载,调用Enqueue是流程性错误", entry->ToString()));
  }
  auto place = jumpInLine ? _waitQueue.begin() : _waitQueue.end();
  if (!jumpInLine && entry->Options()->DownloadMode == SubAppDownloadMode::Manual) {
    // The first Automatic entry marks the place: behind Manual, Manual and before Automatic, a new
    // Manual one lands third. If there is none, the search gives the end of the list.
    place = std::ranges::find(_waitQueue, SubAppDownloadMode::Automatic, [](const EntryPtr& waiting) {
      return waiting->Options()->DownloadMode;
    });
  }
  _waitQueue.insert(place, entry);
}

void SuperDownloadQueue::Dequeue(const EntryPtr& entry) {
  // Erasing shifts later elements, so a reference into a list could name another entry by the
  // second call.
  const EntryPtr removed = entry;  // which may stand in one of the lists
  std::erase(_waitQueue, removed);
  std::erase(_downloadQueue, removed);
}

void SuperDownloadQueue::MoveToDownloadQueue(const EntryPtr& entry) {
  const auto place = std::ranges::find(_waitQueue, entry);
  if (place == _waitQueue.end()) {
    throw InvalidOperationException("应先调用Enqueue把entry加入下载队列，再调用本方法");
  }
  // Copied before the erase, after which `entry` may refer to something else, if it stands in the
  // waiting list.
  _downloadQueue.push_back(*place);
  _waitQueue.erase(place);
}

}  // namespace App::Main
