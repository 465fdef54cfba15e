#include "host/net/download/queue/download_queue.h"

#include <cmath>
#include <filesystem>

#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "host/net/download/simple/http_downloader.h"
#include "host/net/download/threaded/complex_download_detail.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

/// Names come from servers and catalogs, so none may lead out of the folder.
Text TargetOf(const DL::QueueItem& item, const Text& folder) {
  const std::string_view url = item.Url();
  const std::string_view name = item.FileName.IsBlank() ? NameOf(url) : item.FileName.View();
  const auto normal = std::filesystem::path(name).lexically_normal();
  const Text target = (folder.View() / normal).string();
  if (!normal.has_filename() || *normal.begin() == ".." || !Files::IsInside(target, folder) ||
      Files::IsInside(folder, target)) {
    throw ArgumentException(fmt::format("\"{}\" is no name for a file in {}.", name, folder));
  }
  return target;
}

DL::ComplexDownloadOptionsPtr FreshCopy(const DL::ComplexDownloadOptions& options) {
  return std::make_shared<DL::ComplexDownloadOptions>(
      options.ChecksumType(), options.Checksum(), options.Resumable(), options.ThreadCount());
}

}  // namespace

DownloadQueue::DownloadQueue(Array<DL::QueueItemPtr> items, Text destDirectory,
                             DL::ComplexDownloadOptionsPtr defaultOptions)
    : DownloadJob({{Listener::Waiters, Listener::Manager, Listener::Owner}}),
      _items(std::move(items)),
      _destDir(std::move(destDirectory)),
      _defaultOptions(defaultOptions ? std::move(defaultOptions) : std::make_shared<DL::ComplexDownloadOptions>()) {
  if (!_items) throw ArgumentNullException("items");
}

Task<> DownloadQueue::Start() {
  const auto self = Share(this);
  if (!MainThread::IsCurrent()) co_await Engine::Yield();
  if (_currentIndex != -1 || _items.Length() == 0) co_return Error(ErrorType::DataEmpty, "下载队列为空");
  if (_tokens || IsDone()) co_return;
  _tokens = std::make_shared<DownloadTokens>();
  try {
    co_await DownloadAll();
  } catch (const OperationCanceledException&) {
    _exception = DownloadError(ErrorType::Cancelled, "下载被取消");
  } catch (...) {
    Log::Exception();
    _exception = DownloadError(ErrorType::InternalError, CurrentError());
  }
  _tokens->Dispose();
  Done();
  if (_currentDetail) _currentDetail->Dispose();  // only now: the listeners may ask it why it failed
}

Task<> DownloadQueue::DownloadAll() {
  if (_destDir.IsBlank()) throw ArgumentException("The queue has no folder.");
  Files::CreateDirectories(_destDir);
  co_await ProbeSizes();
  ReportProgressToManager();
  _tokens->ThrowIfCancellationRequested();
  for (_currentIndex = 0; _currentIndex < std::ssize(_items.Span()); ++_currentIndex) {
    ErrorPtr error = co_await Download(_items[_currentIndex]);
    _tokens->ThrowIfCancellationRequested();
    _exception = std::move(error);
    if (_exception) break;
    _currentDetail->Dispose();
  }
}

Task<> DownloadQueue::ProbeSizes() {
  std::vector<double> offsets{0};
  for (const DL::QueueItemPtr& item : _items) {
    if (!item) co_return;
    const int64_t size = co_await HttpDownloader::HeadSizeAsync(item->Url(), _tokens->Token());
    _tokens->ThrowIfCancellationRequested();
    if (size <= 0) co_return;
    offsets.push_back(offsets.back() + static_cast<double>(size));
  }
  _offsets = std::move(offsets);
}

/// Gives the item's error, if any.
Task<ErrorPtr> DownloadQueue::Download(DL::QueueItemPtr item) {
  if (!item || item->Url().IsBlank()) {
    throw ArgumentException(fmt::format("Item {} of the queue has no URL.", _currentIndex));
  }
  const auto detail = std::make_shared<ComplexDownloadDetail>(
      item->Url(), TargetOf(*item, _destDir), item->Options ? FreshCopy(*item->Options) : _defaultOptions);
  _currentDetail = detail;

  // This listener takes the error before all others are told, because disposing the item would replace the error.
  const TaskSource<ErrorPtr> outcome;
  detail->AddComplete([outcome, &finished = *detail] { outcome.SetResult(finished.Exception()); });

  const DownloadTokensPtr tokens = _tokens->GetChild();
  for (const Task<> run = detail->Start(tokens); !run.IsCompleted(); co_await NextPass(run)) {
    UpdateProgress(detail->IsDone() ? 1 : detail->Progress());
  }
  tokens->Dispose();
  co_return co_await outcome.Get();
}

void DownloadQueue::UpdateProgress(float ofCurrent) {
  if (_currentIndex == -1) return;
  if (_offsets.empty()) {
    const float share = 1 / static_cast<float>(_items.Length());
    _progress = share * static_cast<float>(_currentIndex) + share * ofCurrent;
  } else {
    const double before = _offsets[_currentIndex];
    const auto size = static_cast<float>(_offsets[_currentIndex + 1] - before);
    _progress = static_cast<float>((before + std::floor(size * ofCurrent)) / _offsets.back());
  }
  ReportProgressToOwner();
  ReportProgressToManager();
}

void DownloadQueue::Stop(bool manually) {
  const auto self = Share(this);
  if (!MainThread::IsCurrent()) return MainThread::Post([=] { self->Stop(manually); });
  _stopped = manually;
  if (_tokens) _tokens->Dispose();
  Error(ErrorType::Cancelled, "下载被主动取消");
  if (_currentDetail) _currentDetail->Dispose();
  _currentIndex = -1;
}

}  // namespace Pivra::Impl::DL::Default
