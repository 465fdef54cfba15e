#pragma once

#include <cstdint>

#include "engine/core/event.h"
#include "engine/core/reflect.h"

namespace Engine {

class Component;

/// The frame loop's single turn. The app calls it sixty times a second, a test whenever it likes.
class Frame {
 public:
  /// In this order: posted work and timed calls, input, fixed steps with physics, `OnStart` and `OnUpdate`, routines,
  /// animation, `OnLateUpdate`, drawing and `OnGui`, routines that wait for the end of the frame, destructions.
  static void Step(float seconds);
  static int64_t Count();  ///< Of frames begun.

  /// Where the engine's other systems take part: `Frame::At(Frame::Drawing) += &Renderer::Draw`.
  enum Stage { Input, Physics, Animation, Drawing };
  static Event<>& At(Stage stage);

  /// Tell all active components, by their execution order.
  static void Pause(bool paused);
  static void Quit();

 private:
  static void TellAll(const Action<Component&>& tell);
};

/// The game clock. It stands still between frames.
namespace STATIC_CLASS Time {
PROPERTY float Delta();  ///< Seconds since the last frame, times the scale; in a fixed step, the length of that.
PROPERTY float UnscaledDelta();  ///< The same without the scale.
PROPERTY float SmoothDelta();    ///< Follows `Delta` by a fifth of their difference each frame.
PROPERTY float FixedDelta();     ///< Between two steps of the physics.
PROPERTY double Now();           ///< The sum of all deltas.
PROPERTY double UnscaledNow();
PROPERTY float Scale();
void SetScale(float scale);  ///< 0 stops the game clock; frames go on.
PROPERTY int32_t CaptureRate();
/// For recordings: each frame takes that part of a second, however long it really took. 0 ends it.
void SetCaptureRate(int32_t framesPerSecond);
}  // namespace Time

}  // namespace Engine
