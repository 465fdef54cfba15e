#pragma once

#include "engine/scene/scene_object.h"
#include "host/base/container/pellix.h"

namespace Brannock {

class HalvTime;
class HalvCoroutine;

/// The state that all of the hot-code layer shares. `HalvStartup` sets it once, for the rest of the run.
struct HalvInternal {
  static inline std::shared_ptr<Lumora::Corla::Pellix> IOC;  ///< Holds the strategies of `strategies.h`.
  static inline std::shared_ptr<HalvTime> RootTime;
  static inline std::shared_ptr<HalvCoroutine> RootCoroutine;
  static inline Engine::Ref<Engine::SceneObject> RootGO;

  /// Gives a strategy, or none when there is none or the layer hasn't been started.
  template <class T>
  static std::shared_ptr<T> Resolve() {
    return IOC ? IOC->Resolve<T>() : nullptr;
  }
};

}  // namespace Brannock
