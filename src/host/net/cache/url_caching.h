#pragma once

#include "engine/core/event.h"
#include "engine/files/stream.h"
#include "engine/tasks/cancellation.h"
#include "host/services/awaitable.h"

namespace Lumora::Nimbra::Caching {

/// Gives the path of a URL's copy, or an error. It may be done already when `GetFile` returns it. Awaiting it never
/// throws.
class UrlCachingDetail : public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }

  /// The path of the copy, or none unless it was fetched.
  PROPERTY Engine::Text FilePath() const { return _filePath; }
  PROPERTY Engine::ErrorPtr Exception() const { return _exception; }
  PROPERTY float Progress() const { return _filePath == nullptr ? 0 : 1; }
  Engine::StreamPtr OpenRead() const;  ///< Opens the copy. Nobody else can open it until the caller closes the stream.

 private:
  friend class UrlCaching;
  HIDDEN UrlCachingDetail() = default;
  HIDDEN static Engine::Task<> Run(std::shared_ptr<UrlCachingDetail> self, Engine::Text url, Engine::CancelToken token);

  HIDDEN Engine::Event<> _complete;
  HIDDEN std::atomic<bool> _isDone = false;
  Engine::Text _filePath;
  Engine::ErrorPtr _exception;
};
using UrlCachingDetailPtr = std::shared_ptr<UrlCachingDetail>;

/// Gives a local path for a URL. The copies lie in the default pool.
///
///     auto detail = UrlCaching::GetFile(url, token);
///     co_await detail;
///     if (!detail->Exception()) Load(detail->FilePath());
class UrlCaching {
  REFLECT()
 public:
  /// Fetches the copy of a URL, if there is none yet. Calls for the same URL share one transfer, and only the token of
  /// the first call can stop it.
  static UrlCachingDetailPtr GetFile(const Engine::Text& url, Engine::CancelToken token = {});
  /// Deletes the copy of a URL, so that the next call fetches it again. Call this for a file that can't be what the URL
  /// stands for: a network with a login page answers every request with that page.
  static void Discard(const Engine::Text& url);
  /// The path where the URL's copy lies, or would lie if there is none.
  static Engine::Text GetCachePath(const Engine::Text& url);
};

/// Lists the fetches that haven't ended, for callers that want to limit their own number. The fetches themselves don't
/// wait for one another here.
class UrlCachingQueue {
  REFLECT()
 public:
  static inline int32_t maxConcurrentNumber = 5;
  static inline std::vector<UrlCachingDetailPtr> queue;
  PROPERTY static bool CanStartCache() { return std::ssize(queue) < maxConcurrentNumber; }
};

}  // namespace Lumora::Nimbra::Caching
