/*
 * Runs a small HTTP/1.1 server on the loopback address, with or without TLS, whose answers can be
 * slow, cut short, stalled or malformed on purpose. One thread accepts clients, and each
 * connection has a thread of its own that reads a request, logs it, asks the script for its path
 * and sends the answer piece by piece. The test's thread shares the scripts and the log with them
 * under one mutex, and frees stalled answers through an atomic counter. On destruction the
 * acceptor ends first and takes its connections with it, so no thread outlives the state.
 */
#include "support/web_server.h"

#include <csignal>
#include <cstring>
#include <list>
#include <random>
#include <thread>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/core/clock.h"
#include "engine/core/handle.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"

using namespace Engine;

namespace {

// A proxy that the developer's environment names can't reach this server. Set before there are threads.
[[maybe_unused]] const int kNoProxy = setenv("no_proxy", "*", true);

/// Gives the server a new key and a certificate for 127.0.0.1, and returns that as text.
Text Certify(SSL_CTX* server) {
  Handle<EVP_PKEY, EVP_PKEY_free> key(EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256"));
  Handle<X509, X509_free> certificate(X509_new());
  X509* x = certificate.get();
  X509_set_version(x, X509_VERSION_3);
  // Valid from an hour ago until an hour from now, so it suits a short run only.
  X509_gmtime_adj(X509_getm_notBefore(x), -3600);
  X509_gmtime_adj(X509_getm_notAfter(x), 3600);
  X509_NAME_add_entry_by_txt(X509_get_subject_name(x), "CN", MBSTRING_ASC, BytesOf("test").Data(), 4, -1, 0);
  // Issuer and subject are the same: the certificate signs itself, and a client must be given it
  // as a root to accept it.
  X509_set_issuer_name(x, X509_get_subject_name(x));
  // Clients connect by address, and they compare that with this extension, not with the common
  // name.
  Handle<X509_EXTENSION, X509_EXTENSION_free> address(
      X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1"));
  X509_add_ext(x, address.get(), -1);
  X509_set_pubkey(x, key.get());
  // Signing comes after all other changes, since the signature covers them.
  X509_sign(x, key.get(), EVP_sha256());
  SSL_CTX_use_certificate(server, x);
  SSL_CTX_use_PrivateKey(server, key.get());

  Handle<BIO, BIO_free> memory(BIO_new(BIO_s_mem()));
  PEM_write_bio_X509(memory.get(), x);
  char* text = nullptr;
  // `text` points into the BIO's own memory, which is freed when this function returns.
  const long length = BIO_get_mem_data(memory.get(), &text);
  return std::string_view(text, static_cast<size_t>(length));
}

// The body is only a view, mostly into the answer's text, so the answer must outlive the reply.
struct Reply {
  std::string head;
  std::string_view body;
};

/// Cuts the body down to the range that is asked for, where the answer honours it. Gives the status.
int32_t ApplyRange(const WebServer::Request& request, const WebServer::Answer& answer, Reply& reply) {
  const Text version = request.Header("If-Range");
  // Without "If-Range" the range counts; with it, only if it names the present version. Otherwise
  // the client gets the whole body with 200, as its older part would not fit.
  const bool isCurrent = version == nullptr || version == answer.eTag || version == answer.lastModified;
  size_t first = 0, last = SIZE_MAX;
  // One number is enough: "bytes=2-" leaves `last` at its maximum. For a body of 10 bytes it's
  // then clipped to 9, which gives "bytes 2-9/10" and 8 bytes.
  if (answer.status != 200 || answer.ranges != WebServer::Ranges::Honoured || !isCurrent ||
      sscanf(request.Header("Range").CString(), "bytes=%zu-%zu", &first, &last) < 1) {
    return answer.status;
  }
  const size_t size = reply.body.size();
  if (first >= size || first > last) {
    reply.body = "There are no such bytes.";
    return 416;
  }
  last = std::min(last, size - 1);
  reply.head += fmt::format("Content-Range: bytes {}-{}/{}\r\n", first, last, size);
  reply.body = reply.body.substr(first, last - first + 1);
  return 206;
}

Reply ReplyTo(const WebServer::Request& request, const WebServer::Answer& answer) {
  Reply reply{.body = answer.body};
  auto say = [&](std::string_view name, const auto& value) { reply.head += fmt::format("{}: {}\r\n", name, value); };
  const int32_t status = ApplyRange(request, answer, reply);
  const bool isHead = request.method == "HEAD";
  // Shortens the body before its length is told: 10 bytes with `endAfter` 4 are announced as 4. A
  // HEAD request skips this and is told the uncut length.
  if (!isHead) reply.body = reply.body.substr(0, static_cast<size_t>(answer.endAfter));
  // A negative `length` leaves the header out, an unset one tells the true size, and any other is
  // sent as it is, even if it's a lie.
  if (answer.length.value_or(0) >= 0) say("Content-Length", answer.length.value_or(std::ssize(reply.body)));
  if (answer.Closes()) say("Connection", "close");
  if (answer.ranges != WebServer::Ranges::None) say("Accept-Ranges", "bytes");
  if (answer.eTag != nullptr) say("ETag", answer.eTag);
  if (answer.lastModified != nullptr) say("Last-Modified", answer.lastModified);
  for (const auto& [name, value] : answer.headers) say(name, value);
  return {fmt::format("HTTP/1.1 {} Scripted\r\n{}\r\n", status, reply.head), isHead ? "" : reply.body};
}

}  // namespace

// What the server's threads share. It lies on the heap, so the references that they hold stay
// good.
struct WebServer::State {
  int socket = -1;
  int port = 0;
  Handle<SSL_CTX, SSL_CTX_free> security;  // none for http
  Text certificate;
  std::atomic<int> releases = 0;
  std::jthread acceptor;
  std::list<Connection> connections;  // the acceptor's own

  // Guards the scripts and the log below.
  std::mutex mutex;
  Dictionary<Text, std::function<Answer(const Request&)>> scripts;
  std::vector<Request> log;
};

class WebServer::Connection {
 public:
  // The thread starts in the body, when all members are ready for it.
  Connection(State& server, int socket, int number) : _server(server), _socket(socket), _number(number) {
    _thread = std::jthread([this] { Serve(); });
  }
  ~Connection() {
    // Wakes the thread from a blocked read, write or wait. The descriptor is closed only after the
    // join, so its number can't be reused while the thread still works with it.
    shutdown(_socket, SHUT_RDWR);
    _thread.join();
    close(_socket);
  }
  bool HasEnded() const { return _hasEnded; }

 private:
  void Serve() {
    sigset_t brokenPipe;
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    // Writing to a client that has gone would otherwise end the whole process by SIGPIPE. Blocked,
    // the write just fails.
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
    const int yes = 1;
    // Small pieces go out at once and aren't held back to be merged.
    setsockopt(_socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    if (_server.security) {
      _secure.reset(SSL_new(_server.security.get()));
      SSL_set_fd(_secure.get(), _socket);
    }
    for (bool goesOn = !_secure || SSL_accept(_secure.get()) == 1; goesOn;) {
      std::optional<Request> request = ReadRequest();
      if (!request) break;
      goesOn = Send(*request, LogAndAsk(*request));
      std::lock_guard lock(_server.mutex);
      _server.log[_entry].isOpen = false;
    }
    // Tells the client that it's over; the descriptor itself waits for the destructor, which the
    // acceptor runs.
    shutdown(_socket, SHUT_RDWR);
    _hasEnded = true;
  }

  std::optional<Request> ReadRequest() {
    size_t end;
    while ((end = _input.find("\r\n\r\n")) == _input.npos) {
      if (!ReadMore()) return {};
    }
    const std::vector<Text> lines = Unicode::SplitLines(std::string_view(_input).substr(0, end));
    // What follows the head stays in `_input`: the start of the body, or the next request.
    _input.erase(0, end + 4);
    const std::string_view first = lines.at(0);
    Request request{.method = first.substr(0, first.find(' ')), .connection = _number, .start = Clock::Seconds()};
    // From "GET /a?b HTTP/1.1" the cut at the last space leaves "GET /a?b", and that after the
    // first space "/a?b".
    request.target = first.substr(0, first.rfind(' ')).substr(first.find(' ') + 1);
    for (std::string_view line : std::span(lines).subspan(1)) {
      request.headers.push_back({line.substr(0, line.find(':')), Unicode::Trim(line.substr(line.find(':') + 1))});
    }
    // A missing or unreadable length counts as no body.
    const auto length = static_cast<size_t>(Numbers::TryInt64(request.Header("Content-Length")).value_or(0));
    while (_input.size() < length) {
      if (!ReadMore()) return {};
    }
    request.body = std::string_view(_input).substr(0, length);
    _input.erase(0, length);
    return request;
  }

  Answer LogAndAsk(const Request& request) {
    std::unique_lock lock(_server.mutex);
    // An index, because the log may move in memory as it grows.
    _entry = _server.log.size();
    _server.log.push_back(request);
    // Taken in the same lock as the entry: once a test sees the request in the log, its next
    // `Release` is sure to count for it.
    _releases = _server.releases;
    auto script = _server.scripts.Get(request.target.View().substr(0, request.target.View().find('?')));
    // The script runs unlocked, so it may call the server itself, and a slow one doesn't hold up
    // other connections.
    lock.unlock();
    return script ? script(request) : Answer{.body = "There is no such thing.", .status = 404};
  }

  /// False when the connection is to close.
  bool Send(const Request& request, const Answer& answer) {
    if (answer.stallsHead && !Stall()) return false;
    if (answer.raw != nullptr) {
      Write(answer.raw);
      return false;
    }
    const auto [head, body] = ReplyTo(request, answer);
    if (!Write(head)) return false;
    // With 10 bytes, `piece` 4, `stallAfter` 6 and `cutAfter` 9, it writes 4 bytes, then 2 up to
    // the stall, then 3 after the release, and closes at 9.
    for (int64_t sent = 0; sent < std::ssize(body);) {
      if (sent == answer.cutAfter || (sent == answer.stallAfter && !Stall())) return false;
      int64_t end = std::min({sent + answer.piece, answer.cutAfter, std::ssize(body)});
      if (sent < answer.stallAfter) end = std::min(end, answer.stallAfter);
      if (sent > 0 && answer.pause > 0 && !Wait(answer.pause)) return false;
      if (!Write(body.substr(static_cast<size_t>(sent), static_cast<size_t>(end - sent)))) return false;
      std::lock_guard lock(_server.mutex);
      _server.log[_entry].sent = sent = end;
    }
    return !answer.Closes();
  }

  // All of these give false when the client has hung up.
  bool Stall() {
    // `_releases` isn't renewed here, so one release frees both the head's and the body's stall of
    // the same request.
    while (_server.releases == _releases) {
      if (!Wait(0.002)) return false;
    }
    return true;
  }

  bool Wait(double seconds) {
    pollfd hangUp{.fd = _socket, .events = POLLRDHUP};
    const auto nanoseconds = static_cast<int64_t>(seconds * 1e9);
    const timespec time{nanoseconds / 1'000'000'000, nanoseconds % 1'000'000'000};
    // Only a hang-up gives an event; a timeout gives 0 and means that the full time has passed. A
    // client that merely stops sending counts as gone, too.
    return ppoll(&hangUp, 1, &time, nullptr) <= 0;
  }

  bool ReadMore() {
    char chunk[1 << 14];
    const ssize_t count =
        _secure ? SSL_read(_secure.get(), chunk, sizeof chunk) : recv(_socket, chunk, sizeof chunk, 0);
    if (count > 0) _input.append(chunk, static_cast<size_t>(count));
    // Zero is an orderly end, less is a failure; both end the connection.
    return count > 0;
  }

  bool Write(std::string_view bytes) {
    while (!bytes.empty()) {
      const ssize_t count = _secure ? SSL_write(_secure.get(), bytes.data(), static_cast<int>(bytes.size()))
                                    : send(_socket, bytes.data(), bytes.size(), 0);
      if (count <= 0) return false;
      // A write may take only a part, so the rest is tried again.
      bytes.remove_prefix(static_cast<size_t>(count));
    }
    return true;
  }

  State& _server;
  int _socket;
  int _number;
  Handle<SSL, SSL_free> _secure;
  std::string _input;
  size_t _entry = 0;  // of the log: the request being answered
  int _releases = 0;  // when that came
  std::atomic<bool> _hasEnded = false;
  std::jthread _thread;
};

WebServer::WebServer(Protocol protocol) : _state(std::make_unique<State>()) {
  if (protocol == Protocol::Https) {
    _state->security.reset(SSL_CTX_new(TLS_server_method()));
    _state->certificate = Certify(_state->security.get());
  }
  _state->socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  // The port stays 0, so the system picks a free one, which `getsockname` then tells.
  sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
  socklen_t size = sizeof address;
  if (bind(_state->socket, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(_state->socket, 1024) != 0) {
    throw InvalidOperationException(fmt::format("The test's server can't listen: {}", strerror(errno)));
  }
  getsockname(_state->socket, reinterpret_cast<sockaddr*>(&address), &size);
  _state->port = ntohs(address.sin_port);
  _state->acceptor = std::jthread([&state = *_state] {
    for (int number = 1, client; (client = accept4(state.socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0; ++number) {
      // Clears away ended connections whenever a new client comes; each removal joins a thread
      // that is done or about to be.
      state.connections.remove_if(std::mem_fn(&Connection::HasEnded));
      // A list never moves its elements, and each connection's thread holds its address.
      state.connections.emplace_back(state, client, number);
    }
    state.connections.clear();
  });
}

WebServer::~WebServer() {
  // Makes the blocked `accept4` fail, which ends the acceptor's loop. It then clears the
  // connections, before the join returns.
  shutdown(_state->socket, SHUT_RDWR);
  _state->acceptor.join();
  close(_state->socket);
}

Text WebServer::Url(std::string_view path) const {
  return fmt::format("{}://127.0.0.1:{}{}", _state->security ? "https" : "http", _state->port, path);
}

Text WebServer::Certificate() const { return _state->certificate; }

void WebServer::Serve(std::string_view path, Answer answer) {
  Script(path, [answer = std::move(answer)](const Request&) { return answer; });
}

void WebServer::Script(std::string_view path, std::function<Answer(const Request&)> script) {
  std::lock_guard lock(_state->mutex);
  // A later script for the same path takes the place of the earlier one, also on open connections.
  // The path has no query.
  _state->scripts.Set(path, std::move(script));
}

// Frees what is stalled now; requests logged later take the new count as their start and wait for
// the next release.
void WebServer::Release() { ++_state->releases; }

std::vector<WebServer::Request> WebServer::Requests(std::string_view method) const {
  std::lock_guard lock(_state->mutex);
  // A copy, so the caller can read it while requests go on. An empty method keeps them all.
  std::vector<Request> found = _state->log;
  if (!method.empty()) std::erase_if(found, [&](const Request& request) { return request.method != method; });
  return found;
}

size_t WebServer::OpenRequests() const {
  std::lock_guard lock(_state->mutex);
  return static_cast<size_t>(std::ranges::count_if(_state->log, &Request::isOpen));
}

Text WebServer::Request::Header(std::string_view name) const { return HttpHead{.headers = headers}.Header(name); }

Text Noise(size_t length, uint32_t seed) {
  return Text::Make(length, [&](char* out) {
    // The same seed gives the same bytes on each run.
    std::mt19937_64 random(seed);
    for (size_t at = 0; at < length; at += sizeof(uint64_t)) {
      const uint64_t word = random();
      // The last word is cut to fit: for 10 bytes, 8 and then 2.
      std::memcpy(out + at, &word, std::min(sizeof word, length - at));
    }
  });
}
