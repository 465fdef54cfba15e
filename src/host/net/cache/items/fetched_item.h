#pragma once

#include "engine/web/web_request.h"
#include "host/net/cache/nimbra_cache_item.h"

namespace Lumora::Nimbra::Caching {

/// A kind whose copy a web request brings into the pool. The request's worker puts it into its place in one step.
class FetchedItem : public NimbraCacheItem {
  REFLECT()
 public:
  using NimbraCacheItem::NimbraCacheItem;

 protected:
  /// The operation ends as this does. The item outlives it, but once the token has fired its state is another run's.
  HIDDEN virtual Engine::Task<> Fetch(Engine::CancelToken token) = 0;
  /// Sends the request and waits for its end. When the token has been cancelled, no file changes any more.
  HIDDEN static Engine::Task<> Send(Engine::WebRequestPtr request, Engine::CancelToken token);
  HIDDEN void CheckArrived() const;  ///< The copy may have been deleted before the main thread heard of it.

  void BeginCacheOperation(NimbraCacheOperationPtr op, Engine::CancelToken token) override;
  void StopCache() override;

 private:
  HIDDEN Engine::CancelSource _tokenSrc = nullptr;
};

}  // namespace Lumora::Nimbra::Caching
