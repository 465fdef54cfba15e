/*
 * Holds the timers in one list and goes through it once in an update, calling those that are due.
 * Removal only sets a flag, even from inside a callback; the entry is dropped at the start of a
 * later update, so the indexes of the running loop stay valid. An index by owner key refers to the
 * same records, so that removal by key needn't go through the whole list.
 */
#include "host/base/timer/unsafe_global_timer_script.h"

#include <cmath>

#include "engine/core/guarded.h"
#include "engine/scene/frame.h"
#include "host/base/global/global_object.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

/// A callback that adds itself again and again must not hold up the frame for ever.
constexpr size_t kMostAddedInATurn = 10'000;

}  // namespace

bool UnsafeGlobalTimerScript::Data::IsDue() {
  // This also keeps a zero away from `fmod` below, which would give NaN.
  if (timeout == 0) return true;
  timeNow += Time::Delta();
  if (timeNow <= timeout) return false;
  // The remainder is kept so that intervals don't drift, but missed periods aren't made up for:
  // with a time-out of 0.5 and a count of 1.3 there is one call, and 0.3 is carried over.
  timeNow = std::fmod(timeNow, timeout);
  return true;
}

void UnsafeGlobalTimerScript::Add(std::shared_ptr<Data> data) {
  // This must come before the next line, which moves `data` away.
  _byOwner.Add(data->ofOwner, data->id->Key());
  _dataList.push_back(std::move(data));
}

void UnsafeGlobalTimerScript::Remove(size_t key, const std::function<bool(const UnsafeGlobalTimer::ID&)>& matches) {
  if (!MainThread::IsCurrent()) return MainThread::Post([=] { Remove(key, matches); });
  if (!_instance) return;
  // `|=` keeps a flag that an earlier removal has set when this one doesn't match.
  _instance->_byOwner.Visit(key, [&](Data& data) { data.isRemoved |= matches(*data.id); });
}
void UnsafeGlobalTimerScript::Remove(const Action<>& onTimer) {
  if (!MainThread::IsCurrent()) return MainThread::Post([=] { Remove(onTimer); });
  if (!_instance) return;
  for (const auto& data : _instance->_dataList) data->isRemoved |= data->onTimer == onTimer;
}

void UnsafeGlobalTimerScript::OnAwake() {
  Owner()->KeepAcrossLoads();
  Owner()->SetParent(GlobalObject::Ins());
}

void UnsafeGlobalTimerScript::OnUpdate() {
  std::vector<std::shared_ptr<Data>> removed;  // what ends with them may add and remove timers
  std::erase_if(_dataList, [&](const auto& data) {
    if (data->isRemoved) removed.push_back(data);
    return data->isRemoved;
  });
  removed.clear();

  // The limit is counted from the size at the start: with 3 timers, the loop stops at index 10003.
  const size_t last = _dataList.size() + kMostAddedInATurn;
  for (size_t i = 0; i < _dataList.size(); ++i) {
    if (i == last) {
      Console::Error("UnsafeGlobalTimer: too many timers added in one frame, the rest goes on in the next one.");
      return;
    }
    const std::shared_ptr<Data> data = _dataList[i];       // the callback may add timers
    if (!data->onTimer.IsAlive()) data->isRemoved = true;  // its game has ended
    if (data->isRemoved || !data->IsDue()) continue;
    Guarded([&] {
      data->onTimer();
      if (!data->isInterval) data->isRemoved = true;
    });
  }
}

}  // namespace Lumora::Corla
