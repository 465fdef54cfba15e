#include "engine/web/http_transfer.h"

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>

#include "engine/core/handle.h"
#include "engine/core/unicode.h"
#include "engine/web/network.h"
#include "engine/web/trusted_certificates.h"
#include "engine/web/url.h"

namespace Engine {
namespace {

constexpr long kMostRedirects = 10;
constexpr long kPatienceSeconds = 300;    // for a connection, and with one on which nothing comes
constexpr long kReadSize = 128 << 10;     // from the socket
constexpr size_t kMostUntaken = 1 << 20;  // then the sender has to wait
constexpr size_t kLargestHead = 256 << 10;

void AddHeaderLine(std::vector<HttpHeader>& headers, std::string_view line) {
  const bool continuesLast = line.starts_with(' ') || line.starts_with('\t');
  if (continuesLast && !headers.empty()) {
    Text& value = headers.back().value;
    value = Unicode::Trim(fmt::format("{} {}", value, Unicode::Trim(line)));
  } else if (const size_t colon = line.find(':'); colon != line.npos) {
    headers.push_back({Unicode::Trim(line.substr(0, colon)), Unicode::Trim(line.substr(colon + 1))});
  }
}

/// The sockets of all connections by their two ends, which is how libcurl names them. For the network's thread.
std::map<std::string, curl_socket_t>& Sockets() {
  static auto& sockets = *new std::map<std::string, curl_socket_t>();
  return sockets;
}

int PortOf(curl_socket_t socket) {
  sockaddr_in6 end{};  // where others have their port, too
  socklen_t size = sizeof end;
  return getsockname(socket, reinterpret_cast<sockaddr*>(&end), &size) == 0 ? ntohs(end.sin6_port) : -1;
}

/// "example.com:8080"
std::string_view ServerOf(std::string_view url) {
  const size_t scheme = url.find("://");
  if (scheme != url.npos) url.remove_prefix(scheme + 3);
  return url.substr(0, url.find_first_of("/?#"));
}

/// Whether a header only says which answer is wanted. Any other may be a secret between a game and its server.
bool IsForAnyServer(std::string_view name) {
  constexpr std::string_view kNames[] = {"Accept", "Accept-Language", "If-Range", "Range", "User-Agent"};
  return std::ranges::any_of(kNames, [&](std::string_view known) { return Unicode::EqualsIgnoreCase(name, known); });
}

}  // namespace

/// A transfer as the network's thread and the reader share it.
class Exchange : public std::enable_shared_from_this<Exchange> {
 public:
  void Start(const HttpRequest& request) {
    if (Url::HostOf(request.url) == nullptr) return End(Failure(fmt::format("Not a URL: {}", request.url)));
    _handle.reset(curl_easy_init());
    SetRules();
    SetCallbacks();
    SetRequest(request);
    Network::Get().Add(_handle.get(), [self = shared_from_this()](CURLcode result) { self->OnEnd(result); });
  }

  Task<HttpHead> Head() const { return _headSource.Get(); }

  Task<> Ready() {
    std::lock_guard lock(_mutex);
    if (!_untaken.empty() || _hasEnded) return Task<>::Completed();
    if (!_reader) _reader.emplace();
    return _reader->Get();
  }

  bool Take(HttpTransfer::Piece& piece) {
    piece.clear();
    std::lock_guard lock(_mutex);
    piece.swap(_untaken);
    if (std::exchange(_isPaused, false)) {
      Network::Get().Post([self = shared_from_this()] { self->Resume(); });
    }
    if (!piece.empty() || !_hasEnded) return true;
    if (_error) _error->Throw();
    return false;
  }

  void Abort(ErrorPtr reason) {
    std::unique_lock lock(_mutex);
    if (std::exchange(_isAborted, true)) return;
    if (!_hasEnded) Network::Get().Post([self = shared_from_this()] { self->Release(); });
    _hasEnded = true;
    _error = reason;
    _untaken = HttpTransfer::Piece();  // `{}` would keep the memory
    WakeReader(lock);
    _headSource.SetError(std::move(reason));
  }

  /// Aborts only a transfer that is still running, because making an error costs time and nobody would see it.
  void AbortIfRunning() {
    if (!HasEnded()) Abort(std::make_shared<ObjectDisposedException>("The transfer was given up."));
  }

 private:
  static ErrorPtr Failure(Text message) { return std::make_shared<HttpRequestException>(std::move(message)); }

  bool HasEnded() {
    std::lock_guard lock(_mutex);
    return _hasEnded;
  }

  void Set(CURLoption option, auto value) { curl_easy_setopt(_handle.get(), option, value); }

  void SetRules() {
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, kMostRedirects);
    // A slow reader can hold back a connection of its own; one of many streams in a connection it can't.
    Set(CURLOPT_HTTP_VERSION, long{CURL_HTTP_VERSION_1_1});
    Set(CURLOPT_CONNECTTIMEOUT, kPatienceSeconds);
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, kPatienceSeconds);
    Set(CURLOPT_BUFFERSIZE, kReadSize);
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
    // Without this, ending a transfer would wait until its host's name is looked up, and all others would wait, too.
    Set(CURLOPT_QUICK_EXIT, 1L);
    // The library knows only one place for certificates, and reads them anew for each connection.
    Set(CURLOPT_CAPATH, static_cast<const char*>(nullptr));
    Set(CURLOPT_CAINFO, static_cast<const char*>(nullptr));
    Set(CURLOPT_CA_CACHE_TIMEOUT, 0L);
    Set(
        CURLOPT_SSL_CTX_FUNCTION, +[](CURL*, SSL_CTX* connection, void*) {
          TrustedCertificates::Join(connection);
          return CURLE_OK;
        });
  }

  void SetCallbacks() {
    Set(CURLOPT_ERRORBUFFER, _reason);
    Set(CURLOPT_PREREQDATA, this);
    Set(
        CURLOPT_PREREQFUNCTION, +[](Exchange* self, char* peer, char* own, int peerPort, int ownPort) {
          return self->OnConnected(fmt::format("{} {} {} {}", peer, peerPort, own, ownPort), ownPort);
        });
    Set(CURLOPT_SOCKOPTDATA, this);
    Set(
        CURLOPT_SOCKOPTFUNCTION, +[](Exchange* self, curl_socket_t socket, curlsocktype) {
          self->_opened.push_back(socket);
          return CURL_SOCKOPT_OK;
        });
    Set(CURLOPT_HEADERDATA, this);
    Set(
        CURLOPT_HEADERFUNCTION,
        +[](char* line, size_t, size_t size, Exchange* self) { return self->OnHeadLine({line, size}); });
    Set(CURLOPT_WRITEDATA, this);
    Set(
        CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t size, Exchange* self) {
          return self->OnBody({reinterpret_cast<const uint8_t*>(data), size});
        });
  }

  void SetRequest(const HttpRequest& request) {
    _url = Url::ForWire(request.url);
    Set(CURLOPT_URL, _url.c_str());
    auto say = [this](const std::string& line, bool isForAnyServer = true) {
      _lines.reset(curl_slist_append(_lines.release(), line.c_str()));
      if (isForAnyServer) _linesForAnyServer.reset(curl_slist_append(_linesForAnyServer.release(), line.c_str()));
    };
    say("Accept-Encoding: identity");  // a file is kept as it comes
    for (const auto& [name, value] : request.Headers()) {
      // "name:" would take it out
      say(value.IsBlank() ? name + ";" : fmt::format("{}: {}", name, value), IsForAnyServer(name));
    }
    if (request.method == HttpMethod::Head) Set(CURLOPT_NOBODY, 1L);
    if (request.method == HttpMethod::Post) {
      const HttpContent content = request.content.value_or(HttpContent());
      Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(content.bytes.Span().size()));
      Set(CURLOPT_COPYPOSTFIELDS, content.bytes.Span().empty() ? "" : ViewOf(content.bytes).data());
      say(content.type.IsEmpty() ? "Content-Type:" : "Content-Type: " + content.type);
      say("Expect:");
    }
    Set(CURLOPT_HTTPHEADER, _lines.get());
  }

  /// Before each request of a chain of redirects is sent.
  int OnConnected(const std::string& ends, int ownPort) {
    const char* url = "";
    curl_easy_getinfo(_handle.get(), CURLINFO_EFFECTIVE_URL, &url);
    if (!Unicode::EqualsIgnoreCase(ServerOf(url), ServerOf(_url))) Set(CURLOPT_HTTPHEADER, _linesForAnyServer.get());
    LeaveUnreadConnection(ends, ownPort);
    const bool isSecure = Unicode::EqualsIgnoreCase(std::string_view(url).substr(0, 6), "https:");
    if (!std::exchange(_wasSecure, isSecure) || isSecure) return CURL_PREREQFUNC_OK;
    End(Failure("A redirect leads from https to http."));
    return CURL_PREREQFUNC_ABORT;
  }

  /// What a server has sent beyond the length that it announced would pass for the next answer on the same connection.
  /// When sending fails on a kept connection, libcurl takes a new one.
  void LeaveUnreadConnection(const std::string& ends, int ownPort) {
    for (const curl_socket_t socket : std::exchange(_opened, {})) {
      if (PortOf(socket) != ownPort) continue;
      std::erase_if(Sockets(), [&](const auto& each) { return each.second == socket; });  // that one was closed
      Sockets()[ends] = socket;
      return;
    }
    const auto kept = Sockets().find(ends);
    pollfd unread{kept == Sockets().end() ? -1 : kept->second, POLLIN, 0};
    if (poll(&unread, 1, 0) > 0) shutdown(unread.fd, SHUT_RDWR);
  }

  size_t OnHeadLine(std::string_view line) {
    if ((_headSize += line.size()) > kLargestHead) End(Failure("The answer's head has no end."));
    else if (!_headSource.Get().IsCompleted()) ReadHeadLine(line);  // else it is a trailer
    return HasEnded() ? CURL_WRITEFUNC_ERROR : line.size();
  }

  void ReadHeadLine(std::string_view line) {
    if (line == "\r\n" || line == "\n") return OnHead(std::exchange(_head, {}));
    if (line.starts_with("HTTP/")) _head = {};  // a redirect may have had trailers
    else AddHeaderLine(_head.headers, line);
  }

  void OnHead(HttpHead head) {
    long status = 0;
    curl_easy_getinfo(_handle.get(), CURLINFO_RESPONSE_CODE, &status);
    head.status = static_cast<int32_t>(status);
    const bool leadsOn = status < 200 || (status / 100 == 3 && !head.Header("Location").IsEmpty());
    if (leadsOn) return;
    // libcurl would pick one of several lengths, and a part of the body might pass for the whole.
    const bool isLengthUnclear = head.Header("Content-Length") != nullptr && head.ContentLength() < 0;
    if (isLengthUnclear && !head.IsChunked()) End(Failure("The answer's length can't be read."));
    else _headSource.SetResult(std::move(head));
  }

  size_t OnBody(std::span<const uint8_t> data) {
    std::unique_lock lock(_mutex);
    if (_hasEnded || !_headSource.Get().IsCompleted()) return CURL_WRITEFUNC_ERROR;
    if (_untaken.size() >= kMostUntaken) {
      _isPaused = true;
      return CURL_WRITEFUNC_PAUSE;
    }
    _untaken.insert(_untaken.end(), data.begin(), data.end());
    WakeReader(lock);
    return data.size();
  }

  void Resume() {
    if (_handle && curl_easy_pause(_handle.get(), CURLPAUSE_CONT) != CURLE_OK) OnEnd(CURLE_WRITE_ERROR);
  }

  void OnEnd(CURLcode result) {
    Release();
    if (result != CURLE_OK) End(Failure(*_reason ? _reason : curl_easy_strerror(result)));
    else End(_headSource.Get().IsCompleted() ? nullptr : Failure("The answer ends within its head."));
  }

  void End(const ErrorPtr& error) {
    std::unique_lock lock(_mutex);
    if (std::exchange(_hasEnded, true)) return;
    _error = error;
    WakeReader(lock);
    if (error) _headSource.SetError(error);
  }

  void Release() {
    Network::Get().Remove(_handle.get());
    _handle.reset();
  }

  /// Unlocks: the reader may go on inside this call.
  void WakeReader(std::unique_lock<std::mutex>& lock) {
    auto reader = std::exchange(_reader, std::nullopt);
    lock.unlock();
    if (reader) reader->SetResult();
  }

  TaskSource<HttpHead> _headSource;

  // The network's own.
  std::string _url;
  Handle<curl_slist, curl_slist_free_all> _lines, _linesForAnyServer;
  Handle<CURL, curl_easy_cleanup> _handle;  // none once it has ended
  char _reason[CURL_ERROR_SIZE] = "";
  HttpHead _head;
  size_t _headSize = 0;
  std::vector<curl_socket_t> _opened;  // since the last request was sent
  bool _wasSecure = false;

  std::mutex _mutex;  // for the rest
  HttpTransfer::Piece _untaken;
  std::optional<TaskSource<>> _reader;
  ErrorPtr _error;
  bool _isPaused = false;
  bool _hasEnded = false;
  bool _isAborted = false;
};

HttpTransfer::HttpTransfer(const HttpRequest& request) : _exchange(std::make_shared<Exchange>()) {
  HttpRequest sent = request;
  // The caller shares the bytes, and may change them.
  if (sent.content) sent.content->bytes = Bytes(std::span<const uint8_t>(sent.content->bytes.Span()));
  Network::Get().Post([exchange = _exchange, sent = std::move(sent)] { exchange->Start(sent); });
}

HttpTransfer::~HttpTransfer() { _exchange->AbortIfRunning(); }

Task<HttpHead> HttpTransfer::Head() const { return _exchange->Head(); }
Task<> HttpTransfer::Ready() { return _exchange->Ready(); }
bool HttpTransfer::Take(Piece& piece) { return _exchange->Take(piece); }

void HttpTransfer::Abort(ErrorPtr reason) {
  const auto exchange = _exchange;  // the reader goes on inside the call, and may destroy this
  exchange->Abort(std::move(reason));
}

void HttpTransfer::TrustOnly(Text certificatesPath) {
  Network::Get().Post([certificatesPath] { TrustedCertificates::SetFile(certificatesPath); });
}

}  // namespace Engine
