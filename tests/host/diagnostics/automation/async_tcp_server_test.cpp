#include "host/diagnostics/automation/async_tcp_server.h"

#include <gmock/gmock.h>

#include "engine/files/io_exception.h"
#include "peer.h"
#include "support/console_lines.h"

namespace TcpServer {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

const std::string kHello = SimpleProtocolFilter::Pack("你好"), kBye = SimpleProtocolFilter::Pack("Bye");

std::vector<Text> MessagesOf(std::initializer_list<std::string> reads) {
  SimpleProtocolFilter filter;
  for (const std::string& read : reads) filter.OnInput(BytesOf(read).Span());
  return filter.SwapMessages();
}

TEST(SimpleProtocolFilter, PutsMessagesTogetherHoweverTheyArrive) {
  EXPECT_EQ(kHello, std::string("\x06\0\0\0", 4) + "你好");
  EXPECT_THAT(MessagesOf({kHello + kBye}), ElementsAre("你好", "Bye"));
  EXPECT_THAT(
      MessagesOf({kHello.substr(0, 2), kHello.substr(2, 4), kHello.substr(6) + kBye}), ElementsAre("你好", "Bye"));
  EXPECT_THAT(MessagesOf({kHello.substr(0, 9)}), IsEmpty());
  const std::string empty = SimpleProtocolFilter::Pack("");
  EXPECT_THAT(MessagesOf({empty}), IsEmpty());
  EXPECT_THAT(MessagesOf({empty, kBye.substr(0, 1)}), ElementsAre(""));
  EXPECT_THAT(MessagesOf({SimpleProtocolFilter::Pack("a\xFFz")}), ElementsAre("a\uFFFDz"));
}

TEST(SimpleProtocolFilter, RefusesLengthsThatNoMessageHas) {
  for (const char* length : {"\xFF\xFF\xFF\xFF!", "\xFF\xFF\xFF\x7F!", "\xFC\xFF\xFF\x7F!", "\1\0\0\1!"}) {
    SimpleProtocolFilter filter;
    EXPECT_THROW(filter.OnInput(BytesOf(std::string_view(length, 5)).Span()), InvalidDataException);
    filter.OnInput(BytesOf(kBye).Span());
    EXPECT_THAT(filter.SwapMessages(), ElementsAre("Bye")) << "nothing of it is left";
  }
}

class Server : public testing::Test {
 protected:
  Server() {
    server.DatagramReceived += [this](const auto& received) {
      for (const Text& message : received.client->prot->SwapMessages())
        server.Send(received.client->tcpClient, message);
    };
    server.ClientDisconnected += [this](const auto&) {
      ++disconnected;
      disconnected.notify_all();
    };
    server.Start(10);
  }

  ConsoleLines console;
  std::atomic<int> disconnected = 0;
  AsyncTcpServer server{0, "127.0.0.1"};  // it repeats what it hears
};

TEST_F(Server, AClientThatBreaksEndsAlone) {
  using Break = void (*)(Peer&);
  const Break breaks[] = {
      [](Peer& peer) { peer.Reset(); },
      [](Peer& peer) { peer.Send("\xFF\xFF\xFF\xFF!"); },
      [](Peer& peer) { peer.Send("\xFF\xFF\xFF\x7F!"); },
      [](Peer& peer) {
        peer.Send(kHello.substr(0, 5));
        peer.Reset();
      },
  };
  Peer faithful(server.Port());
  int broken = 0;
  for (const Break& breakIt : breaks) {
    Peer peer(server.Port());
    breakIt(peer);
    EXPECT_TRUE(peer.IsDisconnected());
    ++broken;
    for (int seen; (seen = disconnected) < broken;) disconnected.wait(seen);
    faithful.Send(kBye);
    EXPECT_EQ(faithful.Receive(3), "Bye");
  }
  Peer late(server.Port());
  late.Send(kHello);
  EXPECT_EQ(late.Receive(6), "你好");
  EXPECT_EQ(disconnected, broken);
}

TEST_F(Server, AClientThatDoesNotReadHoldsNobodyUp) {
  const std::string much(size_t{32} << 20, 'x');
  Peer slow(server.Port()), quick(server.Port());
  for (Peer* peer : {&slow, &quick}) {
    peer->Send(kBye);
    EXPECT_EQ(peer->Receive(3), "Bye");
  }
  server.SendToAll(much);
  EXPECT_EQ(quick.Receive(much.size()), much);
  quick.Send(kHello);
  EXPECT_EQ(quick.Receive(6), "你好");
  EXPECT_EQ(slow.Receive(much.size()), much);
  server.SyncSendToAll("All of it");
  EXPECT_EQ(slow.Receive(9), "All of it");
}

TEST(AsyncTcpServer, AClientThatFloodsWaitsUntilItsMessagesAreTaken) {
  constexpr size_t kCount = 100'000;
  std::string flood;
  for (size_t i = 0; i < kCount; ++i) flood += kBye;
  std::atomic<ProtoFilter*> messages = nullptr;
  AsyncTcpServer server(0, "127.0.0.1");
  server.DatagramReceived += [&](const auto& received) { messages = received.client->prot.get(); };
  server.Start(10);
  Peer peer(server.Port());
  const std::jthread sender([&] { peer.Send(flood); });
  for (size_t taken = 0; taken < kCount;) {
    usleep(50'000);
    ProtoFilter* filter = messages;
    const size_t count = filter ? filter->SwapMessages().size() : 0;
    EXPECT_LT(count, 20'000u);
    taken += count;
  }
}

TEST_F(Server, CanBeStoppedAndStartedAgain) {
  AsyncTcpServer other(server.Port(), "127.0.0.1");
  EXPECT_THROW(other.Start(10), IOException) << "the port is in use";
  EXPECT_THROW(other.Send(nullptr, ""), ArgumentNullException);

  TcpClientPtr client;
  server.ClientConnected += [&](const TcpClientConnectedEventArgs& connected) { client = connected.tcpClient; };
  Peer peer(server.Port());
  peer.Send(kBye);
  EXPECT_EQ(peer.Receive(3), "Bye");
  server.Stop();
  EXPECT_TRUE(peer.IsDisconnected());
  EXPECT_THROW(server.Send(client, "Hello"), InvalidOperationException);
  server.Start(10);
  server.Send(client, "Too late");
  Peer next(server.Port());
  next.Send(kBye);
  EXPECT_EQ(next.Receive(3), "Bye");
}

}  // namespace
}  // namespace TcpServer
