#include "host/base/timer/unsafe_global_timer.h"

#include "host/base/timer/unsafe_global_timer_script.h"

namespace Lumora::Corla {

using namespace Engine;
using Data = UnsafeGlobalTimerScript::Data;

namespace {

UnsafeGlobalTimer::IDPtr Add(const char* parameter, Data data) {
  if (!data.onTimer) throw ArgumentNullException("action");
  if (!(data.timeout >= 0)) throw ArgumentOutOfRangeException(parameter);
  return UnsafeGlobalTimerScript::Ins()->Add(std::move(data));
}

/// `owner` is an address, or any object of C#.
template <class Owner>
UnsafeGlobalTimer::IDPtr AddTimeoutFor(const Owner& owner, Action<> action, float timeout) {
  return Add("timeout", {std::make_shared<UnsafeGlobalTimer::ID>(owner), false, timeout, std::move(action)});
}
template <class Owner>
UnsafeGlobalTimer::IDPtr AddIntervalFor(const Owner& owner, Action<> action, float interval, bool runAtStart) {
  return Add("interval", {std::make_shared<UnsafeGlobalTimer::ID>(owner), true, interval, std::move(action),
                          runAtStart ? interval : 0});
}

}  // namespace

UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddTimeout(const void* refObj, Action<> action, float timeout) {
  return AddTimeoutFor(refObj, std::move(action), timeout);
}
UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddInterval(const void* refObj, Action<> action, float interval,
                                                        bool runAtStart) {
  return AddIntervalFor(refObj, std::move(action), interval, runAtStart);
}
UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddFrameLoop(const void* refObj, Action<> action) {
  return AddInterval(refObj, std::move(action), 0);
}

void UnsafeGlobalTimer::RemoveAll(const void* refObj) {
  if (refObj) UnsafeGlobalTimerScript::RemoveWhere([&](const Data& data) { return data.id->RefObj() == refObj; });
}
void UnsafeGlobalTimer::Remove(const IDPtr& id) {
  if (id) UnsafeGlobalTimerScript::RemoveWhere([&](const Data& data) { return data.id == id; });
}
void UnsafeGlobalTimer::Remove(const Action<>& action) {
  UnsafeGlobalTimerScript::RemoveWhere([&](const Data& data) { return data.onTimer == action; });
}

UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddTimeoutOf(const Value& refObj, Action<> action, float timeout) {
  return AddTimeoutFor(refObj, std::move(action), timeout);
}
UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddIntervalOf(const Value& refObj, Action<> action, float interval,
                                                          bool runAtStart) {
  return AddIntervalFor(refObj, std::move(action), interval, runAtStart);
}
UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddFrameLoopOf(const Value& refObj, Action<> action) {
  return AddIntervalFor(refObj, std::move(action), 0, false);
}
void UnsafeGlobalTimer::RemoveAllOf(const Value& refObj) {
  if (refObj) UnsafeGlobalTimerScript::RemoveWhere([&](const Data& data) { return data.id->Owner() == refObj; });
}

}  // namespace Lumora::Corla
