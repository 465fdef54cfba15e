/*
 * Wraps common tweens in single calls. The three value changes share `Change`, the shakes and
 * `PlayScale` act on a transform and are linked to its object.
 */
#include "host/components/extensions/tween_library_extension.h"

namespace App::Main {

using namespace Engine;

namespace {

template <class T>
TweenPtr Change(T from, T to, float time, Action<T> update, Action<> complete, EaseKind ease, float delayTime) {
  // The getter returns the fixed `from`, so the tween starts there and not at some current value.
  // From 0 to 100 in 2 seconds, linear and without delay, `update` gets about 50 after 1 second.
  return Tweens::To([from] { return from; }, std::move(update), to, time)
      ->OnComplete(std::move(complete))
      ->SetEase(ease)
      ->SetDelay(delayTime);
}

}  // namespace

TweenPtr TweenLibraryExtension::NumberChange(float from, float to, float time, Action<float> update, Action<> complete,
                                             Ease ease, float delayTime) {
  return Change(from, to, time, std::move(update), std::move(complete), ease, delayTime);
}
TweenPtr TweenLibraryExtension::Vector3Change(Vector3 from, Vector3 to, float time, Action<Vector3> update,
                                              Action<> complete, Ease ease, float delayTime) {
  return Change(from, to, time, std::move(update), std::move(complete), ease, delayTime);
}
TweenPtr TweenLibraryExtension::ColorChange(Color from, Color to, float time, Action<Color> update, Action<> complete,
                                            Ease ease, float delayTime) {
  return Change(from, to, time, std::move(update), std::move(complete), ease, delayTime);
}

TweenPtr TweenLibraryExtension::DoShakeRotation(const Ref<Transform>& tf, float time, float strength) {
  // One strength serves all three axes: 20 becomes (20, 20, 20).
  return Tweens::ShakeRotation(tf, time, Vector3::One() * strength)->SetLink(tf->Owner());
}
TweenPtr TweenLibraryExtension::DoShakePosition(const Ref<Transform>& tf, float time, float strength) {
  return Tweens::ShakePosition(tf, time, Vector3::One() * strength)->SetLink(tf->Owner());
}
TweenPtr TweenLibraryExtension::DoShakeScale(const Ref<Transform>& tf, float time, float strength) {
  return Tweens::ShakeScale(tf, time, Vector3::One() * strength)->SetLink(tf->Owner());
}

void TweenLibraryExtension::PlayScale(const Ref<Transform>& tf, Action<> complete, float scale, float time) {
  // A second call halfway would take the swollen scale as its base: from 1.1 it would aim at 1.375
  // instead of 1.25.
  if (Tweens::IsTweening(tf)) return;
  Tweens::Scale(tf, tf->LocalScale() * scale, time)
      ->SetLoops(2, LoopKind::BackAndForth)
      ->SetUnscaled()
      ->OnComplete(std::move(complete))
      ->SetLink(tf->Owner());
}
void TweenLibraryExtension::PlayScale(const Ref<SceneObject>& obj, Action<> complete, float scale, float time) {
  PlayScale(obj->GetTransform(), std::move(complete), scale, time);
}

}  // namespace App::Main
