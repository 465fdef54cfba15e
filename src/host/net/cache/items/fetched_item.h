#pragma once

#include "engine/web/web_request.h"
#include "host/net/cache/nimbra_cache_item.h"

namespace Lumora::Nimbra::Caching {

/// An item whose copy is fetched by a web request. The request's worker puts the copy into its place in one step.
class FetchedItem : public NimbraCacheItem {
  REFLECT()
 public:
  using NimbraCacheItem::NimbraCacheItem;

 protected:
  /// The operation ends when this task ends, and with its error. The item lives until then. But after the token has
  /// fired, the item's state may belong to another run.
  HIDDEN virtual Engine::Task<> Fetch(Engine::CancelToken token) = 0;
  /// Sends the request and waits for its end. When the token has been cancelled, no file changes any more.
  HIDDEN static Engine::Task<> Send(Engine::WebRequestPtr request, Engine::CancelToken token);
  /// Throws when the copy is missing: it may have been deleted before the main thread went on.
  HIDDEN void CheckArrived() const;

  void BeginCacheOperation(NimbraCacheOperationPtr op, Engine::CancelToken token) override;
  void StopCache() override;

 private:
  HIDDEN Engine::CancelSource _tokenSrc = nullptr;
};

}  // namespace Lumora::Nimbra::Caching
