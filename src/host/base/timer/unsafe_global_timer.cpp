/*
 * Turns requests for time-outs, intervals and frame loops into `Data` records and hands them to
 * the script that calls them. A record carries an `ID`, which is the caller's handle and also
 * tells who owns the timer, by address or by value. Adding is passed to the main thread. Removal
 * by owner or by `ID` first narrows the timers down by a hash and then compares exactly.
 */
#include "host/base/timer/unsafe_global_timer.h"

#include "host/base/timer/unsafe_global_timer_script.h"

namespace Lumora::Corla {

using namespace Engine;
using Data = UnsafeGlobalTimerScript::Data;

namespace {

size_t KeyOf(const void* object) { return std::hash<const void*>()(object); }

// The checks run on the caller's thread, before anything is posted, so the caller gets the
// exception. `parameter` is the name that the caller knows the time by.
UnsafeGlobalTimer::IDPtr Add(const char* parameter, std::shared_ptr<Data> data) {
  if (!data->onTimer) throw ArgumentNullException("action");
  // Written as a negation so that NaN is refused as well as negative times.
  if (!(data->timeout >= 0)) throw ArgumentOutOfRangeException(parameter);
  // Copied first, because the lambda below takes `data` away.
  auto id = data->id;
  MainThread::RunOrPost([data = std::move(data)] { UnsafeGlobalTimerScript::Ins()->Add(data); });
  return id;
}

/// `owner` is an address, or any object of C#.
template <class Owner>
UnsafeGlobalTimer::IDPtr AddTimeoutFor(const Owner& owner, Action<> action, float timeout) {
  auto id = std::make_shared<UnsafeGlobalTimer::ID>(owner);
  return Add("timeout", std::make_shared<Data>(std::move(id), false, timeout, std::move(action)));
}
template <class Owner>
UnsafeGlobalTimer::IDPtr AddIntervalFor(const Owner& owner, Action<> action, float interval, bool runAtStart) {
  auto id = std::make_shared<UnsafeGlobalTimer::ID>(owner);
  // A full interval on the count makes the first call due as soon as the clock moves: with 0.5 and
  // a frame of 0.02 the count is 0.52, which is above 0.5, and 0.02 is carried over.
  const float timeNow = runAtStart ? interval : 0;
  return Add("interval", std::make_shared<Data>(std::move(id), true, interval, std::move(action), timeNow));
}

}  // namespace

// Without an owner the key comes from the address of the `ID` itself, so such timers don't all
// share the key of null.
UnsafeGlobalTimer::ID::ID(const void* refObj) : _refObj(refObj), _key(KeyOf(refObj ? refObj : this)) {}
// `_owner` is declared before `_key` and so is set first. The key has to be read from it, as
// `owner` has been moved from by then.
UnsafeGlobalTimer::ID::ID(Value owner) : _owner(std::move(owner)), _key(_owner ? _owner.Hash() : KeyOf(this)) {}
bool UnsafeGlobalTimer::ID::BelongsTo(const Value& owner) const {
  // A destroyed owner reads as none here, while its last callbacks still have it.
  return owner && owner.Hash() == _key && (!_owner || _owner == owner);
}

UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddTimeout(const void* refObj, Action<> action, float timeout) {
  return AddTimeoutFor(refObj, std::move(action), timeout);
}
UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddInterval(const void* refObj, Action<> action, float interval,
                                                        bool runAtStart) {
  return AddIntervalFor(refObj, std::move(action), interval, runAtStart);
}
UnsafeGlobalTimer::IDPtr UnsafeGlobalTimer::AddFrameLoop(const void* refObj, Action<> action) {
  // With an interval of 0 the timer is due in each update, without any counting.
  return AddInterval(refObj, std::move(action), 0);
}

void UnsafeGlobalTimer::RemoveAll(const void* refObj) {
  // Different owners can have the same hash, so the comparison of addresses decides.
  UnsafeGlobalTimerScript::Remove(KeyOf(refObj), [=](const ID& id) { return id.BelongsTo(refObj); });
}
void UnsafeGlobalTimer::Remove(const IDPtr& id) {
  // All timers of an owner share a key, so the address of the `ID` picks out the one. The lambda
  // holds a copy of the pointer, which keeps that address in use until a posted removal has run.
  if (id) UnsafeGlobalTimerScript::Remove(id->Key(), [=](const ID& each) { return &each == id.get(); });
}
void UnsafeGlobalTimer::Remove(const Action<>& action) { UnsafeGlobalTimerScript::Remove(action); }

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
  UnsafeGlobalTimerScript::Remove(refObj.Hash(), [=](const ID& id) { return id.BelongsTo(refObj); });
}

}  // namespace Lumora::Corla
