/*
 * Serves TCP clients from one thread, which sleeps in `poll` until a socket is ready or an eventfd
 * wakes it. Sending only appends to the client's unsent bytes under the mutex and wakes that
 * thread; it then writes them, reads what has come, feeds the client's protocol filter and raises
 * the events. An error or the end of a connection leads to `Disconnect`, which closes the socket
 * under the mutex and then tells the listeners. Clients' sockets are closed by this thread, or by
 * `Stop` once it has ended, so the thread can read from them without the lock.
 */
#include "host/diagnostics/automation/async_tcp_server.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/core/guarded.h"
#include "engine/files/io_exception.h"

namespace TcpServer {

using namespace Engine;

namespace {

/// A client that doesn't take its answers is asked for nothing more while so many bytes wait for it.
constexpr size_t kMostUnsent = 16 << 20;

IOException LastError(std::string_view where) {
  return IOException(fmt::format("{}: {}", where, std::generic_category().message(errno)));
}

Text EndPoint(const sockaddr_in& address) {
  char host[INET_ADDRSTRLEN] = "";
  inet_ntop(AF_INET, &address.sin_addr, host, sizeof host);
  return fmt::format("{}:{}", host, ntohs(address.sin_port));
}

// With these errors nothing was transferred and the socket is still good, so the next round of
// `poll` can try again.
bool IsForLater(int error) { return error == EAGAIN || error == EINTR; }

}  // namespace

Descriptor::~Descriptor() {
  if (_number >= 0) close(_number);
}

void AsyncTcpServer::Start(int32_t backlog) {
  if (IsRunning()) return;
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(_port))};
  if (inet_pton(AF_INET, _address.CString(), &address.sin_addr) != 1)
    throw ArgumentException("It is no address.", _address);
  auto* generic = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof address;
  const int yes = 1;  // or the port would stay in use for a while after the last connection
  // Both stay local until every call has succeeded; an exception closes them and leaves the server
  // stopped.
  Descriptor listener(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
  Descriptor wake(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC));
  if (listener < 0 || wake < 0 || setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes) != 0 ||
      bind(listener, generic, size) != 0 || listen(listener, backlog) != 0 ||
      getsockname(listener, generic, &size) != 0) {
    throw LastError(EndPoint(address));
  }
  // `getsockname` has put the bound address in place of the requested one, so port 0 becomes the
  // port that the system chose. A later start asks for that same port.
  _port = ntohs(address.sin_port);
  _listener = std::move(listener);
  _wake = std::move(wake);
  _isRunning = true;
  _thread = std::thread([this] { Serve(); });
}

void AsyncTcpServer::Stop() {
  {
    std::lock_guard lock(_mutex);
    // A second call ends here. The lock must be free again before the join, because `Serve` needs
    // it to see the flag.
    if (!std::exchange(_isRunning, false)) return;
  }
  Wake();
  _thread.join();
  _listener = {};
  std::lock_guard lock(_mutex);
  // Others may still hold these clients, so their sockets are closed here and not left to the last
  // owner. A waiting `SyncSend` sees the closed socket and returns. `ClientDisconnected` isn't
  // raised on this path.
  for (const auto& [endPoint, client] : _clients) client->tcpClient->_socket = {};
  _clients.Clear();
  _wasSent.notify_all();
}

bool AsyncTcpServer::IsRunning() const {
  std::lock_guard lock(_mutex);
  return _isRunning;
}

void AsyncTcpServer::Serve() {
  constexpr int kRest = 20;  // milliseconds
  bool isFull = false;       // a waiting connection that can't be accepted would wake this thread again at once
  while (true) {
    bool rests = isFull;  // nobody tells this thread when there is room again
    std::vector<TcpClientStatePtr> clients;
    // The order matters below: 0 is the eventfd, 1 the listener, and client i stands at i + 2.
    // `clients` keeps the states alive and in this order even if `_clients` changes meanwhile.
    std::vector<pollfd> watched{{_wake, POLLIN, 0}, {_listener, static_cast<int16_t>(isFull ? 0 : POLLIN), 0}};
    {
      std::lock_guard lock(_mutex);
      if (!_isRunning) return;
      for (const auto& [endPoint, client] : _clients) {
        const size_t unsent = client->tcpClient->_unsent.size();
        const bool hasManyWaiting = client->prot->IsFull();
        rests |= hasManyWaiting;
        const int events = (unsent < kMostUnsent && !hasManyWaiting ? POLLIN : 0) | (unsent > 0 ? POLLOUT : 0);
        watched.push_back({client->tcpClient->_socket, static_cast<int16_t>(events), 0});
        clients.push_back(client);
      }
    }
    // Taking messages out of a filter doesn't wake this thread, so it looks again after 20 ms
    // while a client is held back. Otherwise it sleeps without a limit.
    poll(watched.data(), watched.size(), rests ? kRest : -1);
    eventfd_t wakes;
    // Reading sets the counter back to 0, so many wakes cost one round. Left unread, it would end
    // each `poll` at once.
    if (watched[0].revents) eventfd_read(_wake, &wakes);
    for (size_t i = 0; i < clients.size(); ++i) {
      // Hang-ups and errors are reported unasked and count as readable, so that `recv` finds out
      // what happened. POLLOUT alone doesn't, as `Exchange` writes in any case.
      if (const int16_t ready = watched[i + 2].revents) Exchange(clients[i], ready & ~POLLOUT);
    }
    // After a failure the listener isn't watched for one round, which leaves its `revents` at 0.
    // That makes `isFull` false again, so accepting is tried anew some 20 ms later.
    isFull = watched[1].revents && !Accept();
  }
}

bool AsyncTcpServer::Accept() {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  Descriptor socket(accept4(_listener, reinterpret_cast<sockaddr*>(&address), &size, SOCK_NONBLOCK | SOCK_CLOEXEC));
  if (socket < 0) {
    if (IsForLater(errno) || errno == ECONNABORTED) return true;  // it has gone already
    Console::Error(LastError("A connection can't be accepted").Message());
    return false;
  }
  const auto client = std::make_shared<TcpClient>(std::move(socket), EndPoint(address));
  auto state = std::make_shared<TcpClientState>(client, std::make_shared<SimpleProtocolFilter>());
  {
    std::lock_guard lock(_mutex);
    // The client is entered before the event, so a listener's `SendToAll` already reaches it.
    _clients.Set(client->RemoteEndPoint(), std::move(state));
  }
  try {
    ClientConnected(TcpClientConnectedEventArgs{client});
  } catch (...) {
    Console::Exception();
    Disconnect(client);
  }
  return true;
}

void AsyncTcpServer::Exchange(const TcpClientStatePtr& client, bool canRead) {
  try {
    Write(*client->tcpClient);
    if (!canRead || Read(client)) return;
  } catch (...) {
    Console::Exception();
  }
  Disconnect(client->tcpClient);
}

void AsyncTcpServer::Write(TcpClient& client) {
  std::lock_guard lock(_mutex);
  if (client._unsent.empty()) return;
  // Without MSG_NOSIGNAL, writing to a connection that the other side has closed would raise
  // SIGPIPE, which ends the process by default.
  const ssize_t sent = send(client._socket, client._unsent.data(), client._unsent.size(), MSG_NOSIGNAL);
  // The system may take only a part. The rest moves to the front, and POLLOUT brings the thread
  // back for it.
  if (sent >= 0) client._unsent.erase(0, static_cast<size_t>(sent));
  else if (!IsForLater(errno)) throw LastError(client.RemoteEndPoint());
  if (client._unsent.empty()) _wasSent.notify_all();
}

/// False at the end of the connection.
bool AsyncTcpServer::Read(const TcpClientStatePtr& client) {
  uint8_t buffer[1 << 16];
  const ssize_t count = recv(client->tcpClient->_socket, buffer, sizeof buffer, 0);
  if (count < 0 && IsForLater(errno)) return true;
  if (count < 0) throw LastError(client->tcpClient->RemoteEndPoint());
  if (count == 0) return false;
  const std::span received(buffer, static_cast<size_t>(count));
  // The filter comes first, so listeners already find the messages that these bytes complete. A
  // datagram is just what one `recv` gave, at most 65536 bytes: it can hold half a message or
  // several.
  client->prot->OnInput(received);
  const std::string datagram(received.begin(), received.end());
  DatagramReceived(TcpDatagramReceivedEventArgs<std::string>{client, datagram});
  if (PlaintextReceived) PlaintextReceived(TcpDatagramReceivedEventArgs<Text>{client, datagram});
  return true;
}

void AsyncTcpServer::Disconnect(const TcpClientPtr& client) {
  {
    std::lock_guard lock(_mutex);
    client->_socket = {};
    client->_unsent = {};
    _clients.Remove(client->RemoteEndPoint());
    _wasSent.notify_all();
  }
  // Raised without the lock, since a listener that calls `Send` would otherwise lock the same
  // mutex twice. The socket is closed by now, so bytes for this client are dropped.
  Guarded([&] { ClientDisconnected(TcpClientDisconnectedEventArgs{client}); });
}

void AsyncTcpServer::Wake() const { eventfd_write(_wake, 1); }

std::vector<TcpClientPtr> AsyncTcpServer::Clients() const {
  std::vector<TcpClientPtr> clients;
  std::lock_guard lock(_mutex);
  // The callers get a copy, because `Send` takes the mutex itself.
  for (const auto& [endPoint, client] : _clients) clients.push_back(client->tcpClient);
  return clients;
}

void AsyncTcpServer::Send(const TcpClientPtr& tcpClient, std::string_view datagram) {
  if (!tcpClient) throw ArgumentNullException("tcpClient");
  std::lock_guard lock(_mutex);
  if (!_isRunning) throw InvalidOperationException("This TCP server has not been started yet.");
  if (tcpClient->_socket < 0) return;
  tcpClient->_unsent += datagram;
  // The thread may be sleeping in a `poll` that doesn't watch this socket for POLLOUT yet.
  Wake();
}

void AsyncTcpServer::SendToAll(std::string_view datagram) {
  for (const TcpClientPtr& client : Clients()) Send(client, datagram);
}

void AsyncTcpServer::SyncSend(const TcpClientPtr& tcpClient, std::string_view datagram) {
  Send(tcpClient, datagram);
  std::unique_lock lock(_mutex);
  // This waits for all unsent bytes of the client, including those that other threads have added.
  _wasSent.wait(lock, [&] { return tcpClient->_unsent.empty() || tcpClient->_socket < 0; });
}

void AsyncTcpServer::SyncSendToAll(std::string_view datagram) {
  for (const TcpClientPtr& client : Clients()) SyncSend(client, datagram);
}

}  // namespace TcpServer
