#pragma once

#include "engine/core/event.h"
#include "engine/files/stream.h"
#include "engine/tasks/cancellation.h"
#include "host/services/awaitable.h"

namespace Lumora::Nimbra::Caching {

/// Ends with the path of a URL's copy or with an error, perhaps before its caller has it. Awaiting it never throws.
class UrlCachingDetail : public Pivra::IYieldableAndAwaitable {
  REFLECT()
 public:
  void AddComplete(Engine::Action<> callback) override { _complete += std::move(callback); }
  void RemoveComplete(const Engine::Action<>& callback) override { _complete -= callback; }
  bool IsDone() const override { return _isDone; }

  PROPERTY Engine::Text FilePath() const { return _filePath; }  ///< None unless it has succeeded.
  PROPERTY Engine::ErrorPtr Exception() const { return _exception; }
  PROPERTY float Progress() const { return _filePath == nullptr ? 0 : 1; }
  Engine::StreamPtr OpenRead() const;  ///< The caller has the file alone until it closes this.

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

/// The cache as loaders want it: a URL goes in, a local path comes out. Copies lie in the default pool.
///
///     auto detail = UrlCaching::GetFile(url, token);
///     co_await detail;
///     if (!detail->Exception()) Load(detail->FilePath());
class UrlCaching {
  REFLECT()
 public:
  /// Calls for the same URL share one transfer, which only the token of the URL's first call can stop.
  static UrlCachingDetailPtr GetFile(const Engine::Text& url, Engine::CancelToken token = {});
  static Engine::Text GetCachePath(const Engine::Text& url);  ///< Whether there is a copy or not.
};

/// The details that haven't ended, for callers that want to hold back by themselves. Nothing waits for it.
class UrlCachingQueue {
  REFLECT()
 public:
  static inline int32_t maxConcurrentNumber = 5;
  static inline std::vector<UrlCachingDetailPtr> queue;
  PROPERTY static bool CanStartCache() { return std::ssize(queue) < maxConcurrentNumber; }
};

}  // namespace Lumora::Nimbra::Caching
