#include "engine/scene/timed_calls.h"

#include <cmath>
#include <limits>
#include <map>

#include "engine/core/console.h"
#include "engine/scene/frame.h"

namespace Engine::TimedCalls {
namespace {

struct Call {
  Ref<Component> owner;
  Action<> action;
  float period;
  bool cancelled = false;
};

std::multimap<double, std::shared_ptr<Call>>& Pending() {
  static auto& pending = *new std::multimap<double, std::shared_ptr<Call>>();
  return pending;
}

}  // namespace

void Add(Component& owner, float delay, float period, Action<> action) {
  Pending().emplace(Time::Now() + delay, std::make_shared<Call>(Call{&owner, std::move(action), period}));
}

void Cancel(const Component& owner, const Action<>* action) {
  for (auto& [time, call] : Pending()) {
    if (call->owner.Get() == &owner && (!action || call->action == *action)) call->cancelled = true;
  }
}

void Run() {
  auto& pending = Pending();
  const double now = Time::Now();
  std::vector<std::shared_ptr<Call>> due;  // what they add or cancel must not disturb the walk
  while (!pending.empty() && pending.begin()->first <= now) {
    auto first = pending.extract(pending.begin());
    const std::shared_ptr<Call>& call = first.mapped();
    if (call->cancelled || !call->owner) continue;
    due.push_back(call);
    if (call->period < 0) continue;
    first.key() = std::max(first.key() + call->period, std::nextafter(now, std::numeric_limits<double>::max()));
    pending.insert(std::move(first));
  }
  for (const auto& call : due) {
    if (call->cancelled || !call->owner) continue;
    try {
      call->action();
    } catch (...) {
      Console::Exception();
    }
  }
}

}  // namespace Engine::TimedCalls
