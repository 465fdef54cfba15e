#pragma once

#include <cstdint>

namespace Engine {

/// The game clock. It stands still between frames.
namespace Time {
float Delta();          ///< Seconds since the last frame, times the scale.
float UnscaledDelta();
double Now();           ///< The sum of all deltas.
float Scale();
void SetScale(float scale);  ///< 0 stops the game clock; frames go on.
}  // namespace Time

/// The frame loop's single turn. The app calls it sixty times a second, a test whenever it likes.
class Frame {
 public:
  /// In this order: posted work and timed calls, `OnStart` and `OnUpdate`, routines, `OnLateUpdate`, routines that
  /// wait for the end of the frame, destructions.
  static void Step(float seconds);
  static int64_t Count();  ///< Of frames begun.

  /// Tells all active components.
  static void Pause(bool paused);
};

}  // namespace Engine
