#include "host/base/timer/unsafe_global_timer.h"

#include <cmath>
#include <vector>

#include "engine/scene/frame.h"
#include "host/base/global/global_object.h"
#include "host/base/global/mono_singleton.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

/// A callback that adds itself again and again must not hold up the frame for ever.
constexpr size_t kMostAddedInATurn = 10'000;

struct Data {
  UnsafeGlobalTimer::IDPtr id;
  bool isInterval;
  float timeout;
  Action<> onTimer;
  float timeNow = 0;
  bool isRemoved = false;

  bool IsDue() {
    if (timeout == 0) return true;
    timeNow += Time::Delta();
    if (timeNow <= timeout) return false;
    timeNow = std::fmod(timeNow, timeout);
    return true;
  }
};

class UnsafeGlobalTimerScript : public LazyMonoSingleton<UnsafeGlobalTimerScript> {
 public:
  UnsafeGlobalTimer::IDPtr Add(Data data) {
    _dataList.push_back(std::make_shared<Data>(std::move(data)));
    return _dataList.back()->id;
  }

  template <class Predicate>
  static void Remove(Predicate matches) {
    if (!_instance) return;
    for (const auto& data : _instance->_dataList) {
      if (matches(*data)) data->isRemoved = true;
    }
  }

 protected:
  void OnAwake() override {
    Owner()->KeepAcrossLoads();
    Owner()->SetParent(GlobalObject::Ins());
  }

  void OnUpdate() override {
    std::erase_if(_dataList, [](const auto& data) { return data->isRemoved; });
    const size_t last = _dataList.size() + kMostAddedInATurn;
    for (size_t i = 0; i < _dataList.size(); ++i) {
      if (i == last) return Console::Error("UnsafeGlobalTimer: too many timers added in one frame, the rest goes on in the next one.");
      const std::shared_ptr<Data> data = _dataList[i];  // the callback may add timers
      if (data->isRemoved || !data->IsDue()) continue;
      data->onTimer();
      if (!data->isInterval) data->isRemoved = true;
    }
  }

 private:
  std::vector<std::shared_ptr<Data>> _dataList;
};

UnsafeGlobalTimer::IDPtr Add(const char* parameter, Data data) {
  if (!data.onTimer) throw ArgumentNullException("action");
  if (!(data.timeout >= 0)) throw ArgumentOutOfRangeException(parameter);
  return UnsafeGlobalTimerScript::Ins()->Add(std::move(data));
}

}  // namespace

UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddTimeout(const void* refObj, Action<> action, float timeout) {
  return Add("timeout", {std::make_shared<ID>(refObj), false, timeout, std::move(action)});
}
UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddInterval(const void* refObj, Action<> action, float interval,
                                                        bool runAtStart) {
  return Add("interval", {std::make_shared<ID>(refObj), true, interval, std::move(action), runAtStart ? interval : 0});
}
UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddFrameLoop(const void* refObj, Action<> action) {
  return AddInterval(refObj, std::move(action), 0);
}

void UnsafeGlobalTimer::RemoveAll(const void* refObj) {
  if (refObj) UnsafeGlobalTimerScript::Remove([&](const Data& data) { return data.id->RefObj() == refObj; });
}
void UnsafeGlobalTimer::Remove(const IDPtr& id) {
  if (id) UnsafeGlobalTimerScript::Remove([&](const Data& data) { return data.id == id; });
}
void UnsafeGlobalTimer::Remove(const Action<>& action) {
  UnsafeGlobalTimerScript::Remove([&](const Data& data) { return data.onTimer == action; });
}

}  // namespace Lumora::Corla
