/*
 * Compares the time of an animator state with the "Play" events of the clips on its layer, and
 * writes a console line for each match. Both callbacks work out a time and leave the rest to
 * `TellPlayEvents`.
 */
#include "host/assets/effects/effect_behaviour.h"

#include <cmath>

#include "engine/core/console.h"

namespace Lumora::Nimbra::Effects {

using namespace Engine;

namespace {

bool IsNearly(float a, float b) {
  // The tolerance grows with the values: around 2 it's 0.000002. The absolute part is needed at
  // zero, where 0 < 0 would keep two equal times from matching.
  constexpr float kRelative = 1e-6f, kAbsolute = 8 * std::numeric_limits<float>::denorm_min();
  return std::abs(b - a) < std::max(kRelative * std::max(std::abs(a), std::abs(b)), kAbsolute);
}

void TellPlayEvents(const char* callback, const Animator& animator, const AnimatorStateInfo& state, int32_t layer,
                    float time) {
  for (const AnimatorClipInfo& playing : animator.CurrentClips(layer)) {
    if (!playing.clip) continue;
    for (const auto& event : playing.clip->events) {
      if (event && event->functionName == "Play" && IsNearly(event->time, time))
        Console::Info(fmt::format("{}: {} {}", callback, playing.clip->Name(), Value(state.normalizedTime).ToText()));
    }
  }
}

}  // namespace

void EffectBehaviour::OnStateEnter(Ref<Animator> animator, const AnimatorStateInfo& state, int32_t layer) {
  TellPlayEvents("OnStateEnter", *animator, state, layer, state.normalizedTime);
}

void EffectBehaviour::OnStateUpdate(Ref<Animator> animator, const AnimatorStateInfo& state, int32_t layer) {
  // With a length of 2, a normalized time of 0.75 gives 1.5.
  TellPlayEvents("OnStateUpdate", *animator, state, layer, state.length * state.normalizedTime);
}

}  // namespace Lumora::Nimbra::Effects
