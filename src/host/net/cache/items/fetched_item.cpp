/*
 * Connects a subclass's `Fetch` task to the operation that callers wait for. A run gets its own
 * cancel source, which `StopCache` or the caller's token fires; when the task ends, `EndWith`
 * disposes of the source and finishes the operation.
 */
#include "host/net/cache/items/fetched_item.h"

#include "engine/files/files.h"
#include "host/base/global/global_token.h"
#include "host/net/cache/cache_support.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;

namespace {

Task<> EndWith(Task<> fetching, NimbraCacheOperationPtr operation, CancelSource source) {
  // Waits for the end without throwing, so the operation is finished after a failure, too.
  co_await WhenAny({fetching});
  source.Dispose();
  operation->Finish(fetching.Error());
}

}  // namespace

void FetchedItem::BeginCacheOperation(NimbraCacheOperationPtr op, CancelToken token) {
  StopCache();
  // The local copy stays with this run, since `_tokenSrc` may soon hold another run's source.
  const CancelSource source = _tokenSrc = Corla::GlobalToken::CreateSource({token});
  Forget(EndWith(Fetch(source.Token()), std::move(op), source));
}

void FetchedItem::StopCache() { Corla::Terminate(std::exchange(_tokenSrc, nullptr)); }

Task<> FetchedItem::Send(WebRequestPtr request, CancelToken token) {
  token.ThrowIfCancellationRequested();
  const auto sent = request->Send();
  const auto registration = token.Register([request] { request->Dispose(); });
  co_await sent->Promptly();  // other items wait for this one's place in the queue
}

void FetchedItem::CheckArrived() const {
  if (!Files::FileExists(CopyPath())) throw NoSuchFile(CopyPath());
}

}  // namespace Lumora::Nimbra::Caching
