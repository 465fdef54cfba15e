/*
 * Turns a clip's time into eased progress. The graph's start fixes the loop rate, by which a mixer
 * multiplies the time it passes to `Evaluate`.
 */
#include "host/animation/tracks/tween_behaviour.h"

namespace Lumora::Nimbra::Timeline {

void TweenBehaviour::OnGraphStart(const Engine::TimelineNodePtr& node) {
  LastWeight = 0;
  const float span = _loopDuration > 0 ? _loopDuration : static_cast<float>(node->Duration());
  _isInstant = !(span > 0);
  TimeRate = _isInstant ? 0 : 1 / static_cast<double>(span);
  OnCurrentGraphStart(node);
}

float TweenBehaviour::Evaluate(double normalizedTime) const {
  if (_isInstant) normalizedTime = 1;
  const float t = std::fmax(static_cast<float>(normalizedTime), 0.f);
  float progress = std::clamp(t - std::floor(t), 0.f, 1.f);
  if (_loopType == TweenLoopType::PingPong) {
    // Rises in one loop and falls in the next: 1.25 loops give 1 - |1.25 - 1| = 0.75.
    progress = 1 - std::fabs(std::clamp(t - 2 * std::floor(t / 2), 0.f, 2.f) - 1);
  } else if (_loopType == TweenLoopType::Repeat || _loopType == TweenLoopType::Reverse) {
    // After exactly 2 loops the fraction is 0, which would show the start again.
    if (progress == 0 && normalizedTime > 0) progress = 1;
    if (_loopType == TweenLoopType::Reverse) progress = 1 - progress;
  }
  return _curve->Evaluate(progress);
}

}  // namespace Lumora::Nimbra::Timeline
