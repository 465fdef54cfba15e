#pragma once

#include "host/services/awaitable.h"
#include "host/services/dl/dl.h"

namespace Pivra {

/// Why a download failed.
class DL::DownloadErrorException : public Engine::ErrorOf<DownloadErrorException, Engine::Exception> {
  REFLECT()
 public:
  DownloadErrorException(DL::ErrorType errType, Engine::Text message, Engine::ErrorPtr innerException = nullptr)
      : ErrorOf(std::move(message), std::move(innerException)), _errorType(errType) {}

  PROPERTY DL::ErrorType ErrorType() const { return _errorType; }
  Engine::Text Message() const override;  ///< The message, with the type of the error in front: "[Timeout] …".

 private:
  DL::ErrorType _errorType;
};

/// What the server said about the file.
struct DL::ComplexDownloadOutputInfo {
  REFLECT()
  PROPERTY Engine::Text ETag;
  PROPERTY int64_t ContentLength = 0;
};

/// How a file is downloaded. Downloads that get the same object share it, so a change affects them all.
class DL::ComplexDownloadOptions {
  REFLECT()
 public:
  ComplexDownloadOptions() = default;  ///< Downloads the file in one piece and doesn't check it.
  /// Names the kind of checksum, "md5", "sha1" or "crc32", and the checksum that the file must have.
  ComplexDownloadOptions(Engine::Text checksumType, Engine::Text checksum, bool resumable = false,
                         int32_t threadCount = 1)
      : _checksumType(std::move(checksumType)),
        _checksum(std::move(checksum)),
        _resumable(resumable),
        _threadCount(threadCount) {}
  explicit ComplexDownloadOptions(bool resumable) : _resumable(resumable) {}
  explicit ComplexDownloadOptions(int32_t threadCount) : _resumable(true), _threadCount(threadCount) {}
  explicit ComplexDownloadOptions(const char*) = delete;  // would be a bool

  PROPERTY const Engine::Text& ChecksumType() const { return _checksumType; }
  PROPERTY const Engine::Text& Checksum() const { return _checksum; }
  /// Whether the download continues where an earlier attempt was interrupted.
  PROPERTY bool Resumable() const { return _resumable; }
  /// How many parts of the file are loaded at the same time.
  PROPERTY int32_t ThreadCount() const { return _threadCount; }
  PROPERTY float RequestTimeout() const { return _requestTimeout; }
  void SetRequestTimeout(float value) { _requestTimeout = value; }
  /// The most bytes that the file may have. A server that announces more is refused. 0 stands for any number.
  HIDDEN int64_t LargestSize() const { return _largestSize; }
  HIDDEN void SetLargestSize(int64_t value) { _largestSize = value; }
  PROPERTY const std::shared_ptr<ComplexDownloadOutputInfo>& OutputInfo() const { return _outputInfo; }

  void EnableResumable() { _resumable = true; }
  void EnableMultiThread(int32_t threadCount = 5) {
    _threadCount = threadCount;
    if (threadCount > 1) _resumable = true;
  }

 private:
  Engine::Text _checksumType;
  Engine::Text _checksum;
  bool _resumable = false;
  int32_t _threadCount = 1;
  float _requestTimeout = defaultRequestTimeout;
  int64_t _largestSize = 0;
  std::shared_ptr<ComplexDownloadOutputInfo> _outputInfo = std::make_shared<ComplexDownloadOutputInfo>();
};

/// A file of a queue. In C# its URL alone will do for one.
class DL::QueueItem {
  REFLECT()
 public:
  MARK(Implicit) explicit QueueItem(Engine::Text url) : _url(std::move(url)) {}

  PROPERTY const Engine::Text& Url() const { return _url; }
  PROPERTY Engine::Text FileName;  ///< The file's name. When it is blank, the last part of the URL is used.
  /// The folder for this file. The standard queue ignores it and uses one folder for all.
  PROPERTY Engine::Text DestDirectory;
  PROPERTY ComplexDownloadOptionsPtr Options;

 private:
  Engine::Text _url;
};

/// One download, which has been started already. Disposing it stops the download.
class DL::IDownloadDetail : public IYieldableAndAwaitable, public Engine::IDisposable {
  REFLECT()
 public:
  /// The key by which `IDownloadManager::GetByKey` finds this download.
  PROPERTY virtual Engine::Text Key() const = 0;
  virtual void SetKey(Engine::Text value) = 0;
  PROPERTY virtual Engine::Text Url() const = 0;
  PROPERTY virtual Engine::Text DestinationPath() const = 0;
  PROPERTY virtual ComplexDownloadOptionsPtr Options() const = 0;
  PROPERTY virtual DownloadStatus Status() const = 0;
  PROPERTY virtual float Progress() const = 0;  ///< The progress from 0 to 1.
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
  /// The HTTP status of the server's answer, or -1 before there is one.
  PROPERTY virtual int32_t HttpCode() const = 0;
  /// Stops the download: inside this call on the main thread, and soon afterwards on any other. For those who await it, it
  /// has failed.
  virtual void Stop() = 0;
  /// Sets both callbacks, which replace earlier ones and are called only while `owner` lives. When the download has
  /// ended already, `onDone` is called at once.
  virtual void SetCallbacks(const Lumora::Corla::IDestroyablePtr& owner, Engine::Action<float> onProgress,
                            Engine::Action<bool> onDone) = 0;
};

/// A fetch into memory.
class DL::IDownloadDetailResult : public IDownloadDetail {
  REFLECT()
 public:
  /// What was downloaded: `Bytes`, a text, a texture or an audio clip, whichever was asked for. None unless the
  /// download has succeeded.
  PROPERTY virtual Engine::Value ResultRaw() const = 0;
};

/// Several files that are downloaded one after another. When one fails, the whole queue ends.
class DL::IDownloadQueue : public IDownloadDetail {
  REFLECT()
 public:
  PROPERTY virtual Engine::Array<QueueItemPtr> Items() const = 0;
  /// The index of the file that is being downloaded, or -1 before the first.
  PROPERTY virtual int32_t CurrentIndex() const = 0;
  PROPERTY virtual IDownloadDetailPtr CurrentDetail() const = 0;
};

}  // namespace Pivra
