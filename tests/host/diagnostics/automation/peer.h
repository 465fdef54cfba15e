#pragma once

#include <stdexcept>
#include <string>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

/// The other end of a connection to a server on this machine.
class Peer {
 public:
  explicit Peer(int port) : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    const sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(port)), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    if (connect(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
      throw std::runtime_error("Nobody listens.");
    }
    const timeval patience{.tv_sec = 30};
    setsockopt(_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  }
  Peer(const Peer&) = delete;
  ~Peer() { close(_socket); }

  void Send(std::string_view bytes) { send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
  /// So many bytes, or fewer when the connection ends.
  std::string Receive(size_t count) {
    std::string received(count, 0);
    const ssize_t got = recv(_socket, received.data(), count, MSG_WAITALL);
    received.resize(got < 0 ? 0 : static_cast<size_t>(got));
    return received;
  }
  std::string ReceiveMessage() {
    const std::string head = Receive(4);
    uint32_t length = 0;
    for (size_t i = head.size(); i-- > 0;) length = length << 8 | static_cast<uint8_t>(head[i]);
    return Receive(length);
  }
  bool IsDisconnected() { return Receive(1).empty(); }
  /// The end that a broken network or a killed program makes.
  void Reset() {
    const linger atOnce{.l_onoff = 1, .l_linger = 0};
    setsockopt(_socket, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    close(std::exchange(_socket, -1));
  }

 private:
  int _socket;
};
