#pragma once

#include "engine/tweens/tween.h"

namespace App::Main {

/// Tweens of one call, with plain callbacks.
///
///     TweenLibraryExtension.NumberChange(0, 100, 2, score => label.Text = score.ToString("0"));
///     button.PlayScale(Open);
class TweenLibraryExtension {
  REFLECT()
 public:
  using Ease = Engine::EaseKind;

  /// Calls `update` with every value on the way from `from` to `to`, and `complete` at the end.
  static Engine::TweenPtr NumberChange(float from, float to, float time, Engine::Action<float> update,
                                       Engine::Action<> complete = nullptr, Ease ease = Ease::Linear,
                                       float delayTime = 0);
  static Engine::TweenPtr Vector3Change(Engine::Vector3 from, Engine::Vector3 to, float time,
                                        Engine::Action<Engine::Vector3> update, Engine::Action<> complete = nullptr,
                                        Ease ease = Ease::Linear, float delayTime = 0);
  static Engine::TweenPtr ColorChange(Engine::Color from, Engine::Color to, float time,
                                      Engine::Action<Engine::Color> update, Engine::Action<> complete = nullptr,
                                      Ease ease = Ease::Linear, float delayTime = 0);

  // Shakes fade out. They end when the object is destroyed.
  MARK(Extension)
  static Engine::TweenPtr DoShakeRotation(const Engine::Ref<Engine::Transform>& tf, float time = 0.5f,
                                          float strength = 20);
  MARK(Extension)
  static Engine::TweenPtr DoShakePosition(const Engine::Ref<Engine::Transform>& tf, float time = 0.5f,
                                          float strength = 0.3f);
  MARK(Extension)
  static Engine::TweenPtr DoShakeScale(const Engine::Ref<Engine::Transform>& tf, float time = 0.5f,
                                       float strength = 0.3f);

  /// Lets the object swell and shrink back once, also while the game clock stands still. `time` is that of one way. While
  /// any tween moves the object, nothing happens, and `complete` is not called.
  MARK(Extension)
  static void PlayScale(const Engine::Ref<Engine::Transform>& tf, Engine::Action<> complete = nullptr,
                        float scale = 1.25f, float time = 0.12f);
  MARK(Extension)
  static void PlayScale(const Engine::Ref<Engine::SceneObject>& obj, Engine::Action<> complete = nullptr,
                        float scale = 1.25f, float time = 0.12f);
};

}  // namespace App::Main
