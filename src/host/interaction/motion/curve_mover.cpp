/*
 * Moves an object along a quadratic Bézier curve from its present place to a target. Move sets up
 * the component, and UpdateMidPoint derives the middle control point from origin and target.
 * OnUpdate then advances the time, places the object, and at the end removes the component before
 * it calls onComplete.
 */
#include "host/interaction/motion/curve_mover.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/scene/frame.h"
#include "host/interaction/motion/eased.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

Ref<CurveMover> CurveMover::Move(const Ref<SceneObject>& go, const Vector3& target, const Vector3& direction,
                                 float duration, Action<> onComplete, float multiplier, const Value& ease,
                                 bool overwrite, bool localSpace) {
  Ref<CurveMover> mover = go->GetComponent<CurveMover>();
  // The running move goes on as it was. The new arguments are dropped, onComplete among them, so
  // that callback is never called.
  if (mover && !overwrite) return mover;
  if (!mover) mover = go->AddComponent<CurveMover>();
  mover->timeNow = 0;
  mover->target = target;
  mover->duration = duration;
  // A null ease changes nothing, so a move that overwrites another one keeps the earlier ease.
  mover->SetEase(ease);
  mover->localSpace = localSpace;
  mover->origin = localSpace ? go->GetTransform()->LocalPosition() : go->GetTransform()->Position();
  // Needs target and origin, and origin depends on localSpace, so this has to follow all three.
  mover->UpdateMidPoint(direction, multiplier);
  // The callback of an overwritten move is replaced without having been called.
  mover->onComplete = std::move(onComplete);
  return mover;
}

Ref<CurveMover> CurveMover::Move(const Ref<SceneObject>& go, const Vector3& target, float duration, Action<> onComplete,
                                 float multiplier, const Value& ease, bool autoDestory, bool localSpace) {
  // The autoDestory argument takes the place of overwrite.
  return Move(go, target, Vector3::Up(), duration, std::move(onComplete), multiplier, ease, autoDestory, localSpace);
}

void CurveMover::UpdateMidPoint(const Vector3& direction, float multiplier) {
  const Vector3 way = target - origin;
  // The double cross product leaves the part of direction that is at right angles to the way. For
  // a way of (4, 0, 0), upwards and 0.5, aside is (0, 1, 0) and midPoint (2, 2, 0). The curve is
  // only drawn towards that point and passes through (2, 1, 0) halfway.
  const Vector3 aside = Vector3::Cross(Vector3::Cross(way, direction), way).Normalized();
  midPoint = origin + way * 0.5f + aside * way.Length() * multiplier;
}
void CurveMover::UpdateMidPoint(float multiplier) { UpdateMidPoint(Vector3::Up(), multiplier); }

void CurveMover::SetTarget(const Vector3& value) { target = value; }
void CurveMover::SetTarget(const Vector3& value, const Vector3& direction, float multiplier) {
  target = value;
  UpdateMidPoint(direction, multiplier);
}

void CurveMover::SetEase(const Value& value) {
  if (!value) return;
  if (value.Is<EaseKind>() || value.Is<std::shared_ptr<AnimationCurve>>()) ease = value;
  else Console::Error("CurveMover只支持EaseKind和AnimationCurve类型的缓动！");
}

void CurveMover::OnUpdate() {
  timeNow = std::min(timeNow + Time::Delta(), duration);
  // A duration of 0 or less skips the division and finishes the move in the first update.
  const float progress = duration > 0 ? Eased(ease, 0, 1, std::clamp(timeNow / duration, 0.f, 1.f)) : 1;
  const float rest = 1 - progress;
  // The three weights add up to 1; at progress 0.5 they are 0.25, 0.5 and 0.25.
  const Vector3 place = origin * (rest * rest) + midPoint * (2 * rest * progress) + target * (progress * progress);
  if (localSpace) GetTransform()->SetLocalPosition(place);
  else GetTransform()->SetPosition(place);
  if (timeNow < duration) return;
  // The callback may start the next move, which needs a component of its own.
  const Action<> callback = std::move(onComplete);
  Destroy(Ref<Component>(this));
  if (callback && callback.IsAlive()) callback();
}

}  // namespace Lumora::Nimbra::Interaction
