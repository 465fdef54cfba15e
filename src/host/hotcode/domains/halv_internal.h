#pragma once

#include "engine/scene/scene_object.h"
#include "host/base/container/pellix.h"

namespace Brannock {

class HalvTime;
class HalvCoroutine;

/// What all of the hot-code layer shares. `HalvStartup` fills it, and nothing takes it away again.
struct HalvInternal {
  static inline std::shared_ptr<Lumora::Corla::Pellix> IOC;  ///< With the strategies of `strategies.h`.
  static inline std::shared_ptr<HalvTime> RootTime;
  static inline std::shared_ptr<HalvCoroutine> RootCoroutine;
  static inline Engine::Ref<Engine::SceneObject> RootGO;

  /// The strategy, or none: before the start, too.
  template <class T>
  static std::shared_ptr<T> Resolve() {
    return IOC ? IOC->Resolve<T>() : nullptr;
  }
};

}  // namespace Brannock
