#pragma once

#include "engine/scene/scene.h"

namespace Pivra::Impl::Save {

/// Saves what has changed every ten seconds of the game clock, with every new scene, and when the app is paused or ends.
class CachedDataSaver : public Engine::Component {
  REFLECT()
 public:
  static void Initiate();  ///< There is one, on "{Pivra}".

 protected:
  void OnStart() override;
  void OnPause(bool paused) override;
  void OnQuit() override;
  void OnDestroy() override;
  /// Last, for the progress that others note when they pause or quit.
  int32_t ExecutionOrder() const override { return INT32_MAX; }

 private:
  static void OnSceneChanged(Engine::Ref<Engine::Scene> before, Engine::Ref<Engine::Scene> now);
  static void TrySave(bool immediate);  ///< With `immediate`, all is on the disk when it returns: the app may end.

  static inline Engine::Ref<CachedDataSaver> _ins;
};

}  // namespace Pivra::Impl::Save
