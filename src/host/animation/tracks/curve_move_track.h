#pragma once

#include "host/animation/tracks/keyed_tween.h"
#include "host/animation/tracks/value_mixers.h"

namespace Lumora::Nimbra::Timeline {

/// Moves an object in a bend from one of its saved positions to another.
class CurveMoveBehaviour : public KeyedTweenBehaviour<InformationSave::Position> {
  REFLECT()
 public:
  PROPERTY Engine::Vector3 Origin() const { return startValue->position; }
  PROPERTY Engine::Vector3 Target() const { return endValue->position; }
  PROPERTY Engine::Vector3 MidPoint() const { return _midPoint; }
  void UpdateMidPoint();
  void OnCurrentGraphStart(const Engine::TimelineNodePtr& node) override;

 private:
  MARK(Stored) Engine::Vector3 _direction = { 0, 1, 0 };  // the side to which the way bends
  MARK(Stored) Engine::Vector3 _midPoint;
  MARK(Stored) float _multiplier = 0.5f;  // how far, as a part of the way
};

class CurveMoveClip : public KeyedTweenClip<Engine::Transform, InformationSave::Position, CurveMoveBehaviour> {
  REFLECT()
};

class CurveMoveMixerBehaviour : public TweenMixerBehaviour<Engine::Transform, CurveMoveBehaviour> {
  REFLECT()
 protected:
  HIDDEN void SetupFrame() override { _positionMixer.SetupFrame(); }
  HIDDEN void Blend(CurveMoveBehaviour& behaviour, float progress, float weight) override;
  HIDDEN void ApplyFrame() override { Binding->SetPosition(_positionMixer.ApplyFrame(Binding->Position())); }

 private:
  Vector3Mixer _positionMixer;
};

class CurveMoveTrack
    : public TweenTrack<Engine::Transform, CurveMoveMixerBehaviour, CurveMoveBehaviour, CurveMoveClip> {
  REFLECT(Menu("BlendTween/CurveMoveTrack"))
};

}  // namespace Lumora::Nimbra::Timeline
