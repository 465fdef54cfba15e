/*
 * Forwards the static download calls to replaceable services, which one module holds. The simple
 * provider fetches into memory, the complex one writes a file, and the queue provider handles
 * lists of files. Each call looks its provider up and has an answer for a missing one, mostly
 * null. The asynchronous and callback forms start the same kinds of download and wait for the
 * object they get, which also carries any failure.
 */
#include "host/services/dl/dl.h"

#include "engine/core/unicode.h"
#include "host/services/dl/download_detail_extensions.h"
#include "host/services/module.h"

namespace Pivra {

using namespace Engine;

namespace {

struct DLModule : Module {
  DLModule() : Module("DL") {}
  Replaceable<DL::IDownloadStatistics> statistics;
  Replaceable<DL::IDownloadProviderComplex> complexDownloader;
  Replaceable<DL::IDownloadProviderSimple> simpleDownloader;
  Replaceable<DL::IDownloadProviderQueue> queueDownloader;
  Replaceable<DL::IDownloadManager> manager;
  void CheckFields() const override {
    CheckNull(statistics, "_statistics");
    CheckNull(complexDownloader, "_complexDownloader");
    CheckNull(simpleDownloader, "_simpleDownloader");
    CheckNull(queueDownloader, "_queueDownloader");
    CheckNull(manager, "Manager");
  }
};

auto Simple() { return Use(&DLModule::simpleDownloader); }

/// Keeps the download until it is finished: the caller needn't.
template <class T>
Task<> CallWhenDone(std::shared_ptr<T> download, Action<std::shared_ptr<T>> callback) {
  // The coroutine has both parameters by value, so its frame keeps them across the wait. A null
  // download skips the wait but not the callback, which then receives null.
  if (download) co_await download;
  if (callback) callback(download);
}

}  // namespace

// The interface type of the pointer picks the slot. An object that implements two of these
// interfaces must therefore be passed once for each, through a pointer of that interface; a bare
// `nullptr` would be ambiguous.
void DL::SetInstance(std::shared_ptr<IDownloadStatistics> statistics) {
  Install(&DLModule::statistics, std::move(statistics));
}
void DL::SetInstance(std::shared_ptr<IDownloadProviderComplex> complexDownloader) {
  Install(&DLModule::complexDownloader, std::move(complexDownloader));
}
void DL::SetInstance(std::shared_ptr<IDownloadProviderSimple> simpleDownloader) {
  Install(&DLModule::simpleDownloader, std::move(simpleDownloader));
}
void DL::SetInstance(std::shared_ptr<IDownloadProviderQueue> queueDownloader) {
  Install(&DLModule::queueDownloader, std::move(queueDownloader));
}
void DL::SetInstance(std::shared_ptr<IDownloadManager> manager) { Install(&DLModule::manager, std::move(manager)); }

std::shared_ptr<DL::IDownloadManager> DL::Manager() { return Touched<DLModule>().manager.Get(); }
std::shared_ptr<DL::IDownloadStatistics> DL::Statistics() { return Touched<DLModule>().statistics.Get(); }

int64_t DL::GetSize(const Text& url) {
  auto simple = Simple();
  return simple ? simple->GetSize(url) : 0;
}
Bytes DL::GetBytes(const Text& url) {
  auto simple = Simple();
  return simple ? simple->DownloadBytes(url) : nullptr;
}
Text DL::GetString(const Text& url) {
  Bytes bytes = GetBytes(url);
  // A fetch without bytes becomes a null text here and never reaches the decoder.
  return bytes ? Text(Unicode::DecodeUtf8(ViewOf(bytes))) : nullptr;
}
std::shared_ptr<Texture> DL::GetTexture(const Text& url) {
  Bytes bytes = GetBytes(url);
  return bytes ? Texture::Decode(bytes, true) : nullptr;
}

// Not a coroutine: it hands on the provider's own task, or a null one that must not be awaited.
// `GetAudioAsync` and `GetUrlAsync` differ, since they return a real task that yields null.
Task<int64_t> DL::GetSizeAsync(const Text& url) {
  auto simple = Simple();
  return simple ? simple->GetSizeAsync(url) : nullptr;
}
// Takes the URL by value because the coroutine may outlive the caller's text.
Task<std::shared_ptr<AudioClip>> DL::GetAudioAsync(Text url) {
  auto simple = Simple();
  if (!simple) co_return nullptr;
  auto download = simple->DownloadAudioClip(url);
  // Requires the provider to return a download object even for a fetch that fails, as it is used
  // without a null test. The local pointer keeps it alive until the result is read.
  co_await download;
  co_return download->Exception() ? nullptr : DownloadDetailExtensions::ResultAudio(*download);
}
void DL::GetAudioCallback(const Text& url, const Action<IDownloadDetailPtr>& callback) {
  auto simple = Simple();
  // `T` is named and not deduced, so that the first argument can convert to `IDownloadDetailPtr`,
  // the type that the callback takes.
  Forget(CallWhenDone<IDownloadDetail>(simple ? simple->DownloadAudioClip(url) : nullptr, callback));
}

Task<DL::IDownloadDetailResultPtr> DL::GetUrlAsync(Text url) {
  auto simple = Simple();
  if (!simple) co_return nullptr;
  co_return co_await simple->DownloadBytesAsync(std::move(url));
}
// Without a provider, the callback runs with null before this call returns, so callers must be
// ready for it by then.
void DL::GetUrlCallback(const Text& url, const Action<IDownloadDetailResultPtr>& callback) {
  if (auto simple = Simple()) simple->DownloadBytesCallback(url, callback);
  else if (callback) callback(nullptr);
}
DL::IDownloadDetailResultPtr DL::GetUrlDetail(const Text& url) {
  auto simple = Simple();
  return simple ? simple->DownloadBytesDetail(url) : nullptr;
}

DL::IDownloadDetailPtr DL::DownloadFile(const Text& url, const Text& destPath,
                                        const ComplexDownloadOptionsPtr& options) {
  auto downloader = Use(&DLModule::complexDownloader);
  if (!downloader) return nullptr;
  // Missing options are replaced by a new object for each call. A shared default would mix up the
  // `OutputInfo` of separate downloads.
  return downloader->DownloadComplex(url, destPath, options ? options : std::make_shared<ComplexDownloadOptions>());
}

DL::IDownloadQueuePtr DL::QueueFiles(const Array<QueueItemPtr>& items, const Text& defaultDirectory,
                                     const ComplexDownloadOptionsPtr& defaultOptions) {
  auto downloader = Use(&DLModule::queueDownloader);
  // Null default options are passed on as they are, unlike in `DownloadFile`, so the queue
  // provider has to accept them.
  return downloader ? downloader->Queue(items, defaultDirectory, defaultOptions) : nullptr;
}
DL::IDownloadQueuePtr DL::QueueFiles(const std::vector<QueueItemPtr>& items, const Text& defaultDirectory,
                                     const ComplexDownloadOptionsPtr& defaultOptions) {
  return QueueFiles(Array<QueueItemPtr>(std::span(items)), defaultDirectory, defaultOptions);
}
Task<DL::IDownloadQueuePtr> DL::QueueFilesAsync(Array<QueueItemPtr> items, Text defaultDirectory,
                                                ComplexDownloadOptionsPtr defaultOptions) {
  auto queue = QueueFiles(items, defaultDirectory, defaultOptions);
  if (queue) co_await queue;
  // Gives the queue after a failure too; callers learn the outcome from its `Status`. Null means
  // that no queue was started.
  co_return queue;
}
Task<DL::IDownloadQueuePtr> DL::QueueFilesAsync(const std::vector<QueueItemPtr>& items, const Text& defaultDirectory,
                                                const ComplexDownloadOptionsPtr& defaultOptions) {
  // Uses the references only before it returns. The coroutine above gets its own copies of the
  // folder and the options.
  return QueueFilesAsync(Array<QueueItemPtr>(std::span(items)), defaultDirectory, defaultOptions);
}
void DL::QueueFilesCallback(const Array<QueueItemPtr>& items, const Text& defaultDirectory,
                            const Action<IDownloadQueuePtr>& callback,
                            const ComplexDownloadOptionsPtr& defaultOptions) {
  // Nobody holds the forgotten task, but its frame owns the queue until the callback has run.
  Forget(CallWhenDone(QueueFiles(items, defaultDirectory, defaultOptions), callback));
}
void DL::QueueFilesCallback(const std::vector<QueueItemPtr>& items, const Text& defaultDirectory,
                            const Action<IDownloadQueuePtr>& callback,
                            const ComplexDownloadOptionsPtr& defaultOptions) {
  QueueFilesCallback(Array<QueueItemPtr>(std::span(items)), defaultDirectory, callback, defaultOptions);
}

Text DL::DownloadErrorException::Message() const {
  // A `Timeout` with the message "no data" reads "[Timeout] no data". The base class must be named
  // in the call, or this override would call itself without end.
  return fmt::format("[{}] {}", Value(_errorType).ToText(), Exception::Message());
}

}  // namespace Pivra
