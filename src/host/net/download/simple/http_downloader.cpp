#include "host/net/download/simple/http_downloader.h"

#include "engine/application/app.h"
#include "engine/tasks/workers.h"
#include "host/base/time/timeout.h"
#include "host/net/download/download_statistics.h"
#include "host/net/download/download_tokens.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

/// Finishes when the head has arrived, so that the client's time limit doesn't end a slow body.
Task<HttpResponsePtr> Send(HttpMethod method, const Text& url, const CancelToken& token = {}) {
  return HttpDownloader::httpFactory().For(url)->Send({method, url}, HttpClient::Completion::Headers, token);
}

Bytes Counted(Bytes body) {
  ReportTraffic(std::ssize(body.Span()));
  return body;
}

void LogFailure() {
  if (App::IsPlaying()) Pivra::Log::Exception();
}

}  // namespace

HttpClientFactory& HttpDownloader::httpFactory() {
  static HttpClientFactory& factory = *new HttpClientFactory();
  return factory;
}

int64_t HttpDownloader::HeadSize(const Text& url) {
  try {
    const HttpResponsePtr response = Send(HttpMethod::Head, url).Result();
    return response->Head().status == 200 ? response->Head().ContentLength() : -1;
  } catch (const Exception&) {
    return -1;
  }
}

Task<int64_t> HttpDownloader::HeadSizeAsync(Text url, CancelToken token) {
  try {
    const HttpResponsePtr response = co_await Send(HttpMethod::Head, url, token);
    co_return response->Head().status > 400 ? 0 : std::max<int64_t>(response->Head().ContentLength(), 0);
  } catch (const Exception&) {
    co_return 0;
  }
}

Task<int64_t> HttpDownloader::HeadSizeAsync(Text url) {
  CancelSource limit = Lumora::Corla::Timeout::Start(DL::defaultRequestTimeout);
  const int64_t size = co_await HeadSizeAsync(std::move(url), limit.Token());
  limit.Dispose();
  co_return size;
}

Bytes HttpDownloader::Get(const Text& url) {
  try {
    const HttpResponsePtr response = Send(HttpMethod::Get, url).Result();
    return response->Head().status == 200 ? Counted(response->ReadBytes()) : nullptr;
  } catch (const Exception&) {
    LogFailure();
    return nullptr;
  }
}

Task<Bytes> HttpDownloader::GetAsync(Text url, CancelToken token) {
  auto fetch = [url] {
    const HttpResponsePtr response = Send(HttpMethod::Get, url).Result();
    response->Head().ThrowUnlessSuccess();
    return response->ReadBytes();
  };
  try {
    co_return Counted(co_await Workers::Run(fetch, token));
  } catch (const Exception&) {
    LogFailure();
    co_return nullptr;
  }
}

Task<Bytes> HttpDownloader::GetAsync(Text url) {
  DownloadTokens tokens;
  Bytes body = co_await GetAsync(std::move(url), tokens.OperatorToken());
  tokens.Dispose();
  co_return body;
}

}  // namespace Pivra::Impl::DL::Default
