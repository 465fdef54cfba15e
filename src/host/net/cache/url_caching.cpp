/*
 * Gets a URL's copy through the default pool and reports its path or its error in a
 * `UrlCachingDetail`. `GetFile` starts `Run`, which lists the detail in `UrlCachingQueue` until
 * `Fetch` has ended.
 */
#include "host/net/cache/url_caching.h"

#include "engine/core/call_each.h"
#include "host/net/cache/cache_support.h"
#include "host/net/cache/nimbra_caching.h"
#include "host/services/fidi/fidi.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;
using namespace Pivra;

namespace {

Task<Text> Fetch(Text url, CancelToken token) {
  const NimbraCachePoolPtr pool = NimbraCaching::GetPool();
  NimbraCacheItemPtr item = pool->Reuse(url, nullptr, {});
  // `Add` starts nothing itself; its `true` announces the `StartCache` below.
  if (!item) item = pool->Add(url, nullptr, true);
  if (!item->IsCached()) {
    const NimbraCacheOperationPtr operation = item->StartCache(token);
    co_await operation;
    // Awaiting the operation doesn't throw, so its error is raised here. A cancelled token goes
    // before it.
    token.ThrowIfCancellationRequested();
    if (operation->Exception()) operation->Exception()->Throw();
  }
  co_return item->FilePath();
}

}  // namespace

Task<> UrlCachingDetail::Run(UrlCachingDetailPtr self, Text url, CancelToken token) {
  auto& running = UrlCachingQueue::queue;
  running.push_back(self);
  try {
    self->_filePath = co_await Fetch(url, token);
  } catch (...) {
    self->_exception = CurrentError();
  }
  // Set after the path or error and before the listeners run, so whoever sees it finds the result.
  // The detail also leaves the list first, so a listener that asks `CanStartCache` doesn't count
  // it.
  self->_isDone = true;
  if (const auto own = std::ranges::find(running, self); own != running.end()) running.erase(own);
  CallEach(self->_complete.Take());
}

StreamPtr UrlCachingDetail::OpenRead() const {
  if (!_isDone || _filePath == nullptr) throw InvalidOperationException("缓存加载失败或尚未缓存完毕");
  if (!FiDi::Exists(_filePath).IsFile()) throw NoSuchFile(_filePath);
  return FiDi::Open(_filePath);
}

UrlCachingDetailPtr UrlCaching::GetFile(const Text& url, CancelToken token) {
  RequireMainThread();
  const UrlCachingDetailPtr detail(new UrlCachingDetail());
  Forget(UrlCachingDetail::Run(detail, url, std::move(token)));
  return detail;
}

void UrlCaching::Discard(const Text& url) { NimbraCaching::GetCacheFile(url, nullptr, false)->DeleteCache(); }

Text UrlCaching::GetCachePath(const Text& url) {
  return NimbraCaching::GetCacheFilePathInternal(NimbraCaching::GetPoolPath(nullptr), url);
}

}  // namespace Lumora::Nimbra::Caching
