/*
 * Declares a track that hides its object, the mixer that does the switching, and the clip whose
 * weight asks for it. The track owns the lasting setting and the mixer works with a copy, so a
 * change has to go through the track to reach both.
 */
#pragma once

#include "engine/timeline/director.h"

namespace Lumora::Nimbra::Timeline {

// Declared ahead because the two types need each other: the track points to its mixer, while the
// mixer has a field of the track's nested enum and so needs the whole track first.
class DeactivateMixerBehaviour;

/// Hides its object while one of its clips plays, and shows it otherwise.
class DeactivateTrack : public Engine::TimelineTrack {
  REFLECT()
 public:
  /// What becomes of the object when the timeline has ended.
  enum class PostPlaybackState { Active, Inactive, Revert, LeaveAsIs };

  MARK(name("postPlaybackState")) PROPERTY PostPlaybackState GetPostPlaybackState() const {
    return m_PostPlaybackState;
  }
  void SetPostPlaybackState(PostPlaybackState state);  ///< A timeline that is playing takes over the change, too.
  // Copies the stored state to the current mixer, if there is one.
  void UpdateTrackMode();
  Engine::Ref<Engine::SceneObject> GetObjectBinding(const Engine::Ref<Engine::Director>& director) const;

  PROPERTY const Engine::TypeInfo* BindingType() const override;
  PROPERTY const Engine::TypeInfo* ClipType() const override;
  Engine::TimelineNodePtr MakeMixer(const Engine::TimelineGraphPtr& graph, Engine::Ref<Engine::SceneObject> owner,
                                    int32_t inputCount) override;
  void OnClipMade(const Engine::TimelineClipPtr& clip) override;
  std::vector<ChangedProperty> GatherProperties(const Engine::Ref<Engine::Director>& director) const override;

 private:
  MARK(Stored) PostPlaybackState m_PostPlaybackState = PostPlaybackState::LeaveAsIs;
  // The mixer made last; `MakeMixer` replaces it.
  std::shared_ptr<DeactivateMixerBehaviour> m_ActivationMixer;
};

class DeactivateMixerBehaviour : public Engine::TimelineBehaviour {
  REFLECT()
 public:
  static Engine::TimelineNodePtr Create(const Engine::TimelineGraphPtr& graph, int32_t inputCount);

  // Overwritten with the track's setting as soon as the track has made the mixer.
  DeactivateTrack::PostPlaybackState postPlaybackState = DeactivateTrack::PostPlaybackState::Active;

  void OnNodeDestroy(const Engine::TimelineNodePtr& node) override;
  void OnFrame(const Engine::TimelineNodePtr& node, Engine::TimelineFrame frame,
               const Engine::Ref<Engine::Object>& bound) override;

 private:
  // Means something only once `m_BoundObject` is set.
  bool m_BoundObjectInitialStateIsActive = false;
  // Empty until a frame brings a scene object; being set also marks that the initial state has
  // been taken.
  Engine::Ref<Engine::SceneObject> m_BoundObject;
};

class DeactiveClipAsset : public Engine::TimelineClipAsset {
  REFLECT()
 public:
  MARK(name("template"))
  std::shared_ptr<DeactivateMixerBehaviour> templateBehaviour = std::make_shared<DeactivateMixerBehaviour>();
  Engine::TimelineNodePtr MakeNode(const Engine::TimelineGraphPtr& graph,
                                   Engine::Ref<Engine::SceneObject> owner) override;
};

}  // namespace Lumora::Nimbra::Timeline
