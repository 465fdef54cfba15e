#pragma once

#include "host/hotcode/domains/shells.h"
#include "host/services/cast/cast.h"

namespace Brannock::Bridging {

/// The messages that hot code sends to the host: `bridge.Caster.Send(HalvBridgingMessages.SceneReady)`.
enum class HalvBridgingMessages { SceneReady };

/// The way from a domain to its host. The hot class `Brannock.HalvTunnel` gets it before any other hot code runs.
class HalvBridge : public Engine::IDisposable, public std::enable_shared_from_this<HalvBridge> {
  REFLECT()
 public:
  HIDDEN explicit HalvBridge(IDomainShellPtr domain) : _domain(std::move(domain)) {}

  PROPERTY const IDomainShellPtr& Domain() const { return _domain; }
  /// The message bus of the domain's owner; a sub-app has the one named by its id. None before the start-up.
  PROPERTY const Pivra::Cast::ICasterPtr& Caster() const { return _caster; }
  void SetCaster(Pivra::Cast::ICasterPtr value) { _caster = std::move(value); }

  PROPERTY static Engine::Value CurrentScene();  ///< The scene world's current scene, or none.
  HIDDEN static void SetSceneSource(
      Engine::Delegate<Engine::Value()> source);  ///< Says where `CurrentScene` comes from.

  HIDDEN void ConnectToTunnel();  ///< Gives the bridge to the hot code.
  void Dispose() override;        ///< Takes the bridge away from the hot code and removes the caster.

 private:
  const IDomainShellPtr _domain;
  Pivra::Cast::ICasterPtr _caster;
  const Engine::MethodInfo* _tunnelSetter = nullptr;
};
using HalvBridgePtr = std::shared_ptr<HalvBridge>;

}  // namespace Brannock::Bridging
