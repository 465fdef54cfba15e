#pragma once

#include "host/animation/snapshots/snapshots.h"
#include "host/animation/tracks/tween_track.h"

namespace Lumora::Nimbra::Timeline {

/// Base of tweens between two states that a component of `K` keeps. The records are that component's own, so saving into
/// one changes the way at once.
template <class K>
class KeyedTweenBehaviour : public TweenBehaviour {
 public:
  using Information = typename K::Information;

  PROPERTY bool useStartLocation = true;      ///< Otherwise it starts where the object is.
  PROPERTY bool IsInitStartLocation = false;  ///< Whether the start was taken from the object.
  PROPERTY std::shared_ptr<Information> startValue;
  PROPERTY std::shared_ptr<Information> endValue;
  PROPERTY bool UseStartLocation() const { return useStartLocation; }
  PROPERTY const std::shared_ptr<Information>& StartValue() const { return startValue; }
  PROPERTY const std::shared_ptr<Information>& EndValue() const { return endValue; }
  MARK(Method) void SetStartValue(std::shared_ptr<Information> info) { startValue = std::move(info); }
  MARK(Method) void SetEndValue(std::shared_ptr<Information> info) { endValue = std::move(info); }

  /// Takes the start from the object, if the clip wants that and it hasn't happened yet. Returns false when the start or
  /// the end is missing.
  HIDDEN bool Prepare(const Engine::Component& target) {
    if (!useStartLocation && !IsInitStartLocation) StartFrom(target);
    return startValue && endValue;
  }

 private:
  HIDDEN void StartFrom(const Engine::Component& target) {
    startValue = std::make_shared<Information>();
    InformationSave::ObjectState state(target.Owner(), InformationSave::ObjectState::Way::IntoRecord);
    startValue->Exchange(state);
    IsInitStartLocation = true;
  }
};

/// A clip that names both states.
template <class TBinding, class K, class TTweenBehaviour>
class KeyedTweenClip : public TweenClip<TTweenBehaviour> {
 public:
  Engine::Text StartKey;
  Engine::Text EndKey;

  /// Looks the states up on the object of this component. When there is no start of that name, both stay as they are.
  void SetInfo(Engine::Ref<TBinding> trackBind) {
    const auto states = trackBind ? trackBind->Owner()->template GetComponent<K>() : nullptr;
    if (!states) return;
    if (!StartKey.IsEmpty()) {
      const auto start = states->Find(StartKey);
      if (!start) return;
      this->templateBehaviour->SetStartValue(start);
    }
    if (EndKey.IsEmpty()) return;
    if (const auto end = states->Find(EndKey)) this->templateBehaviour->SetEndValue(end);
  }
  HIDDEN void Resolve(const Engine::Ref<TBinding>& binding) { SetInfo(binding); }
};

}  // namespace Lumora::Nimbra::Timeline
