/*
 * Hides the bound object while any clip has weight. The track makes a mixer and passes it the
 * wanted end state; the mixer reads the weights of its inputs in each frame, switches the object,
 * and settles its final state when its node is destroyed. The clips' own nodes have no behaviour.
 */
#include "host/animation/tracks/deactivate_track.h"

namespace Lumora::Nimbra::Timeline {

using namespace Engine;

void DeactivateTrack::SetPostPlaybackState(PostPlaybackState state) {
  m_PostPlaybackState = state;
  UpdateTrackMode();
}

void DeactivateTrack::UpdateTrackMode() {
  // There is no mixer before the first `MakeMixer`; the stored state is then passed on there.
  if (m_ActivationMixer) m_ActivationMixer->postPlaybackState = m_PostPlaybackState;
}

// A binding may be a component, which stands for its owner, or the object itself. Anything else
// gives null.
Ref<SceneObject> DeactivateTrack::GetObjectBinding(const Ref<Director>& director) const {
  if (!director) return nullptr;
  const Ref<Object> bound =
      director->GetBinding(std::const_pointer_cast<TimelineTrack>(TimelineTrack::shared_from_this()));
  const Ref<Component> component = bound.As<Component>();
  return component ? component->Owner() : bound.As<SceneObject>();
}

const TypeInfo* DeactivateTrack::BindingType() const { return &TypeOf<SceneObject>(); }
const TypeInfo* DeactivateTrack::ClipType() const { return &TypeOf<DeactiveClipAsset>(); }

TimelineNodePtr DeactivateTrack::MakeMixer(const TimelineGraphPtr& graph, Ref<SceneObject>, int32_t inputCount) {
  const TimelineNodePtr mixer = DeactivateMixerBehaviour::Create(graph, inputCount);
  m_ActivationMixer = std::dynamic_pointer_cast<DeactivateMixerBehaviour>(mixer->Behaviour());
  // Needed for each new mixer: it starts with `Active`, so without this call a track set to
  // `LeaveAsIs` would still show its object at the end.
  UpdateTrackMode();
  return mixer;
}

void DeactivateTrack::OnClipMade(const TimelineClipPtr& clip) {
  clip->displayName = "Deactive";
  TimelineTrack::OnClipMade(clip);
}

std::vector<TimelineTrack::ChangedProperty> DeactivateTrack::GatherProperties(const Ref<Director>& director) const {
  const Ref<SceneObject> object = GetObjectBinding(director);
  return object ? std::vector<ChangedProperty>{{object, "m_IsActive"}} : std::vector<ChangedProperty>();
}

TimelineNodePtr DeactivateMixerBehaviour::Create(const TimelineGraphPtr& graph, int32_t inputCount) {
  return graph->MakeNode(std::make_shared<DeactivateMixerBehaviour>(), inputCount);
}

void DeactivateMixerBehaviour::OnFrame(const TimelineNodePtr& node, TimelineFrame, const Ref<Object>& bound) {
  if (!m_BoundObject) {
    m_BoundObject = bound.As<SceneObject>();
    // Taken before the first `SetActive` below, or `Revert` would bring back a state that the
    // mixer itself had set.
    m_BoundObjectInitialStateIsActive = m_BoundObject && m_BoundObject->ActiveSelf();
  }
  if (!m_BoundObject) return;
  bool isHidden = false;
  // Any weight above 0 hides the object: 0, 0.2, 0 hides it, while a clip fading in from exactly 0
  // doesn't yet.
  for (int32_t i = 0; i < node->InputCount(); ++i) isHidden = isHidden || node->GetInputWeight(i) > 0;
  m_BoundObject->SetActive(!isHidden);
}

void DeactivateMixerBehaviour::OnNodeDestroy(const TimelineNodePtr&) {
  using State = DeactivateTrack::PostPlaybackState;
  // If no frame ever reached a bound object, nothing was changed and there is nothing to settle.
  if (!m_BoundObject || postPlaybackState == State::LeaveAsIs) return;
  if (postPlaybackState == State::Active) m_BoundObject->SetActive(true);
  else if (postPlaybackState == State::Inactive) m_BoundObject->SetActive(false);
  else if (postPlaybackState == State::Revert) m_BoundObject->SetActive(m_BoundObjectInitialStateIsActive);
}

TimelineNodePtr DeactiveClipAsset::MakeNode(const TimelineGraphPtr& graph, Ref<SceneObject>) {
  return graph->MakeNode(nullptr);  // only its weight counts: a behaviour of its own would show the object again
}

}  // namespace Lumora::Nimbra::Timeline
