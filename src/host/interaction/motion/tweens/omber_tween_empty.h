#pragma once

#include "host/interaction/motion/tweens/omber_tween_base.h"

namespace Omber::Tween {

struct OmberTweenEmptyEvent {
  REFLECT(struct)
  OmberTweenEmptyEvent() = default;
  OmberTweenEmptyEvent(float percent, Engine::Action<> action)
      : targetPercentage(percent), eventAction(std::move(action)) {}
  float targetPercentage = 0;  ///< The part of the tween's time, from 0 to 1, after which the action is called.
  Engine::Action<> eventAction;
};

/// Moves nothing, but calls actions at their times. Each is called once, and one at 1 never.
class OmberTweenEmpty : public OmberTweenBase {
  REFLECT()
 public:
  using EventList = std::vector<OmberTweenEmptyEvent>;

  using OmberTweenBase::Init;
  Engine::Ref<OmberTweenBase> Init(float time, float delay, const EventList& eventList, bool autoPlay = false);
  void SetTargetEventList(const EventList& events);
  void SetTargetEventList(const Engine::Array<OmberTweenEmptyEvent>& events);
  void UpdateTweener() override;

 protected:
  void PreStart() override;
  bool KnowsFrameBursts() const override { return true; }

 private:
  HIDDEN EventList targetEventList;
};

}  // namespace Omber::Tween
