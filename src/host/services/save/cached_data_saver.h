#pragma once

#include "engine/scene/scene.h"

namespace Pivra::Impl::Save {

/// Saves what has changed every ten seconds of the game clock, when the app is paused, and with every new scene.
class CachedDataSaver : public Engine::Component {
  REFLECT()
 public:
  static void Initiate();  ///< There is one, on "{Pivra}".

 protected:
  void OnStart() override;
  void OnPause(bool paused) override;
  void OnDestroy() override;

 private:
  static void OnSceneChanged(Engine::Ref<Engine::Scene> before, Engine::Ref<Engine::Scene> now);
  static void TrySave(bool immediate);

  static inline Engine::Ref<CachedDataSaver> _ins;
};

}  // namespace Pivra::Impl::Save
