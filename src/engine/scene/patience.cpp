/*
 * Waits for one posted frame callback after another until the unscaled clock reaches the end time;
 * zero seconds or less waits for none.
 */
#include "engine/scene/patience.h"

#include "engine/scene/frame.h"
#include "engine/tasks/background.h"

namespace Engine {

Task<> Patience(double seconds) {
  for (const double end = Time::UnscaledNow() + seconds; Time::UnscaledNow() < end;) {
    TaskSource<> frame;
    Background::PostToFrame([frame] { frame.SetResult(); });
    co_await frame.Get();
  }
}

}  // namespace Engine
