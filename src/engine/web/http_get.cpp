#include "engine/web/http_get.h"

#include <curl/curl.h>

#include "engine/core/handle.h"
#include "engine/core/unicode.h"
#include "engine/files/io_exception.h"

namespace Engine {
namespace {

constexpr long kMostRedirects = 10;
constexpr long kConnectSeconds = 30;
constexpr long kSilentSeconds = 60;  // a connection on which nothing comes is dead

struct Receiver {
  std::function<void(std::span<const uint8_t>)> receive;
  ErrorPtr error;

  static size_t Write(const char* data, size_t, size_t count, Receiver* self) {
    try {
      self->receive({reinterpret_cast<const uint8_t*>(data), count});
      return count;
    } catch (...) {
      self->error = CurrentError();
      return CURL_WRITEFUNC_ERROR;
    }
  }
};

}  // namespace

int32_t HttpGet(const Text& url, const CancelToken& stop, std::function<void(std::span<const uint8_t>)> receive) {
  static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
  if (started != CURLE_OK) throw IOException(curl_easy_strerror(started));
  // Catalogs name files with spaces and Chinese letters; on the wire those are escaped.
  Handle<CURLU, curl_url_cleanup> address(curl_url());
  if (curl_url_set(address.get(), CURLUPART_URL, url.CString(), CURLU_URLENCODE) != CURLUE_OK) {
    throw ArgumentException(fmt::format("Not a URL: {}", url), "url");
  }

  Receiver receiver{std::move(receive), nullptr};
  char reason[CURL_ERROR_SIZE] = "";
  Handle<CURLM, curl_multi_cleanup> loop(curl_multi_init());
  Handle<CURL, curl_easy_cleanup> request(curl_easy_init());
  auto set = [&](CURLoption option, auto value) { curl_easy_setopt(request.get(), option, value); };
  set(CURLOPT_CURLU, address.get());
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  // What began safely stays so.
  set(CURLOPT_REDIR_PROTOCOLS_STR,
      Unicode::EqualsIgnoreCase(url.View().substr(0, 6), "https:") ? "https" : "http,https");
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, kMostRedirects);
  set(CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, kSilentSeconds);
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_ERRORBUFFER, reason);
  set(CURLOPT_WRITEFUNCTION, &Receiver::Write);
  set(CURLOPT_WRITEDATA, &receiver);

  curl_multi_add_handle(loop.get(), request.get());
  auto wake = stop.Register([&] { curl_multi_wakeup(loop.get()); });
  int running = 1;
  while (true) {
    stop.ThrowIfCancellationRequested();
    curl_multi_perform(loop.get(), &running);
    if (running == 0) break;
    curl_multi_poll(loop.get(), nullptr, 0, 1000, nullptr);
  }

  int left;
  const CURLMsg* end = curl_multi_info_read(loop.get(), &left);
  CURLcode result = end ? end->data.result : CURLE_FAILED_INIT;
  if (receiver.error) receiver.error->Throw();
  if (result != CURLE_OK) throw IOException(*reason ? reason : curl_easy_strerror(result));
  long status = 0;
  curl_easy_getinfo(request.get(), CURLINFO_RESPONSE_CODE, &status);
  return static_cast<int32_t>(status);
}

}  // namespace Engine
