/*
 * Listens on a free port of the loopback address and serves each connection on a thread of its
 * own, for one request. The acceptor thread hands connections to Serve, which looks the path up in
 * a map that stays unchanged after construction, so it needs no lock. The destructor ends the
 * acceptor first and then waits for the connections.
 */
#pragma once

#include <map>
#include <mutex>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/core/text.h"

namespace Engine {

/// A web server on this machine that answers each path with the very bytes it was given.
///
///     RawServer server({{"/a", "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi"}});
///     Fetch(server.Url("/a"));
///
/// With `KeepOpen`, the answer stays unfinished until the client hangs up.
class RawServer {
 public:
  enum Ending { Close, KeepOpen };
  struct Answer {
    Answer(std::string text, Ending end = Close) : bytes(std::move(text)), ending(end) {}
    Answer(const char* text) : Answer(std::string(text)) {}
    std::string bytes;
    Ending ending;
  };

  explicit RawServer(std::map<std::string, Answer> answers) : _answers(std::move(answers)) {
    _socket = socket(AF_INET, SOCK_STREAM, 0);
    // The port is left at 0, so the system picks a free one, which getsockname then tells.
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    bind(_socket, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
    _port = ntohs(address.sin_port);
    listen(_socket, 16);
    _acceptor = std::jthread([this] { Accept(); });
  }
  ~RawServer() {
    // Wakes the acceptor from accept. It has to be joined before the connections are cleared,
    // since it adds to them without a lock. Clearing joins their threads.
    shutdown(_socket, SHUT_RDWR);
    _acceptor.join();
    _connections.clear();
    close(_socket);
  }

  Text Url(std::string_view path) const { return fmt::format("http://127.0.0.1:{}{}", _port, path); }

 private:
  void Accept() {
    int connection;
    while ((connection = accept(_socket, nullptr, nullptr)) >= 0) {
      _connections.emplace_back([this, connection] {
        Serve(connection);
        close(connection);
      });
    }
  }

  void Serve(int connection) const {
    std::string request;
    char chunk[4096];
    while (request.find("\r\n\r\n") == request.npos) {
      ssize_t count = recv(connection, chunk, sizeof chunk, 0);
      if (count <= 0) return;
      request.append(chunk, static_cast<size_t>(count));
    }
    // In "GET /a HTTP/1.1" the path stands between the first two spaces. An unknown one gets no
    // answer, just a closed connection.
    size_t path = request.find(' ') + 1;
    auto answer = _answers.find(request.substr(path, request.find(' ', path) - path));
    if (answer == _answers.end()) return;
    const std::string& bytes = answer->second.bytes;
    send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    while (answer->second.ending == KeepOpen && recv(connection, chunk, sizeof chunk, 0) > 0) continue;
  }

  std::map<std::string, Answer> _answers;
  int _socket;
  int _port;
  std::vector<std::jthread> _connections;
  std::jthread _acceptor;
};

}  // namespace Engine
