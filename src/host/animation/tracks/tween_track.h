#pragma once

#include "host/animation/tracks/tween_behaviour.h"

/// Tracks whose clips change values of a component from a start to an end. A kind of track is four classes:
///
///     class GlowBehaviour : public TweenBehaviour { ... };                              // from where to where
///     class GlowClip : public TweenClip<GlowBehaviour> { ... };                         // what is stored
///     class GlowMixerBehaviour : public TweenMixerBehaviour<Light, GlowBehaviour> { ... };  // writes the values
///     class GlowTrack : public TweenTrack<Light, GlowMixerBehaviour, GlowBehaviour, GlowClip> { ... };
namespace Lumora::Nimbra::Timeline {

template <class TTweenBehaviour>
class TweenClip : public Engine::TimelineClipAsset {
 public:
  MARK(name("template")) std::shared_ptr<TTweenBehaviour> templateBehaviour = std::make_shared<TTweenBehaviour>();

  PROPERTY Capabilities ClipCapabilities() const override { return Capabilities::Blending; }
  Engine::TimelineNodePtr MakeNode(const Engine::TimelineGraphPtr& graph, Engine::Ref<Engine::SceneObject>) override {
    return graph->MakeNode(std::make_shared<TTweenBehaviour>(*templateBehaviour));
  }
};

/// Blends the clips of a track and writes the result. Where a clip is over and no other one takes over, it is written
/// once more with all its weight, so that its end isn't missed.
template <class TBinding, class TTweenBehaviour>
class TweenMixerBehaviour : public Engine::TimelineBehaviour {
 public:
  void OnGraphStart(const Engine::TimelineNodePtr& node) override {
    _inputs.clear();
    for (int32_t i = 0; i < node->InputCount(); ++i) {
      const Engine::TimelineNodePtr input = node->GetInput(i);
      auto tween = input ? std::dynamic_pointer_cast<TTweenBehaviour>(input->Behaviour()) : nullptr;
      if (tween) _inputs.push_back({i, input, std::move(tween)});
    }
  }

  void OnFrame(const Engine::TimelineNodePtr& node, Engine::TimelineFrame,
               const Engine::Ref<Engine::Object>& bound) override {
    if (!bound || Binding.Get() != bound.Get()) Binding = bound.As<TBinding>();
    if (!Binding) return;
    SetupFrame();
    bool holds = false, isTakenOver = false;
    int32_t endedInBlend = 0;
    for (size_t i = 0; i < _inputs.size(); ++i) {
      const Input& input = _inputs[i];
      TTweenBehaviour& tween = *input.tween;
      const float weight = node->GetInputWeight(input.index), last = tween.LastWeight;
      const double time = input.node->Time() * tween.TimeRate;
      // Outside of blends weights are exactly 0 and 1.
      bool isHeld = holds;
      if (last == 0 && weight != 0) {
        isTakenOver = true;
      } else if (last == 1 && weight == 0) {
        isHeld = true;
      } else if (last > 0 && last < 1 && weight == 0 && time == 1) {
        isHeld = holds || ++endedInBlend == 2;
      }
      if (isHeld) {
        holds = true;
        if (i + 1 < _inputs.size() && _inputs[i + 1].tween->LastWeight == 0 &&
            node->GetInputWeight(_inputs[i + 1].index) != 0) {
          isTakenOver = true;
        }
      }
      const bool isLast = holds && !isTakenOver;
      Blend(tween, tween.Evaluate(time), isLast ? 1 : weight);
      tween.LastWeight = weight;
      if (isLast) break;
    }
    ApplyFrame();
  }

 protected:
  HIDDEN virtual void SetupFrame() = 0;
  HIDDEN virtual void Blend(TTweenBehaviour& behaviour, float progress, float weight) = 0;
  HIDDEN virtual void ApplyFrame() = 0;

  Engine::Ref<TBinding> Binding HIDDEN;

 private:
  struct Input {
    int32_t index;
    Engine::TimelineNodePtr node;
    std::shared_ptr<TTweenBehaviour> tween;
  };
  std::vector<Input> _inputs HIDDEN;
};

/// `TClip` has a `Resolve`, which looks up what the clip needs from the component that the track is bound to.
template <class TBinding, class TTweenMixerBehaviour, class TTweenBehaviour, class TClip>
class TweenTrack : public Engine::TimelineTrack {
 public:
  PROPERTY const Engine::TypeInfo* BindingType() const override { return &Engine::TypeOf<TBinding>(); }
  PROPERTY const Engine::TypeInfo* ClipType() const override { return &Engine::TypeOf<TClip>(); }

  Engine::TimelineNodePtr CreateLayerMixer(const Engine::TimelineGraphPtr& graph,
                                           Engine::Ref<Engine::SceneObject> owner, int32_t inputCount) override {
    OnCreateLayerMixer(graph, owner, inputCount);
    return nullptr;  // the tracks below write their values after this one
  }
  Engine::TimelineNodePtr MakeMixer(const Engine::TimelineGraphPtr& graph, Engine::Ref<Engine::SceneObject> owner,
                                    int32_t inputCount) override {
    OnCreateTrackMixer(graph, owner, inputCount);
    return graph->MakeNode(std::make_shared<TTweenMixerBehaviour>(), inputCount);
  }

 protected:
  // Both are called before the clips make their nodes, so these are copied from what is resolved here.
  HIDDEN virtual void OnCreateTrackMixer(const Engine::TimelineGraphPtr& graph, Engine::Ref<Engine::SceneObject>,
                                         int32_t) {
    Resolve(*this, BindingIn(graph));
  }
  HIDDEN virtual void OnCreateLayerMixer(const Engine::TimelineGraphPtr& graph, Engine::Ref<Engine::SceneObject>,
                                         int32_t) {
    for (const auto& child : children) {
      if (child.get() != this) Resolve(*child, BindingIn(graph));
    }
  }

 private:
  HIDDEN Engine::Ref<TBinding> BindingIn(const Engine::TimelineGraphPtr& graph) {
    return graph->GetDirector()->GetBinding(shared_from_this()).template As<TBinding>();
  }
  HIDDEN static void Resolve(const Engine::TimelineTrack& track, const Engine::Ref<TBinding>& binding) {
    for (const auto& clip : track.clips) {
      if (!clip->asset) continue;
      auto* asset = dynamic_cast<TClip*>(clip->asset.get());
      if (!asset) throw Engine::InvalidCastException("The track \"" + track.name + "\" has a clip of another kind.");
      asset->Resolve(binding);
    }
  }
};

}  // namespace Lumora::Nimbra::Timeline
