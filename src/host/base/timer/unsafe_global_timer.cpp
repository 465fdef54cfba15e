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
  if (refObj) UnsafeGlobalTimerScript::RemoveWhere([&](const Data& data) { return data.id->RefObj() == refObj; });
}
void UnsafeGlobalTimer::Remove(const IDPtr& id) {
  if (id) UnsafeGlobalTimerScript::RemoveWhere([&](const Data& data) { return data.id == id; });
}
void UnsafeGlobalTimer::Remove(const Action<>& action) {
  UnsafeGlobalTimerScript::RemoveWhere([&](const Data& data) { return data.onTimer == action; });
}

}  // namespace Lumora::Corla
