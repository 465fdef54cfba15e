#pragma once

#include "host/hotcode/domains/shells.h"
#include "host/services/cast/cast.h"

namespace Brannock::Bridging {

/// What hot code tells the host on the bridge's caster: `bridge.Caster.Send(HalvBridgingMessages.SceneReady)`.
enum class HalvBridgingMessages { SceneReady };

/// What a domain has of its host. The hot `Brannock.HalvTunnel` gets it before any other hot code runs.
class HalvBridge : public Engine::IDisposable, public std::enable_shared_from_this<HalvBridge> {
  REFLECT()
 public:
  HIDDEN explicit HalvBridge(IDomainShellPtr domain) : _domain(std::move(domain)) {}

  PROPERTY const IDomainShellPtr& Domain() const { return _domain; }
  /// The bus of whoever runs the domain; for a sub-app that of its id. None until the start-up.
  PROPERTY const Pivra::Cast::ICasterPtr& Caster() const { return _caster; }
  void SetCaster(Pivra::Cast::ICasterPtr value) { _caster = std::move(value); }

  PROPERTY static Engine::Value CurrentScene();  ///< The scene object of hot code that is shown, or null.
  HIDDEN static void SetSceneSource(Engine::Delegate<Engine::Value()> source);  ///< The scene world knows.

  HIDDEN void ConnectToTunnel();  ///< Hands it to hot code.
  void Dispose() override;        ///< Takes the bridge away from hot code, and ends the caster.

 private:
  const IDomainShellPtr _domain;
  Pivra::Cast::ICasterPtr _caster;
  const Engine::MethodInfo* _tunnelSetter = nullptr;
};
using HalvBridgePtr = std::shared_ptr<HalvBridge>;

}  // namespace Brannock::Bridging
