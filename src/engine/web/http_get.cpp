/*
 * Fetches one URL on the calling thread and hands the body to a receiver as it arrives. Setting up
 * a `Transfer` configures the request, and `Run` then drives it until it ends, fails or is
 * cancelled. It uses libcurl's multi interface for a single request because its wait can be woken
 * from another thread.
 */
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

class Transfer {
 public:
  Transfer(const Text& url, const Receiver& receive) : _receive(receive) {
    // Catalogs name files with spaces and Chinese letters; on the wire those are escaped.
    if (curl_url_set(_address.get(), CURLUPART_URL, url.CString(), CURLU_URLENCODE) != CURLUE_OK) {
      throw ArgumentException(fmt::format("Not a URL: {}", url), "url");
    }
    const bool isSecure = Unicode::EqualsIgnoreCase(url.View().substr(0, 6), "https:");
    Set(CURLOPT_CURLU, _address.get());
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");  // what began safely stays so
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, kMostRedirects);
    Set(CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
    // Together with the next line: less than one byte a second for that many seconds ends the
    // transfer.
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, kSilentSeconds);
    // Keeps libcurl from using signals for its timeouts, which would be unsound with several
    // threads.
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_ERRORBUFFER, _reason);
    Set(CURLOPT_WRITEFUNCTION, &Write);
    Set(CURLOPT_WRITEDATA, this);
    curl_multi_add_handle(_loop.get(), _request.get());
  }

  /// Returns the answer's status.
  int32_t Run(const CancelToken& stop) {
    // A wakeup that comes before the wait isn't lost: the next poll returns at once, and the loop
    // then sees the cancelled token.
    auto wake = stop.Register([this] { curl_multi_wakeup(_loop.get()); });
    while (true) {
      stop.ThrowIfCancellationRequested();
      int running = 0;
      curl_multi_perform(_loop.get(), &running);
      if (running == 0) break;
      curl_multi_poll(_loop.get(), nullptr, 0, 1000, nullptr);
    }
    // Comes before libcurl's result, which would only say that writing failed and hide the
    // receiver's own error.
    if (_error) _error->Throw();
    int left;
    const CURLMsg* end = curl_multi_info_read(_loop.get(), &left);
    const CURLcode result = end ? end->data.result : CURLE_FAILED_INIT;
    // The buffer holds the more precise message, but stays empty when libcurl has none to add.
    if (result != CURLE_OK) throw IOException(*_reason ? _reason : curl_easy_strerror(result));
    long status = 0;
    curl_easy_getinfo(_request.get(), CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int32_t>(status);
  }

 private:
  void Set(CURLoption option, auto value) { curl_easy_setopt(_request.get(), option, value); }

  // An exception must not pass through libcurl's C code, so it is kept here and thrown again by
  // `Run`. The unnamed size is always 1, so `count` is in bytes.
  static size_t Write(const char* data, size_t, size_t count, Transfer* self) {
    try {
      self->_receive({reinterpret_cast<const uint8_t*>(data), count});
      return count;
    } catch (...) {
      self->_error = CurrentError();
      return CURL_WRITEFUNC_ERROR;
    }
  }

  const Receiver& _receive;
  ErrorPtr _error;  // what it has thrown
  char _reason[CURL_ERROR_SIZE] = "";
  // Members end in reverse order, so the address outlives the request, which uses it without a
  // copy.
  Handle<CURLU, curl_url_cleanup> _address{curl_url()};
  Handle<CURLM, curl_multi_cleanup> _loop{curl_multi_init()};
  Handle<CURL, curl_easy_cleanup> _request{curl_easy_init()};  // ends before the loop that it is part of
};

}  // namespace

int32_t HttpGet(const Text& url, const Receiver& receive, const CancelToken& stop) {
  // Runs once, even when several threads arrive together. The result is kept, so after a failed
  // start each call throws.
  static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
  if (started != CURLE_OK) throw IOException(curl_easy_strerror(started));
  // An error status isn't treated as a failure: the body of a 404 goes to `receive` as well, and
  // the caller has to check the status.
  return Transfer(url, receive).Run(stop);
}

}  // namespace Engine
