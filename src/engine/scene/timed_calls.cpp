/*
 * Keeps delayed and repeating calls in a map sorted by due time, then by order of asking, and runs
 * the due ones from its front in `Run`. A second index groups the same calls by their owner's id,
 * which lets `Cancel` find them without searching the map.
 */
#include "engine/scene/timed_calls.h"

#include <cmath>
#include <limits>
#include <map>

#include "engine/core/by_hash.h"
#include "engine/core/guarded.h"
#include "engine/scene/frame.h"

namespace Engine::TimedCalls {
namespace {

using Key = std::pair<double, uint64_t>;  // when; and in the order of asking

struct Call {
  Key key;
  Ref<Object> owner;
  Action<> action;
  std::optional<double> period;
  ByHash<Call>::Entry ofOwner{*this};
};

using Calls = std::map<Key, Call>;
Calls& Pending() {
  static auto& pending = *new Calls();
  return pending;
}
ByHash<Call>& Owned() {
  static auto& owned = *new ByHash<Call>();
  return owned;
}

uint64_t lastId = 0;
Key KeyAt(double time) { return {time, ++lastId}; }

void Add(const Ref<Object>& owner, float delay, Action<> action, std::optional<double> period) {
  const Key key = KeyAt(Time::Now() + std::max(0.f, delay));
  Call& call = Pending().try_emplace(key, key, owner, std::move(action), period).first->second;
  Owned().Add(call.ofOwner, static_cast<size_t>(owner.Handle()->id));
}

// Skips the periods that were missed: with `last` 1, `period` 0.5 and `now` 2.2, two have passed
// and the result is 2.5. The result is later than `now` even for a period of 0, so the loop in
// `Run` cannot meet the same call twice.
double NextTime(double last, double period, double now) {
  const double missed = period > 0 ? std::floor((now - last) / period) : 0;
  return std::max(last + (missed + 1) * period, std::nextafter(now, std::numeric_limits<double>::max()));
}

}  // namespace

void Add(Ref<Object> owner, float delay, Action<> action) { Add(owner, delay, std::move(action), std::nullopt); }

void AddRepeating(Ref<Object> owner, float delay, float period, Action<> action) {
  Add(owner, delay, std::move(action), std::max(0.f, period));
}

void Cancel(const Object& owner, const Action<>* action) {
  std::vector<Calls::node_type> cancelled;  // go after the walk: what they hold may come back here
  Owned().Visit(static_cast<size_t>(owner.InstanceId()), [&](const Call& call) {
    if (!action || call.action == *action) cancelled.push_back(Pending().extract(call.key));
  });
}

void Run() {
  auto& pending = Pending();
  const double now = Time::Now();
  const uint64_t newest = lastId;  // what is asked for meanwhile waits for the next frame
  while (!pending.empty() && pending.begin()->first <= Key(now, newest)) {
    Calls::node_type next = pending.extract(pending.begin());
    Call& call = next.mapped();
    if (!call.owner || !call.action.IsAlive()) continue;
    const Action<> action = call.action;
    if (call.period) {
      // The call goes back before its action runs, so that the action can cancel its own
      // repetition. That may free the node, hence the copy of the action.
      next.key() = call.key = KeyAt(NextTime(call.key.first, *call.period, now));
      pending.insert(std::move(next));
    }
    Guarded(action);
  }
}

}  // namespace Engine::TimedCalls
