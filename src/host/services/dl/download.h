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
  Engine::Text Message() const override;  ///< "[Timeout] " and what was said.

 private:
  DL::ErrorType _errorType;
};

/// What the server said about the file.
struct DL::ComplexDownloadOutputInfo {
  REFLECT()
  PROPERTY Engine::Text ETag;
  PROPERTY int64_t ContentLength = 0;
};

/// How a file is downloaded. All downloads that are given the same object share it.
class DL::ComplexDownloadOptions {
  REFLECT()
 public:
  ComplexDownloadOptions() = default;  ///< In one go, and unchecked.
  /// "md5", "sha1" or "crc32", and what it must be.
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
  PROPERTY bool Resumable() const { return _resumable; }         ///< Goes on where it was interrupted.
  PROPERTY int32_t ThreadCount() const { return _threadCount; }  ///< Parts that are loaded side by side.
  PROPERTY float RequestTimeout() const { return _requestTimeout; }
  void SetRequestTimeout(float value) { _requestTimeout = value; }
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
  std::shared_ptr<ComplexDownloadOutputInfo> _outputInfo = std::make_shared<ComplexDownloadOutputInfo>();
};

/// A file of a queue. In C# its URL alone will do for one.
class DL::QueueItem {
  REFLECT()
 public:
  MARK(Implicit) explicit QueueItem(Engine::Text url) : _url(std::move(url)) {}

  PROPERTY const Engine::Text& Url() const { return _url; }
  PROPERTY Engine::Text FileName;       ///< When blank, the URL's last segment.
  PROPERTY Engine::Text DestDirectory;  ///< The standard queue puts everything into its own folder.
  PROPERTY ComplexDownloadOptionsPtr Options;

 private:
  Engine::Text _url;
};

/// A download, from its start on. Disposing it stops it.
class DL::IDownloadDetail : public IYieldableAndAwaitable, public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual Engine::Text Key() const = 0;  ///< For `IDownloadManager::GetByKey`.
  virtual void SetKey(Engine::Text value) = 0;
  PROPERTY virtual Engine::Text Url() const = 0;
  PROPERTY virtual Engine::Text DestinationPath() const = 0;
  PROPERTY virtual ComplexDownloadOptionsPtr Options() const = 0;
  PROPERTY virtual DownloadStatus Status() const = 0;
  PROPERTY virtual float Progress() const = 0;  ///< 0 to 1.
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
  PROPERTY virtual int32_t HttpCode() const = 0;  ///< -1 before the first answer.
  /// Ends it inside this call. Whoever waits for it sees a failure.
  virtual void Stop() = 0;
  /// Both are called while `owner` lives, and replace earlier ones. A finished download calls `onDone` at once.
  virtual void SetCallbacks(const Lumora::Corla::IDestroyablePtr& owner, Engine::Action<float> onProgress,
                            Engine::Action<bool> onDone) = 0;
};

/// A fetch into memory.
class DL::IDownloadDetailResult : public IDownloadDetail {
  REFLECT()
 public:
  /// `Bytes`, a text, a texture or an audio clip, as was asked for; none unless it succeeded.
  PROPERTY virtual Engine::Value ResultRaw() const = 0;
};

/// Several files as one download. It ends with the first one that fails.
class DL::IDownloadQueue : public IDownloadDetail {
  REFLECT()
 public:
  PROPERTY virtual Engine::Array<QueueItemPtr> Items() const = 0;
  PROPERTY virtual int32_t CurrentIndex() const = 0;  ///< -1 before the first.
  PROPERTY virtual IDownloadDetailPtr CurrentDetail() const = 0;
};

}  // namespace Pivra
