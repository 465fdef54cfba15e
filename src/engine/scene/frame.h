#pragma once

#include <cstdint>

#include "engine/core/event.h"
#include "engine/core/reflect.h"

namespace Engine {

class Component;

/// Runs single frames. The app runs sixty a second, and a test as many as it needs.
class Frame {
 public:
  /// In this order: a new size of the screen, posted work and timed calls, input, fixed steps with physics, `OnStart` and
  /// `OnUpdate`, routines, animation, `OnLateUpdate`, drawing and `OnGui`, routines that wait for the end of the frame,
  /// destructions.
  static void Step(float seconds);
  static int64_t Count();  ///< The number of frames that have begun.

  /// The points of a frame at which the engine's other systems run: `Frame::At(Frame::Drawing) += &Renderer::Draw`.
  /// `Physics` belongs to a fixed step, of which a frame may have none or several. `BeforeSteps` comes once in each frame.
  enum Stage { Beginning, Input, BeforeSteps, Physics, Animation, Drawing, AfterDrawing };
  static Event<>& At(Stage stage);
  static float Unstepped();  ///< The seconds on the game clock for which no fixed step has run to its end yet.

  /// These two call `OnPause` and `OnQuit` of all active components, in their execution order.
  static void Pause(bool paused);
  static void Quit();
  static Event<bool>& WasPaused();  ///< Raised at the end of `Pause`, when the app has gone or come back.

 private:
  static void TellAll(const Action<Component&>& tell);
};

/// The game clock. It stands still between frames.
namespace STATIC_CLASS Time {
/// The seconds since the last frame, multiplied by the time scale. In `OnFixedUpdate` it is the length of a physics
/// step.
PROPERTY float Delta();
PROPERTY float UnscaledDelta();  ///< The seconds since the last frame, whatever the time scale.
/// A smoothed `Delta`. Each frame it comes closer to `Delta` by a fifth of the difference.
PROPERTY float SmoothDelta();
PROPERTY float FixedDelta();  ///< The seconds between two steps of the physics.
PROPERTY double Now();        ///< The seconds on the game clock since the start: the sum of all deltas.
PROPERTY double UnscaledNow();
PROPERTY float Scale();
void SetScale(float scale);  ///< A scale of 0 stops the game clock, while frames go on.
PROPERTY int32_t CaptureRate();
/// Makes each frame count as 1 / `framesPerSecond` seconds, however long it really took, to record films. 0 ends this.
void SetCaptureRate(int32_t framesPerSecond);
}  // namespace Time

}  // namespace Engine
