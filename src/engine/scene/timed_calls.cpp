#include "engine/scene/timed_calls.h"

#include <cmath>
#include <limits>
#include <map>
#include <set>

#include "engine/core/guarded.h"
#include "engine/scene/frame.h"

namespace Engine::TimedCalls {
namespace {

struct Call {
  Ref<Object> owner;
  Action<> action;
  std::optional<double> period;
};

using Key = std::pair<double, uint64_t>;  // when; and in the order of asking
uint64_t lastId = 0;

std::map<Key, Call>& Pending() {
  static auto& pending = *new std::map<Key, Call>();
  return pending;
}

/// The calls of each owner, by its id, so that nobody looks through those of all others.
std::set<std::pair<int32_t, Key>>& ByOwner() {
  static auto& byOwner = *new std::set<std::pair<int32_t, Key>>();
  return byOwner;
}

void Put(double time, Call call) {
  const Key key(time, ++lastId);
  ByOwner().emplace(call.owner.Handle()->id, key);
  Pending().emplace(key, std::move(call));
}

Call Take(const Key& key) {
  Call call = std::move(Pending().extract(key).mapped());
  ByOwner().erase({call.owner.Handle()->id, key});
  return call;
}

void Add(float delay, Call call) { Put(Time::Now() + std::max(0.f, delay), std::move(call)); }

double NextTime(double last, double period, double now) {
  const double missed = period > 0 ? std::floor((now - last) / period) : 0;
  return std::max(last + (missed + 1) * period, std::nextafter(now, std::numeric_limits<double>::max()));
}

}  // namespace

void Add(Ref<Object> owner, float delay, Action<> action) { Add(delay, {owner, std::move(action), {}}); }

void AddRepeating(Ref<Object> owner, float delay, float period, Action<> action) {
  Add(delay, {owner, std::move(action), std::max(0.f, period)});
}

void Cancel(const Object& owner, const Action<>* action) {
  std::vector<Call> cancelled;  // go after the walk: what they hold may come back here
  const int32_t id = owner.InstanceId();
  for (auto next = ByOwner().lower_bound({id, {}}); next != ByOwner().end() && next->first == id;) {
    const Key key = next++->second;
    if (!action || Pending().at(key).action == *action) cancelled.push_back(Take(key));
  }
}

void Run() {
  auto& pending = Pending();
  const double now = Time::Now();
  const uint64_t newest = lastId;  // what is asked for meanwhile waits for the next frame
  while (!pending.empty() && pending.begin()->first <= Key(now, newest)) {
    const Key key = pending.begin()->first;
    const Call call = Take(key);
    if (!call.owner || !call.action.IsAlive()) continue;
    if (call.period) Put(NextTime(key.first, *call.period, now), call);
    Guarded(call.action);
  }
}

}  // namespace Engine::TimedCalls
