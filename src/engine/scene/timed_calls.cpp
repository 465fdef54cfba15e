#include "engine/scene/timed_calls.h"

#include <cmath>
#include <limits>
#include <map>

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

void Add(float delay, Call call) {
  Pending().emplace(Key(Time::Now() + std::max(0.f, delay), ++lastId), std::move(call));
}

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
  std::erase_if(Pending(), [&](const auto& entry) {
    const Call& call = entry.second;
    if (call.owner.Get() != &owner || (action && !(call.action == *action))) return false;
    cancelled.push_back(call);
    return true;
  });
}

void Run() {
  auto& pending = Pending();
  const double now = Time::Now();
  const uint64_t newest = lastId;  // what is asked for meanwhile waits for the next frame
  while (!pending.empty() && pending.begin()->first <= Key(now, newest)) {
    auto first = pending.extract(pending.begin());
    const Call call = first.mapped();
    if (!call.owner || !call.action.IsAlive()) continue;
    if (call.period) {
      first.key() = {NextTime(first.key().first, *call.period, now), ++lastId};
      pending.insert(std::move(first));
    }
    Guarded(call.action);
  }
}

}  // namespace Engine::TimedCalls
