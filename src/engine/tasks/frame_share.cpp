/*
 * Repeats a step until it returns false, and yields to a later main-thread turn once the steps of
 * all callers together have used up the time.
 */
#include "engine/tasks/frame_share.h"

#include "engine/core/clock.h"

namespace Engine {

Task<> FrameShare::Run(std::function<bool()> step, double seconds) {
  static double taken = 0;  // since the main thread's last turn
  for (bool goesOn = true; goesOn;) {
    while (taken >= seconds) co_await Yield();
    // Posted ahead of any later `Yield`, so waiting tasks resume with the count back at zero.
    if (taken == 0) MainThread::Post([] { taken = 0; });
    const double begin = Clock::Seconds();
    goesOn = step();
    taken += Clock::Seconds() - begin;
  }
}

}  // namespace Engine
