/*
 * Keeps the added downloads in the order they came, and searches and cleans them from the newest
 * to the oldest. Cleaning disposes a download before it leaves the list, so listeners that are
 * told of its end can still find it.
 */
#include "host/net/download/download_manager.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

bool Names(DL::CleanMode mode, DL::DownloadStatus status) {
  // The modes are bit flags, so one `mode` can name several states at once.
  auto has = [mode](DL::CleanMode flag) { return (static_cast<int>(mode) & static_cast<int>(flag)) != 0; };
  switch (status) {
    case DL::DownloadStatus::Running: return has(DL::CleanMode::Running);
    case DL::DownloadStatus::Success: return has(DL::CleanMode::Success);
    case DL::DownloadStatus::Failed: return has(DL::CleanMode::Failed);
    case DL::DownloadStatus::Stopped: return has(DL::CleanMode::Stopped);
    default: return false;
  }
}

}  // namespace

DL::IDownloadDetailPtr DownloadManager::GetByKey(const Text& key) const {
  // Searches from the back, so of several downloads with the same key the one added last is found.
  auto found = std::find_if(_details.rbegin(), _details.rend(), [&](auto& detail) { return detail->Key() == key; });
  return found == _details.rend() ? nullptr : *found;
}

void DownloadManager::Clean(DL::CleanMode mode) {
  // A copy of the list, because listeners may change it when a download ends.
  for (const DL::IDownloadDetailPtr& detail : std::vector(_details.rbegin(), _details.rend())) {
    // Looks in the list again, because a listener may have removed this one meanwhile. A download
    // that was added twice is also skipped the second time, as the erase below removes both
    // entries.
    if (!Names(mode, detail->Status()) || std::ranges::count(_details, detail) == 0) continue;
    detail->Dispose();
    std::erase(_details, detail);
  }
}

void DownloadManager::Add(DL::IDownloadDetailPtr detail) {
  if (!detail) throw ArgumentNullException("detail");
  _details.push_back(std::move(detail));
}

}  // namespace Pivra::Impl::DL::Default
