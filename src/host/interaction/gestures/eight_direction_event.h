#pragma once

#include "engine/gpu/screen.h"
#include "host/interaction/gestures/callbacks.h"

namespace Lumora::Nimbra::Interaction {

/// The first sign tells where a stroke goes, and the second one to which side it leans.
enum class EightDirectionType { Null, 上左, 上右, 下左, 下右, 左上, 左下, 右上, 右下 };

/// Tells in which of eight directions the finger, or the mouse, strokes over the screen, wherever that is. Exactly
/// diagonal strokes don't count.
///
///     EightDirectionEvent.Ins.OnUpdate(direction => Steer(direction));
class EightDirectionEvent : public Engine::Component {
  REFLECT()
 public:
  using This = Engine::Ref<EightDirectionEvent>;

  /// The component that everybody shares. It is made when there is none, and ends with its scene.
  PROPERTY static This Ins();

  /// The length of a stroke; at first a 30th of the screen's width.
  This SetSensitivity(float pixels) { return Set(this, _sensitivity, pixels); }
  /// Whether one touch can make several strokes.
  This SetContinue(bool isContinue = true) { return Set(this, _isContinue, isContinue); }
  /// Called for each stroke.
  This OnUpdate(Engine::Action<EightDirectionType> callback) { return Set(this, _updateAction, std::move(callback)); }

 protected:
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  EightDirectionType Classify(const Engine::Vector2& way) const;

  float _sensitivity = static_cast<float>(Engine::Screen::Width()) / 30;
  Engine::Action<EightDirectionType> _updateAction;
  bool _isContinue = false;
  bool _isMeasuring = false;
  Engine::Vector2 _startPosition;
};

}  // namespace Lumora::Nimbra::Interaction
