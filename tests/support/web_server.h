#pragma once

#include <functional>
#include <limits>
#include <optional>

#include "engine/web/http.h"

/// A web server on this machine that behaves as well or as badly as a test tells it to, and logs what it is asked.
///
///     WebServer server;
///     server.Serve("/a.zip", {.body = Noise(1000), .eTag = "\"v1\"", .cutAfter = 400});
///     Download(server.Url("/a.zip"));
///     server.Serve("/a.zip", {.body = Noise(1000), .eTag = "\"v1\""});
///     Download(server.Url("/a.zip"));
///     EXPECT_EQ(server.Requests("GET").back().Header("Range"), "bytes=400-999");
///
/// It keeps connections alive, and has a thread for each. Any thread may use it. Link `web_server`.
class WebServer {
 public:
  static constexpr int64_t kNever = std::numeric_limits<int64_t>::max();

  enum class Ranges {
    Honoured,  ///< With 206, unless "If-Range" names another version; with 416 beyond the end.
    Ignored,   ///< Announced all the same.
    None
  };

  /// How a path is answered. A HEAD request gets the head of the same answer.
  struct Answer {
    Engine::Text body;
    int32_t status = 200;
    Engine::Text eTag;  ///< With its quotes.
    Engine::Text lastModified;
    Ranges ranges = Ranges::Honoured;
    std::vector<Engine::HttpHeader> headers;
    /// Said in place of the true length; below zero none is said. The connection closes after the body, unless that is
    /// longer than was said.
    std::optional<int64_t> length;
    bool Closes() const { return length && (*length < 0 || *length >= static_cast<int64_t>(body.Length())); }

    // These count the bytes of each answer's own body, wherever its range begins.
    int64_t endAfter = kNever;    ///< Sends no more, and says the length of that: short, but well-formed.
    int64_t cutAfter = kNever;    ///< Closes the connection.
    int64_t stallAfter = kNever;  ///< Sends nothing more until `Release`, or until the client hangs up.
    bool stallsHead = false;      ///< The same before the first line.
    int64_t piece = 1 << 18;      ///< A trickle: so many bytes,
    double pause = 0;             ///< then so many seconds.

    Engine::Text raw;  ///< These very bytes in place of all that, and the connection closes.
  };

  struct Request {
    Engine::Text Header(std::string_view name) const;  ///< None when it is missing.

    Engine::Text method;
    Engine::Text target;  ///< The path and the query, as they came.
    std::vector<Engine::HttpHeader> headers;
    Engine::Text body;
    int connection = 0;  ///< Counted from 1.
    double start = 0;    ///< By `Clock`.
    int64_t sent = 0;    ///< Bytes of the answer's body that the system has taken so far.
    bool isOpen = true;  ///< It is still being answered, and the client hasn't hung up.
  };

  enum class Protocol { Http, Https };
  explicit WebServer(Protocol protocol = Protocol::Http);
  ~WebServer();

  Engine::Text Url(std::string_view path) const;
  Engine::Text Certificate() const;  ///< Of https: made for this server, signed by nobody else.

  /// For later requests of this path, with any query; those of other paths get 404.
  void Serve(std::string_view path, Answer answer);
  /// Asks `script` for each, on the connection's thread.
  void Script(std::string_view path, std::function<Answer(const Request&)> script);
  void Release();  ///< What has stalled until now goes on.

  std::vector<Request> Requests(std::string_view method = {}) const;  ///< In the order of their coming.
  size_t OpenRequests() const;

 private:
  struct State;
  class Connection;
  std::unique_ptr<State> _state;
};

/// Bytes that don't repeat, and are the same for the same seed.
Engine::Text Noise(size_t length, uint32_t seed = 1);
