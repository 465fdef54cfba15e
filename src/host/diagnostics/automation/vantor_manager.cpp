/*
 * Answers automation requests over TCP. The server's threads put each client that has sent
 * something into `_inbox`, under `_mutex`. `OnUpdate` takes that inbox over, passes each waiting
 * message to the RPC parser, then packs the reply and sends it back to the client. The RPC methods
 * are registered in `OnCreate`, before `OnStart` begins to look for a port, so a request never
 * meets a half-filled table. Times of the single steps go into `_debugProfilingData`, which a
 * client can ask for.
 */
#include "host/diagnostics/automation/vantor_manager.h"

#include "engine/core/clock.h"
#include "engine/files/base64.h"
#include "engine/files/io_exception.h"
#include "engine/gpu/screen.h"
#include "engine/gpu/screen_picture.h"
#include "engine/scene/scene.h"
#include "host/base/json/convert.h"
#include "host/diagnostics/automation/scene_hierarchy_dumper.h"
#include "host/diagnostics/automation/scene_node.h"

namespace Vantor {

using namespace Engine;
using namespace Lumora::Corla;
using namespace TcpServer;
using Pivra::Log;

namespace {

// The result refers into `params`, so it must not outlive them. An empty list passes; only missing
// parameters throw.
const LMJsonList& Required(const RpcParameters& params) {
  if (!params) throw ArgumentNullException("params");
  return *params;
}

// A parameter that is missing throws, while one that is present but null gives an empty value.
// With one parameter, index 0 works and index 1 throws.
Value ParameterAt(const RpcParameters& params, size_t index) {
  const LMJsonList& all = Required(params);
  if (index >= all.size()) throw ArgumentOutOfRangeException("params");
  return all[index] ? all[index]->Raw() : Value();
}

Value SetText(const RpcParameters& params) {
  const auto id = Convert::ToInteger<int32_t>(ParameterAt(params, 0));
  const Text text = ParameterAt(params, 1).Or(Text(""));
  // A linear search over the transforms that stops at the first object with this id. An unknown id
  // gives false, as does an object without an input field.
  for (const Ref<Transform>& place : Scene::FindComponents<Transform>(true)) {
    if (place->Owner()->InstanceId() == id) return SceneObjectNode::SetText(place->Owner(), text);
  }
  return false;
}

}  // namespace

/// Runs `work`, and keeps how long it took.
template <class F>
auto VantorManager::Measured(const char* name, F work) {
  // `work` has to return something, since its result is kept while the time is taken. If it
  // throws, the entry keeps its earlier time. Fractions are cut off: 12.9 ms are stored as 12. The
  // return type is deduced, so this definition must stay above the methods that use it.
  const double start = Clock::Milliseconds();
  auto result = work();
  _debugProfilingData.Set(name, static_cast<int64_t>(Clock::Milliseconds() - start));
  return result;
}

void VantorManager::OnCreate() {
  _logger = Log::GetLogger("VantorManager", Log::LogLevel::Info);
  // Zeros make every key present in the profiling data before its first measurement. The names
  // must match those given to `Measured`.
  for (const char* name : {"dump", "screenshot", "handleRpcRequest", "packRpcResponse", "sendRpcResponse"}) {
    _debugProfilingData.Set(name, int64_t{0});
  }
  // This replaces the whole parser, so it has to come before the methods are added.
  _rpc = RPCParser(_logger);
  _rpc.AddRpcMethod("Screenshot", [this](const RpcParameters&) { return Screenshot(); });
  _rpc.AddRpcMethod("GetScreenSize", [](const RpcParameters&) -> Value {
    return Array<float>{static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
  });
  _rpc.AddRpcMethod("Dump", {this, &VantorManager::Dump});
  _rpc.AddRpcMethod("GetDebugProfilingData", [this](const RpcParameters&) -> Value {
    // A copy, so later measurements don't alter the reply. Its "handleRpcRequest" time is that of
    // the request before, because the current one is still being measured.
    return std::make_shared<Dictionary<Text, Value>>(_debugProfilingData);
  });
  _rpc.AddRpcMethod("SetText", &SetText);
  _rpc.AddRpcMethod("GetSDKVersion", [](const RpcParameters&) -> Value { return versionCode; });
  _rpc.AddRpcMethod("SendCommand", {this, &VantorManager::SendCommand});
}

void VantorManager::OnStart() { StartRoutine(StartServer(this)); }

Routine VantorManager::StartServer(Ref<VantorManager> manager) {
  // `kEnd` is exclusive: with 5001 as the first port, 5005 is the last one tried.
  constexpr int32_t kEnd = kPort + 5;
  for (int32_t port = kPort; port < kEnd; ++port) {
    if (manager->TryStart(port)) co_return;
    // Waits after each failed port, the last one included, so the error is logged about five
    // seconds after the first try.
    co_yield WaitForRealSeconds{1};
  }
  if (const auto& logger = manager->_logger) {
    logger->Error(fmt::format("[Vantor] Unable to find an unused port from {} to {}", kPort, kEnd));
  }
}

bool VantorManager::TryStart(int32_t port) {
  auto tell = [this](const Value& text) {
    if (_logger) _logger->Info(text);
  };
  auto server = std::make_shared<AsyncTcpServer>(port);
  server->ClientConnected += [tell](const TcpClientConnectedEventArgs& connected) {
    tell(fmt::format("[Vantor] TCP client {} has connected.", connected.tcpClient->RemoteEndPoint()));
  };
  server->ClientDisconnected += [tell](const TcpClientDisconnectedEventArgs& disconnected) {
    tell(fmt::format("[Vantor] TCP client {} has disconnected.", disconnected.tcpClient->RemoteEndPoint()));
  };
  // The handlers are attached before `Start`, so that not even the first client is missed.
  server->DatagramReceived += [this](const auto& received) { OnDatagramReceived(received.client); };
  try {
    server->Start(10);
  } catch (const IOException& error) {
    tell(fmt::format("[Vantor]Tcp server bind to port {} Failed!", port));
    tell("[Vantor]--- Failed Trace Begin ---");
    if (_logger) _logger->Error(error.Share());
    tell("[Vantor]--- Failed Trace End ---");
    return false;
  }
  tell(fmt::format("[Vantor]Tcp server started and listening at {}", port));
  // Set only once the server listens; after a failed start it stays empty and `OnUpdate` does
  // nothing. Requests that come in before this line wait in `_inbox`.
  _server = std::move(server);
  return true;
}

void VantorManager::OnDatagramReceived(const TcpClientStatePtr& client) {
  std::lock_guard lock(_mutex);
  // Keyed by the remote end point: a client that sends three times within a frame has one entry
  // here, and its messages wait in `client->prot`.
  _inbox.Set(client->tcpClient->RemoteEndPoint(), client);
}

void VantorManager::OnUpdate() {
  if (!_server) return;
  Dictionary<Text, TcpClientStatePtr> inbox;
  {
    // The lock covers only the swap. A slow dump or screenshot later in this frame therefore
    // doesn't hold up the threads that receive.
    std::lock_guard lock(_mutex);
    if (_inbox.IsEmpty()) return;
    std::swap(inbox, _inbox);
  }
  // What comes from now on brings its client back into the inbox.
  for (const auto& [endPoint, client] : inbox) {
    for (const Text& message : client->prot->SwapMessages()) {
      const Text reply = HandleMessage(message);
      // The server is checked again for each message, because whatever a message sets off may have
      // cleared it.
      if (reply == nullptr || !_server) continue;
      const std::string frame = Measured("packRpcResponse", [&] { return SimpleProtocolFilter::Pack(reply); });
      // `, 0` gives `Measured` a result to keep, whatever `Send` returns.
      Measured("sendRpcResponse", [&] { return _server->Send(client->tcpClient, frame), 0; });
    }
  }
}

Text VantorManager::HandleMessage(const Text& message) {
  // This time includes those of "dump" and "screenshot" when the request leads to them.
  return Measured("handleRpcRequest", [&] { return _rpc.HandleMessage(message); });
}

// Gives up the server, after which `OnUpdate` returns at once. Doing it again in `OnDestroy` does
// no harm.
void VantorManager::OnQuit() { _server = nullptr; }
void VantorManager::OnDestroy() { _server = nullptr; }

Value VantorManager::Screenshot() {
  constexpr int32_t kQuality = 80;
  // The time covers both the JPEG and its Base64 text. The reply is a pair: the picture, then its
  // format.
  const Text picture = Measured("screenshot", [] { return Base64::Encode(ScreenPicture::ToJpeg(kQuality).Span()); });
  if (_logger)
    _logger->Info(fmt::format("[Vantor] Screenshot use time: {}ms", _debugProfilingData["screenshot"].ToText()));
  return Array<Text>{picture, "jpg"};
}

Value VantorManager::Dump(const RpcParameters& params) {
  // No parameters at all mean visible nodes only. The check for an empty list must come first,
  // since `ParameterAt` would throw for it.
  const bool onlyVisibleNode = Required(params).empty() || Convert::ToBool(ParameterAt(params, 0));
  const Value root = Measured("dump", [&] { return SceneHierarchyDumper::DumpHierarchy(onlyVisibleNode); });
  if (_logger) _logger->Info(fmt::format("[Vantor] Dump use time: {}ms", _debugProfilingData["dump"].ToText()));
  return root;
}

Value VantorManager::SendCommand(const RpcParameters& params) const {
  // The command is a list inside the list of parameters, as in [["group", "name", "argument"]]. A
  // flat list of texts throws below, because its first element is no list.
  const LMJsonObjectPtr command = Required(params).empty() ? nullptr : params->front();
  const auto words = command ? command->AsList() : nullptr;
  if (!words) throw ArgumentException("The command is no list of texts.", "params");
  // True only says that the event was raised, not that a listener knew the command.
  if (words->size() < 2 || !OnCommandReceived) return false;
  // A missing or null word becomes an empty `Text`: with two words, listeners get an empty third
  // one.
  auto wordAt = [&](size_t i) { return i < words->size() && (*words)[i] ? (*words)[i]->AsString() : Text(); };
  OnCommandReceived(wordAt(0), wordAt(1), wordAt(2));
  return true;
}

}  // namespace Vantor
