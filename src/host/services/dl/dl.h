#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/gpu/texture.h"
#include "engine/tasks/task.h"

namespace Pivra {

/// Downloads: quick fetches of something small, files that may go on where they stopped, and queues of files.
///
///     Text news = DL::GetString(url);                                        // blocks; none when it fails
///
///     auto options = std::make_shared<DL::ComplexDownloadOptions>("md5", checksum, true);
///     auto download = DL::DownloadFile(url, path, options);                  // none while the module is missing
///     download->SetCallbacks(panel, [](float progress) { ... }, [](bool success) { ... });
///     co_await download;
///     if (download->Status() == DL::DownloadStatus::Failed) Log::Exception(download->Exception());
///
/// For the main thread.
class DL {
  REFLECT()
 public:
  /// A download that was stopped is `Stopped`, however far it had come.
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
    HttpError,       ///< The server has no such thing, or failed.
    NetworkError,    ///< No connection, or none to the end.
    StorageIOError,  ///< The file couldn't be written.
    ChecksumMismatch,
    InternalError,
    OptionNotSupported,  ///< The server can't send parts.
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
  static inline float defaultRequestTimeout = 30;    ///< In seconds.
  static inline int32_t downloadBufferSize = 81920;  ///< In bytes.

  static void SetInstance(std::shared_ptr<IDownloadStatistics> statistics);
  static void SetInstance(std::shared_ptr<IDownloadProviderComplex> complexDownloader);
  static void SetInstance(std::shared_ptr<IDownloadProviderSimple> simpleDownloader);
  static void SetInstance(std::shared_ptr<IDownloadProviderQueue> queueDownloader);
  static void SetInstance(std::shared_ptr<IDownloadManager> manager);

  PROPERTY static std::shared_ptr<IDownloadManager> Manager();
  PROPERTY static std::shared_ptr<IDownloadStatistics> Statistics();

  // These block until the server has answered. None when it has nothing, or nothing of that kind.
  static int64_t GetSize(const Engine::Text& url);  ///< -1 when it isn't known; 0 while the module is missing.
  static Engine::Bytes GetBytes(const Engine::Text& url);
  static Engine::Text GetString(const Engine::Text& url);  ///< From UTF-8.
  static std::shared_ptr<Engine::Texture> GetTexture(const Engine::Text& url);

  static Engine::Task<int64_t> GetSizeAsync(const Engine::Text& url);  ///< No task while the module is missing.
  /// None when it fails.
  static Engine::Task<std::shared_ptr<Engine::AudioClip>> GetAudioAsync(Engine::Text url);
  /// Gets the finished download, failed or not; none while the module is missing.
  static void GetAudioCallback(const Engine::Text& url, const Engine::Action<IDownloadDetailPtr>& callback);

  // Bytes, with everything about the download.
  static Engine::Task<IDownloadDetailResultPtr> GetUrlAsync(Engine::Text url);
  static void GetUrlCallback(const Engine::Text& url, const Engine::Action<IDownloadDetailResultPtr>& callback);
  static IDownloadDetailResultPtr GetUrlDetail(const Engine::Text& url);  ///< Already started.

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

#include "host/services/dl/download.h"
#include "host/services/dl/providers.h"
