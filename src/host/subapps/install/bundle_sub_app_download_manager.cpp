/*
 * Keeps the downloads in a list and runs them one at a time. A new one is appended, and starts at
 * once only if none is running. When a downloader ends it triggers `OnDone`, to which the manager
 * itself listens, and that takes it off the list and starts the next. Ending a download can thus
 * change the list in the middle of a call, so methods that stop or dispose of one work on copies.
 */
#include "host/subapps/install/bundle_sub_app_download_manager.h"

#include "engine/core/unicode.h"
#include "host/subapps/install/bundle_sub_app_downloader.h"

namespace App::Main {

using namespace Engine;
using Pivra::DL;

namespace {

bool IsRunning(const ISubAppDownloadDetailPtr& download) { return download->Status() == DL::DownloadStatus::Running; }

}  // namespace

BundleSubAppDownloadManager::BundleSubAppDownloadManager(ISubAppManager& manager) : _manager(&manager) {
  _onDone.AddListener({this, &BundleSubAppDownloadManager::ItemOnDone});
}

ISubAppDownloadDetailPtr BundleSubAppDownloadManager::GetByKey(const Text& key) const {
  // Searches from the back, so that of several downloads with the same key the latest is found.
  const auto found = std::find_if(
      _downloadList.rbegin(), _downloadList.rend(), [&](const auto& download) { return download->Key() == key; });
  return found == _downloadList.rend() ? nullptr : *found;
}

void BundleSubAppDownloadManager::Clean(const Text& key, bool exact) {
  const std::string part = Unicode::ToLower(key);
  CleanWhere([&](const ISubAppDownloadDetail& download) {
    if (exact) return Unicode::EqualsIgnoreCase(download.Key(), key);
    return Unicode::ToLower(download.Key()).find(part) != std::string::npos;
  });
}

void BundleSubAppDownloadManager::Clean(DL::CleanMode mode) {
  CleanWhere([&](const ISubAppDownloadDetail& download) {
    if (download.Status() == DL::DownloadStatus::Ready) return false;
    // Bit n - 1 of the mode stands for the status with the number n: a mode of 5, binary 101,
    // matches the statuses 1 and 3. Waiting downloads are never cleaned this way.
    return (static_cast<int>(mode) >> (static_cast<int>(download.Status()) - 1) & 1) != 0;
  });
}

void BundleSubAppDownloadManager::CleanWhere(const Delegate<bool(const ISubAppDownloadDetail&)>& matches) {
  // Listeners may let go of the manager while downloads end, so it holds on to itself.
  const auto self = shared_from_this();
  const auto before = _downloadList;  // the end of one changes the list
  for (auto download = before.rbegin(); download != before.rend(); ++download) {
    // Erasing comes first and also tells whether the download is still listed; one that has gone
    // in the meantime isn't disposed of here. Going backwards takes waiting downloads off before
    // those ahead of them, whose end could otherwise start them.
    if (!matches(**download) || std::erase(_downloadList, *download) == 0) continue;
    (*download)->Dispose();
  }
}

ISubAppDownloadDetailPtr BundleSubAppDownloadManager::Download(const Text& id, bool includeAllSegments,
                                                               bool overwrite) {
  if (const auto running = Join(id, overwrite)) return running;
  const auto download =
      std::make_shared<BundleSubAppDownloader>(shared_from_this(), id, FolderOf(id), includeAllSegments);
  Add(download);
  return download;
}

ISubAppSegmentDownloadDetailPtr BundleSubAppDownloadManager::DownloadSegment(const Text& id, const Text& segmentName,
                                                                             bool overwrite) {
  if (segmentName.IsBlank()) throw Exception("片段名不能为空");
  if (const auto running = Join(BundleSubAppDownloaderSegment::GetKey(id, segmentName), overwrite)) {
    if (auto segment = std::dynamic_pointer_cast<ISubAppSegmentDownloadDetail>(running)) return segment;
  }
  const auto download =
      std::make_shared<BundleSubAppDownloaderSegment>(shared_from_this(), id, FolderOf(id), segmentName);
  Add(download);
  return download;
}

Text BundleSubAppDownloadManager::FolderOf(const Text& id) const {
  if (!_manager) throw ObjectDisposedException("The sub-app manager of these downloads is gone.");
  return _manager->GetResourceDownloadPath(id);
}

ISubAppDownloadDetailPtr BundleSubAppDownloadManager::Join(const Text& key, bool overwrite) const {
  const auto found = std::ranges::find_if(
      _downloadList, [&](const auto& download) { return download->Key() == key && IsRunning(download); });
  if (found == _downloadList.end()) return nullptr;
  // A copy, since `Stop` leads to `ItemOnDone`, which may erase the element that `found` points
  // to.
  const ISubAppDownloadDetailPtr download = *found;
  if (!overwrite) return download;
  // This may already start the next one that waits. The new download then queues behind it.
  download->Stop();
  return nullptr;
}

void BundleSubAppDownloadManager::Add(const ISubAppDownloadDetailPtr& download) {
  const bool canStart = CanStartDownload();
  _downloadList.push_back(download);
  // The cast holds because both callers pass a `BundleSubAppDownloader` or the segment class
  // derived from it. Nobody waits for the task: it handles the errors of its run itself.
  if (canStart) Forget(std::dynamic_pointer_cast<BundleSubAppDownloader>(download)->StartDownload());
}

bool BundleSubAppDownloadManager::CanStartDownload() const { return std::ranges::none_of(_downloadList, &IsRunning); }

void BundleSubAppDownloadManager::ItemOnDone(ISubAppDownloadDetailPtr item) {
  if (!CanStartDownload()) return;  // what was stopped while it waited stays in the list
  std::erase(_downloadList, item);
  for (const auto& next : _downloadList) {
    const auto download = std::dynamic_pointer_cast<BundleSubAppDownloader>(next);
    if (!download || download->Status() != DL::DownloadStatus::Ready) continue;
    // Leaves the loop at once, because a start may change the list that is being walked. The first
    // one ready is taken, which keeps the order of the requests.
    return Forget(download->StartDownload());
  }
}

}  // namespace App::Main
