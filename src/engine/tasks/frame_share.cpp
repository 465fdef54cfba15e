#include "engine/tasks/frame_share.h"

#include <chrono>

namespace Engine {

Task<> FrameShare::Run(std::function<bool()> step, double seconds) {
  static double taken = 0;  // since the main thread's last turn
  for (bool goesOn = true; goesOn;) {
    while (taken >= seconds) co_await Yield();
    if (taken == 0) MainThread::Post([] { taken = 0; });
    const auto begin = std::chrono::steady_clock::now();
    goesOn = step();
    taken += std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
  }
}

}  // namespace Engine
