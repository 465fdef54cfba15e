#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/gpu/texture.h"
#include "engine/tasks/task.h"

namespace Pivra {

/// Downloads small things into memory, files that can continue where an earlier attempt stopped, and queues of files.
///
///     Text news = DL::GetString(url);                                        // blocks; none when it fails
///
///     auto options = std::make_shared<DL::ComplexDownloadOptions>("md5", checksum, true);
///     auto download = DL::DownloadFile(url, path, options);                  // none while the module is missing
///     download->SetCallbacks(panel, [](float progress) { ... }, [](bool success) { ... });
///     co_await download;
///     if (download->Status() == DL::DownloadStatus::Failed) Log::Exception(download->Exception());
///
/// Any thread may start downloads, stop them and ask for their state. They run on the main thread, and call back there.
class DL {
  REFLECT()
 public:
  /// The state of a download. One that was stopped is `Stopped`, however far it had come.
  enum class DownloadStatus { Ready, Running, Success, Failed, Stopped };
  enum class MARK(Flags) CleanMode {
    Running = 1,
    Success = 2,
    Failed = 4,
    Stopped = 8,
    DoneAndStopped = Success | Failed | Stopped,
    All = Running | DoneAndStopped
  };
  enum class ErrorType {
    Cancelled,
    Timeout,
    HttpError,       ///< The server has no such file, or has failed.
    NetworkError,    ///< There was no connection, or it broke.
    StorageIOError,  ///< The file couldn't be written.
    ChecksumMismatch,
    InternalError,
    OptionNotSupported,  ///< The options need a server that can send parts of a file, and this one can't.
    DataEmpty,
    TrafficLimitReached,
    ContentIncomplete,  ///< The file is shorter than announced.
    FileNumberMismatch  ///< An archive held more or fewer files than it should.
  };

  class DownloadErrorException;  // these in download.h
  struct ComplexDownloadOutputInfo;
  class ComplexDownloadOptions;
  using ComplexDownloadOptionsPtr = std::shared_ptr<ComplexDownloadOptions>;
  class QueueItem;
  using QueueItemPtr = std::shared_ptr<QueueItem>;
  class IDownloadDetail;
  using IDownloadDetailPtr = std::shared_ptr<IDownloadDetail>;
  class IDownloadDetailResult;
  using IDownloadDetailResultPtr = std::shared_ptr<IDownloadDetailResult>;
  class IDownloadQueue;
  using IDownloadQueuePtr = std::shared_ptr<IDownloadQueue>;

  class DownloadEvent;  // these in providers.h
  class IDownloadManager;
  class IDownloadStatistics;
  class IDownloadProviderSimple;
  class IDownloadProviderComplex;
  class IDownloadProviderQueue;

  // Set them before the first download.
  static inline float defaultRequestTimeout = 30;    ///< After how many seconds without data a download fails.
  static inline int32_t downloadBufferSize = 81920;  ///< The size of the buffers for downloads, in bytes.

  static void SetInstance(std::shared_ptr<IDownloadStatistics> statistics);
  static void SetInstance(std::shared_ptr<IDownloadProviderComplex> complexDownloader);
  static void SetInstance(std::shared_ptr<IDownloadProviderSimple> simpleDownloader);
  static void SetInstance(std::shared_ptr<IDownloadProviderQueue> queueDownloader);
  static void SetInstance(std::shared_ptr<IDownloadManager> manager);

  PROPERTY static std::shared_ptr<IDownloadManager> Manager();
  PROPERTY static std::shared_ptr<IDownloadStatistics> Statistics();

  // These block until the server has answered. None when it has nothing, or nothing of that kind.
  /// The size of a file on the web. It is -1 when the server doesn't tell it, and 0 while the module is missing.
  static int64_t GetSize(const Engine::Text& url);
  static Engine::Bytes GetBytes(const Engine::Text& url);
  /// Fetches a text, which is read as UTF-8. Gives none after a failure.
  static Engine::Text GetString(const Engine::Text& url);
  static std::shared_ptr<Engine::Texture> GetTexture(const Engine::Text& url);

  /// Like `GetSize`, without blocking. While the module is missing, there is no task to await.
  static Engine::Task<int64_t> GetSizeAsync(const Engine::Text& url);
  /// These give none when the download fails.
  static Engine::Task<std::shared_ptr<Engine::AudioClip>> GetAudioAsync(Engine::Text url);
  /// Calls `callback` with the finished download, even after a failure. While the module is missing, it gets none.
  static void GetAudioCallback(const Engine::Text& url, const Engine::Action<IDownloadDetailPtr>& callback);

  // Bytes, with everything about the download.
  static Engine::Task<IDownloadDetailResultPtr> GetUrlAsync(Engine::Text url);
  static void GetUrlCallback(const Engine::Text& url, const Engine::Action<IDownloadDetailResultPtr>& callback);
  /// Starts a fetch into memory and gives its download.
  static IDownloadDetailResultPtr GetUrlDetail(const Engine::Text& url);

  static IDownloadDetailPtr DownloadFile(const Engine::Text& url, const Engine::Text& destPath,
                                         const ComplexDownloadOptionsPtr& options = nullptr);

  // One after another, into one folder. The options are for items without their own.
  static IDownloadQueuePtr QueueFiles(const Engine::Array<QueueItemPtr>& items, const Engine::Text& defaultDirectory,
                                      const ComplexDownloadOptionsPtr& defaultOptions = nullptr);
  static IDownloadQueuePtr QueueFiles(const std::vector<QueueItemPtr>& items, const Engine::Text& defaultDirectory,
                                      const ComplexDownloadOptionsPtr& defaultOptions = nullptr);
  static Engine::Task<IDownloadQueuePtr> QueueFilesAsync(Engine::Array<QueueItemPtr> items,
                                                         Engine::Text defaultDirectory,
                                                         ComplexDownloadOptionsPtr defaultOptions = nullptr);
  static Engine::Task<IDownloadQueuePtr> QueueFilesAsync(const std::vector<QueueItemPtr>& items,
                                                         const Engine::Text& defaultDirectory,
                                                         const ComplexDownloadOptionsPtr& defaultOptions = nullptr);
  static void QueueFilesCallback(const Engine::Array<QueueItemPtr>& items, const Engine::Text& defaultDirectory,
                                 const Engine::Action<IDownloadQueuePtr>& callback,
                                 const ComplexDownloadOptionsPtr& defaultOptions = nullptr);
  static void QueueFilesCallback(const std::vector<QueueItemPtr>& items, const Engine::Text& defaultDirectory,
                                 const Engine::Action<IDownloadQueuePtr>& callback,
                                 const ComplexDownloadOptionsPtr& defaultOptions = nullptr);
};

}  // namespace Pivra

/// Within this namespace, too, `DL` means the facade, and not the namespace itself.
namespace Pivra::Impl::DL {
using ::Pivra::DL;
}

#include "host/services/dl/download.h"
#include "host/services/dl/providers.h"
