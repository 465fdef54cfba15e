#pragma once

#include "engine/scene/component.h"
#include "host/diagnostics/automation/async_tcp_server.h"
#include "host/diagnostics/automation/rpc_parser.h"

namespace Vantor {

/// Lets a tool on the same network see the app and drive it: `docs/automation.md` has the methods.
///
/// Threads of the server only collect the requests. They are answered on the main thread, once a frame.
class VantorManager : public Engine::Component {
  REFLECT()
 public:
  static constexpr int32_t versionCode = 6;
  static constexpr int32_t kPort = 5001;  ///< The first of the five ports that are tried.

  /// Raised by "SendCommand" with a group, a name and an argument, which may be missing.
  Engine::Event<Engine::Text, Engine::Text, Engine::Text> OnCommandReceived;

  HIDDEN Engine::Text HandleMessage(const Engine::Text& message);  ///< Gives the reply, or none.

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnQuit() override;
  void OnDestroy() override;

 private:
  HIDDEN static Engine::Routine StartServer(Engine::Ref<VantorManager> manager);
  HIDDEN bool TryStart(int32_t port);
  HIDDEN void OnDatagramReceived(const TcpServer::TcpClientStatePtr& client);
  template <class F>
  auto Measured(const char* name, F work);

  // The methods.
  HIDDEN Engine::Value Screenshot();
  HIDDEN Engine::Value Dump(const RpcParameters& params);
  HIDDEN Engine::Value SendCommand(const RpcParameters& params) const;

  HIDDEN RPCParser _rpc;
  HIDDEN std::shared_ptr<Pivra::Log::ILogger> _logger;
  HIDDEN std::shared_ptr<TcpServer::AsyncTcpServer> _server;
  HIDDEN std::mutex _mutex;
  HIDDEN Engine::Dictionary<Engine::Text, TcpServer::TcpClientStatePtr> _inbox;  // those with new messages
  HIDDEN Engine::Dictionary<Engine::Text, Engine::Value> _debugProfilingData;    // in milliseconds
};

}  // namespace Vantor
