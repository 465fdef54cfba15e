#pragma once

#include <condition_variable>
#include <thread>

#include "engine/core/dictionary.h"
#include "engine/core/event.h"
#include "host/diagnostics/automation/protocol_filter.h"

namespace TcpServer {

/// An open file or socket of the system, which it closes.
class Descriptor {
 public:
  Descriptor() = default;
  explicit Descriptor(int number) : _number(number) {}
  Descriptor(Descriptor&& other) noexcept : _number(std::exchange(other._number, -1)) {}
  Descriptor& operator=(Descriptor other) noexcept {
    std::swap(_number, other._number);
    return *this;
  }
  ~Descriptor();
  operator int() const { return _number; }

 private:
  int _number = -1;
};

/// A connection. Others use it to tell the server whom to answer.
class TcpClient {
 public:
  TcpClient(Descriptor socket, Engine::Text endPoint) : _socket(std::move(socket)), _endPoint(std::move(endPoint)) {}
  /// The address and the port of the other side: "192.168.1.7:50214".
  const Engine::Text& RemoteEndPoint() const { return _endPoint; }

 private:
  friend class AsyncTcpServer;
  Descriptor _socket;
  const Engine::Text _endPoint;
  std::string _unsent;  // guarded by the server's mutex
};
using TcpClientPtr = std::shared_ptr<TcpClient>;

struct TcpClientState {
  TcpClientPtr tcpClient;
  /// The filter of the client's protocol, which has got all that the client has sent.
  std::shared_ptr<ProtoFilter> prot;
};
using TcpClientStatePtr = std::shared_ptr<TcpClientState>;

struct TcpClientConnectedEventArgs {
  TcpClientPtr tcpClient;
};
struct TcpClientDisconnectedEventArgs {
  TcpClientPtr tcpClient;
};
template <class T>
struct TcpDatagramReceivedEventArgs {
  TcpClientStatePtr client;
  T datagram;
};

/// A server for a few clients on one port.
///
///     AsyncTcpServer echo(5001);
///     echo.DatagramReceived += [&](const auto& received) { echo.Send(received.client->tcpClient, received.datagram); };
///     echo.Start(10);
///
/// It has a thread of its own, which does all reading and writing and raises the events. An error in one of their
/// listeners ends the connection that it was about, and so does anything that is wrong with that. Any thread may use the
/// server, but only others than its own may stop it, or wait for it with `SyncSend`.
class AsyncTcpServer {
 public:
  /// With port 0 the system chooses one when the server starts.
  explicit AsyncTcpServer(int32_t port, Engine::Text address = "0.0.0.0") : _address(std::move(address)), _port(port) {}
  ~AsyncTcpServer() { Stop(); }

  void Start(int32_t backlog);  ///< Throws `IOException` when the port is in use.
  void Stop();                  ///< Disconnects all clients. What is still unsent is lost.
  bool IsRunning() const;
  const Engine::Text& Address() const { return _address; }
  int32_t Port() const { return _port; }

  /// These return at once, and the bytes go out as fast as the client takes them. Those for a client that has gone are
  /// dropped. Text is sent as UTF-8.
  void Send(const TcpClientPtr& tcpClient, std::string_view datagram);
  void SendToAll(std::string_view datagram);
  /// These return when the system has taken all bytes, or the client has gone.
  void SyncSend(const TcpClientPtr& tcpClient, std::string_view datagram);
  void SyncSendToAll(std::string_view datagram);

  Engine::Event<TcpClientConnectedEventArgs> ClientConnected;
  Engine::Event<TcpClientDisconnectedEventArgs> ClientDisconnected;
  Engine::Event<TcpDatagramReceivedEventArgs<std::string>> DatagramReceived;
  Engine::Event<TcpDatagramReceivedEventArgs<Engine::Text>> PlaintextReceived;

 private:
  void Serve();
  bool Accept();  // false when the system has no room for another connection
  void Exchange(const TcpClientStatePtr& client, bool canRead);
  void Write(TcpClient& client);
  bool Read(const TcpClientStatePtr& client);
  void Disconnect(const TcpClientPtr& client);
  void Wake() const;
  std::vector<TcpClientPtr> Clients() const;

  const Engine::Text _address;
  int32_t _port;
  Descriptor _listener;
  Descriptor _wake;
  std::thread _thread;

  mutable std::mutex _mutex;
  std::condition_variable _wasSent;
  bool _isRunning = false;
  Engine::Dictionary<Engine::Text, TcpClientStatePtr> _clients;  // by their end points
};

}  // namespace TcpServer
