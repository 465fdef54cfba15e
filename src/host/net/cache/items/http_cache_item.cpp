/*
 * Downloads a web file in one or more attempts and arranges the rare checks of old copies. `Fetch`
 * repeats `Attempt`, which has `CopyWriter` store the files on the worker and then takes over the
 * same meta in memory. `OnLoaded` judges by the marker's age whether a check is due.
 */
#include "host/net/cache/items/http_cache_item.h"

#include <random>

#include "engine/core/guarded.h"
#include "engine/files/files.h"
#include "host/base/time/timeout.h"
#include "host/net/cache/cache_support.h"
#include "host/net/cache/items/copy_writer.h"
#include "host/net/cache/items/remote_checksum_job_runner.h"
#include "host/services/dl/dl.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;
using Pivra::DL;

namespace {

constexpr TimeSpan kCheckInterval{60 * TimeSpan::kTicksPerDay};

// A missing marker counts as due. One written 59 days ago isn't, one written 60 days ago is.
bool IsCheckDue(const Text& marker) {
  return !Files::FileExists(marker) || DateTime::UtcNow() - Files::LastWriteTime(marker) >= kCheckInterval;
}

/// The checks wait for a while, so that they don't slow down whoever has just asked for the copies.
float PauseBeforeCheck() {
  static std::minstd_rand random(std::random_device{}());
  return std::uniform_real_distribution<float>(5, 10)(random);
}

// Cancellations stay cancellations, which `Fetch` may repeat. Errors that aren't HTTP ones, such
// as the writer's storage error, pass unchanged; the rest become download errors, which end the
// run.
[[noreturn]] void ThrowFailureOf(const WebRequest& request) {
  const ErrorPtr error = request.Error();
  if (dynamic_cast<const OperationCanceledException*>(error.get())) throw OperationCanceledException();
  if (!dynamic_cast<const HttpRequestException*>(error.get())) error->Throw();
  const auto type = request.IsResponseError() ? DL::ErrorType::HttpError : DL::ErrorType::NetworkError;
  throw DL::DownloadErrorException(type, error->Message());
}

}  // namespace

Text HttpCacheItem::GetChecksum(const WebRequest& request) { return ValidatorOf(request.Head()); }

void HttpCacheItem::OnLoaded() {
  if (!IsCached() || !IsCheckDue(MarkerPath(CopyPath()))) return;
  RemoteChecksumJobRunner::Add(Url(), Meta().checksum, CopyPath(), PauseBeforeCheck());
  // Written before the check has run, so that loading the item again doesn't queue the same check.
  Guarded([&] { WriteMarker(CopyPath()); });  // the copy is good without it
}

void HttpCacheItem::UpdateMetaData() {
  FetchedItem::UpdateMetaData();
  WriteMarker(CopyPath());
}

Task<> HttpCacheItem::Fetch(CancelToken token) {
  const auto self = shared_from_this();
  const CacheSettings settings = Settings ? *Settings : CacheSettings();
  // With `retryTimes` 3, `left` runs 2, 1, 0, which makes three attempts; 0 or less still makes
  // one.
  for (int32_t left = std::max(settings.retryTimes, 1) - 1;; --left) {
    try {
      co_return co_await Attempt(settings.timeOut, token);
    } catch (const DL::DownloadErrorException&) {
      throw;
    } catch (const Engine::Exception&) {
      // A cancellation by the caller lands here like a timeout, but the next `Attempt` throws at
      // its first line, before a request is made.
      if (left == 0 || IsOffline()) throw;
    }
    LogInfo(fmt::format("cache error: {}, retrying {}...", Url(), left));
  }
}

Task<> HttpCacheItem::Attempt(float timeOut, CancelToken token) {
  token.ThrowIfCancellationRequested();
  // One snapshot serves both the writer and `TakeOverMeta`, so memory matches the file even if the
  // item's meta changes during the transfer.
  const CacheItemMeta meta = Meta();
  const WebRequestPtr request = WebRequest::Get(Url());
  request->DownloadTo(std::make_shared<CopyWriter>(CopyPath(), meta));
  const CancelSource deadline = Corla::Timeout::Start(timeOut, token);
  co_await Send(request, deadline.Token());
  deadline.Dispose();
  token.ThrowIfCancellationRequested();
  if (request->Error()) ThrowFailureOf(*request);
  CheckArrived();
  TakeOverMeta(WithValidator(meta, request->Head()));
}

}  // namespace Lumora::Nimbra::Caching
