/*
 * Keeps the list of controllers that may move a panel and settles who joins it. A newcomer joins
 * the current ones if the rules allow it; otherwise priorities decide whether it replaces them all
 * or is refused. Being listed is the whole state of control, so a controller stays in charge until
 * it ends its control, is replaced or is found gone.
 */
#include "host/interaction/scrolling/scroll_controller.h"

#include <algorithm>

#include "engine/core/original_of.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

/// A controller that was destroyed in the middle of a drag must not keep the panel for ever.
bool IsGone(const IScrollControllerPtr& controller) {
  if (!IsAlive(controller)) return true;
  const Value original = OriginalOf(controller);
  // If there is no Object behind the interface, this stays null and the controller counts as
  // present.
  const void* object = original ? original.Type()->Cast(original.Instance(), TypeOf<Object>()) : nullptr;
  return object && static_cast<const Object*>(object)->IsDestroyed();
}

}  // namespace

bool ScrollContrllerManager::IsInCharge(const IScrollControllerPtr& controller) const {
  return std::ranges::count(_curControllers, controller) > 0;
}

bool ScrollContrllerManager::TryTakeControll(const IScrollControllerPtr& controller) {
  if (!controller) throw ArgumentNullException("controller");
  // Returning early keeps the list free of duplicates, which EndControll relies on, as it erases
  // just one entry.
  if (IsInCharge(controller)) return true;
  std::erase_if(_curControllers, &IsGone);
  if (!IsCompatibleWithCurrent(controller)) {
    const int32_t priority = controller->Priority();
    // Equal is not stronger. With 100 in charge, a newcomer with 1000 is refused, while one with
    // 100 or 0 replaces it. A refusal leaves the current controllers untouched.
    const auto isStronger = [&](const IScrollControllerPtr& current) { return current->Priority() < priority; };
    if (std::ranges::any_of(_curControllers, isStronger)) return false;
    _curControllers.clear();
  }
  _curControllers.push_back(controller);
  return true;
}

bool ScrollContrllerManager::IsCompatibleWithCurrent(const IScrollControllerPtr& controller) const {
  if (_curControllers.empty()) return true;
  const TypeInfo* type = &ClassOf(*controller);
  std::vector<CompatibleRule> rules;
  std::ranges::copy_if(*CompatibleRules, std::back_inserter(rules), [&](const CompatibleRule& rule) {
    return rule.one == type || rule.other == type;
  });
  if (rules.empty()) return false;
  return std::ranges::all_of(_curControllers, [&](const IScrollControllerPtr& current) {
    const TypeInfo* other = &ClassOf(*current);
    return std::ranges::all_of(
        rules, [&](const CompatibleRule& rule) { return rule.one == other || rule.other == other; });
  });
}

void ScrollContrllerManager::EndControll(const IScrollControllerPtr& controller) {
  const auto found = std::ranges::find(_curControllers, controller);
  if (found != _curControllers.end()) _curControllers.erase(found);
}

}  // namespace Lumora::Nimbra::Interaction
