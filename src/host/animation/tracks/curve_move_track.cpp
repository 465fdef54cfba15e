/*
 * Bends the way between two saved positions through a middle point and blends it as a Bezier
 * curve.
 */
#include "host/animation/tracks/curve_move_track.h"

namespace Lumora::Nimbra::Timeline {

void CurveMoveBehaviour::OnCurrentGraphStart(const Engine::TimelineNodePtr&) { UpdateMidPoint(); }

void CurveMoveBehaviour::UpdateMidPoint() {
  if (!startValue || !endValue) return;
  const Engine::Vector3 start = Origin(), end = Target(), way = end - start;
  // For ends 10 apart and a multiplier of 0.5, the normal is scaled by 10 * 0.5 = 5 and added
  // halfway.
  _midPoint = start + way * 0.5f + TweenMathProxy::CalcNormalPoint(start, end, _direction) * way.Length() * _multiplier;
}

void CurveMoveMixerBehaviour::Blend(CurveMoveBehaviour& behaviour, float progress, float weight) {
  // Read before `Prepare`, which may fill in the start.
  const bool hadStart = behaviour.startValue != nullptr;
  if (!behaviour.Prepare(*Binding)) return;
  if (!hadStart) behaviour.UpdateMidPoint();
  _positionMixer.BlendBezier(behaviour.Origin(), behaviour.MidPoint(), behaviour.Target(), progress, weight);
}

}  // namespace Lumora::Nimbra::Timeline
