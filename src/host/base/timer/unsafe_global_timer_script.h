#pragma once

#include <functional>
#include <vector>

#include "engine/core/by_hash.h"
#include "host/base/global/mono_singleton.h"
#include "host/base/timer/unsafe_global_timer.h"

namespace Lumora::Corla {

/// Keeps the timers of `UnsafeGlobalTimer` and calls them, once a frame, in the order of adding.
class UnsafeGlobalTimerScript : public LazyMonoSingleton<UnsafeGlobalTimerScript> {
  REFLECT()
 public:
  struct Data {
    UnsafeGlobalTimer::IDPtr id;
    bool isInterval;
    float timeout;
    Engine::Action<> onTimer;
    float timeNow = 0;
    bool isRemoved = false;
    Engine::ByHash<Data>::Entry ofOwner{*this};

    bool IsDue();  ///< Counts this frame's time.
  };

  HIDDEN void Add(std::shared_ptr<Data> data);
  // These two make no instance.
  HIDDEN static void Remove(size_t key, const std::function<bool(const UnsafeGlobalTimer::ID&)>& matches);
  HIDDEN static void Remove(const Engine::Action<>& onTimer);

 protected:
  void OnAwake() override;
  void OnUpdate() override;

 private:
  HIDDEN std::vector<std::shared_ptr<Data>> _dataList;
  HIDDEN Engine::ByHash<Data> _byOwner;
};

}  // namespace Lumora::Corla
