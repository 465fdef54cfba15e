/*
 * Shakes a property of a transform without leaving a trace in it. The constructor draws random
 * offsets, Apply only works out the current one and puts the tween on a shared list, ShowAll adds
 * the offsets to the targets, and HideAll takes them away after drawing.
 */
#include "engine/tweens/shake_tween.h"

#include <algorithm>
#include <cmath>

#include "engine/math/random.h"
#include "engine/scene/frame.h"
#include "engine/tweens/tween_runner.h"

namespace Engine {
namespace {
// The list is never destroyed, so it stays usable while other statics are torn down.
std::vector<std::shared_ptr<ShakeTween>>& Shaking() {
  static auto& running = *new std::vector<std::shared_ptr<ShakeTween>>();
  return running;
}
}  // namespace

const bool ShakeTween::joined = [] {
  Frame::At(Frame::AfterDrawing) += &ShakeTween::HideAll;
  return true;
}();

ShakeTween::ShakeTween(Ref<Transform> target, Get get, Set set, Vector3 strength, int32_t vibrato, float randomness,
                       bool snapping, bool fadeOut)
    : _shaken(std::move(target)), _get(get), _set(set), _snapping(snapping) {
  const int32_t steps = std::clamp(vibrato, 2, 10'000);
  float angle = Random::Range(0.f, 360.f);
  for (int32_t i = 0; i < steps - 1; ++i) {
    // Each step points roughly opposite to the one before, off by at most `randomness` degrees.
    if (i > 0) angle += 180 + Random::Range(-randomness, randomness);
    const Vector3 direction = Quaternion::Euler(0, 0, angle) * Vector3{1, 0, 0};
    const float fade = fadeOut ? 1 - static_cast<float>(i) / static_cast<float>(steps) : 1;
    const float depth = Random::Range(-randomness, randomness) / 180;
    _steps.push_back(Vector3::Multiply(strength, {direction.x, direction.y, depth}) * fade);
  }
  // The last step is zero, so the shake ends at rest.
  _steps.push_back({});
}

// An earlier shake of the same property is completed first, while shakes of other properties go
// on.
void ShakeTween::Begin() {
  for (const TweenPtr& tween : TweenRunner::Of(_shaken)) {
    const auto* other = dynamic_cast<const ShakeTween*>(tween.get());
    if (other && other != this && other->_isListed && other->_get == _get) tween->Complete();
  }
}

void ShakeTween::Apply(float progress) {
  // With 4 steps, a progress of 0.3 gives 1.2: a fifth of the way from the first step to the
  // second.
  const float place = std::clamp(progress, 0.f, 1.f) * static_cast<float>(_steps.size());
  const size_t next = std::min(static_cast<size_t>(place), _steps.size() - 1);
  const Vector3 from = next == 0 ? Vector3{} : _steps[next - 1];
  _shift = Vector3::Lerp(from, _steps[next], place - static_cast<float>(next));
  if (!std::exchange(_isListed, true)) Shaking().push_back(std::static_pointer_cast<ShakeTween>(shared_from_this()));
}

void ShakeTween::ShowAll() {
  std::erase_if(Shaking(), [](const auto& shake) {
    if (!shake->IsActive() || !shake->_shaken) shake->_isListed = false;
    return !shake->_isListed;
  });
  for (const auto& shake : Shaking()) {
    Transform& target = *shake->_shaken;
    shake->_rest = (target.*shake->_get)();
    Vector3 value = shake->_rest + shake->_shift;
    if (shake->_snapping) value = {std::rint(value.x), std::rint(value.y), std::rint(value.z)};
    (target.*shake->_set)(value);
    // HideAll compares with what the getter returns, so that is read back here.
    shake->_shown = (target.*shake->_get)();
  }
}

void ShakeTween::HideAll() {
  for (const auto& shake : Shaking()) {
    if (!shake->_shaken) continue;
    Transform& target = *shake->_shaken;
    // With a rest of 5 shown as 7, a target since moved to 8 goes back to 6 and keeps its own
    // movement. If it is unchanged, the exact rest is restored, so no rounding errors build up.
    const Vector3 now = (target.*shake->_get)();  // `OnLateUpdate` may have moved it on
    (target.*shake->_set)(now == shake->_shown ? shake->_rest : now - shake->_shown + shake->_rest);
  }
}

}  // namespace Engine
