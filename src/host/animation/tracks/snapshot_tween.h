#pragma once

#include <tuple>

#include "host/animation/tracks/keyed_tween.h"
#include "host/animation/tracks/value_mixers.h"

namespace Lumora::Nimbra::Timeline {

/// Declares whether a behaviour changes some part of a state, in a class with that as a stored field.
#define TWEEN_PART(Name, field, initially)     \
 public:                                       \
  PROPERTY bool Name() const { return field; } \
                                               \
 private:                                      \
  MARK(Stored) bool field = initially;

template <class V>
struct MixerOf;
template <>
struct MixerOf<Engine::Vector2> {
  using Type = Vector2Mixer;
};
template <>
struct MixerOf<Engine::Vector3> {
  using Type = Vector3Mixer;
};
template <>
struct MixerOf<Engine::Quaternion> {
  using Type = QuaternionMixer;
};

/// One part of a state: whether a behaviour changes it, its field in the record, and how an object has it.
template <auto kIsUsed, auto kField, auto kGet, auto kSet>
struct TweenPart {
  template <class TBinding>
  using ValueOf = std::decay_t<decltype((std::declval<TBinding&>().*kGet)())>;

  template <class TBinding>
  struct Mixer {
    template <class TTweenBehaviour>
    void Blend(const TTweenBehaviour& behaviour, float progress, float weight) {
      if (!(behaviour.*kIsUsed)()) return;
      mixer.Blend((*behaviour.startValue).*kField, (*behaviour.endValue).*kField, progress, weight);
    }
    void Apply(TBinding& binding) { (binding.*kSet)(mixer.ApplyFrame((binding.*kGet)())); }

    typename MixerOf<ValueOf<TBinding>>::Type mixer;
  };
};

/// Blends the parts of a state, and writes all of them in their order. Those that no clip changes keep their value.
template <class TBinding, class TTweenBehaviour, template <class> class... TParts>
class KeyedTweenMixerBehaviour : public TweenMixerBehaviour<TBinding, TTweenBehaviour> {
 protected:
  HIDDEN void SetupFrame() override {
    std::apply([](auto&... part) { (part.mixer.SetupFrame(), ...); }, _parts);
  }
  HIDDEN void Blend(TTweenBehaviour& behaviour, float progress, float weight) override {
    if (!behaviour.Prepare(Bound())) return;
    std::apply([&](auto&... part) { (part.Blend(behaviour, progress, weight), ...); }, _parts);
  }
  HIDDEN void ApplyFrame() override {
    TBinding& binding = Bound();
    std::apply([&](auto&... part) { (part.Apply(binding), ...); }, _parts);
  }

 private:
  HIDDEN TBinding& Bound() const { return *this->Binding.Get(); }  // `OnFrame` has checked that there is one

  std::tuple<typename TParts<TTweenBehaviour>::template Mixer<TBinding>...> _parts HIDDEN;
};

}  // namespace Lumora::Nimbra::Timeline
