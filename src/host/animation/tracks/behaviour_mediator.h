#pragma once

#include "engine/timeline/timeline_asset.h"

namespace Lumora::Nimbra::Timeline {

/// Hands the calls of a timeline on to functions, so that any code can take part in it. Those that aren't set do nothing.
class BehaviourMediator : public Engine::TimelineBehaviour {
  REFLECT()
 public:
  using NodeAction = Engine::Action<Engine::TimelineNodePtr>;
  using FrameAction = Engine::Action<Engine::TimelineNodePtr, Engine::TimelineFrame>;
  using ProcessAction = Engine::Action<Engine::TimelineNodePtr, Engine::TimelineFrame, Engine::Ref<Engine::Object>>;

  void SetBehaviour(NodeAction graphStart, NodeAction graphStop, FrameAction play, FrameAction pause,
                    FrameAction prepareFrame, ProcessAction processFrame);
  /// Hands these calls on to another behaviour. It isn't told when the node is made and destroyed.
  void SetBehaviour(const std::shared_ptr<Engine::ITimelineBehaviour>& behaviour);

  void OnGraphStart(const Engine::TimelineNodePtr& node) override;
  void OnGraphStop(const Engine::TimelineNodePtr& node) override;
  void OnPlay(const Engine::TimelineNodePtr& node, Engine::TimelineFrame frame) override;
  void OnPause(const Engine::TimelineNodePtr& node, Engine::TimelineFrame frame) override;
  void BeforeFrame(const Engine::TimelineNodePtr& node, Engine::TimelineFrame frame) override;
  void OnFrame(const Engine::TimelineNodePtr& node, Engine::TimelineFrame frame,
               const Engine::Ref<Engine::Object>& bound) override;

 private:
  FrameAction _pause, _play, _prepareFrame;
  NodeAction _graphStart, _graphStop;
  ProcessAction _processFrame;
};
using MediatorAction = Engine::Action<std::shared_ptr<BehaviourMediator>>;

/// A clip that does what code says. Set the action before the timeline begins; it is called in each play.
class CustomClipAsset : public Engine::TimelineClipAsset {
  REFLECT()
 public:
  MARK(Method) void SetCreatorAction(MediatorAction action) { _creatorAction = std::move(action); }
  Engine::TimelineNodePtr MakeNode(const Engine::TimelineGraphPtr& graph,
                                   Engine::Ref<Engine::SceneObject> owner) override;

 private:
  MediatorAction _creatorAction;
};

/// An animation clip that code can take over. With a creator action, its animation only reaches the animator through an
/// output such as that of `AnimationOverrideBehaviour`.
class AnimationOverrideClipAsset
    : public Engine::AnimationClipAsset,
      public std::enable_shared_from_this<AnimationOverrideClipAsset> {
  REFLECT()
 public:
  /// What plays the animation, made when the timeline last began.
  PROPERTY const std::shared_ptr<Engine::AnimationClipNode>& AnimationClipNode() const { return _animationClipNode; }
  void SetAnimationClipNode(std::shared_ptr<Engine::AnimationClipNode> node) { _animationClipNode = std::move(node); }
  PROPERTY Engine::TimelineClipPtr ClipRecord();  ///< The clip that holds this asset; none before the timeline begins.
  PROPERTY bool IsCustom() const { return static_cast<bool>(_creatorAction); }
  MARK(Method) void SetCreatorAction(MediatorAction action) { _creatorAction = std::move(action); }
  Engine::TimelineNodePtr MakeNode(const Engine::TimelineGraphPtr& graph,
                                   Engine::Ref<Engine::SceneObject> owner) override;

 private:
  std::shared_ptr<Engine::AnimationClipNode> _animationClipNode;
  std::weak_ptr<Engine::TimelineClip> _timelineClip HIDDEN;
  MediatorAction _creatorAction;
};

/// Plays an overridden animation as its clip says, through an output of its own:
///
///     clip->SetCreatorAction([=](auto mediator) {
///       auto behaviour = std::make_shared<AnimationOverrideBehaviour>(clip);
///       mediator->SetBehaviour({behaviour, &AnimationOverrideBehaviour::OnGraphStart}, ...);
///     });
class AnimationOverrideBehaviour {
  REFLECT()
 public:
  explicit AnimationOverrideBehaviour(std::shared_ptr<AnimationOverrideClipAsset> assetMediator)
      : _assetMediator(std::move(assetMediator)) {}

  void OnPause(Engine::TimelineNodePtr node, Engine::TimelineFrame frame);
  void OnPlay(Engine::TimelineNodePtr node, Engine::TimelineFrame frame);
  void OnGraphStart(Engine::TimelineNodePtr node);
  void OnGraphStop(Engine::TimelineNodePtr) {}
  void PrepareFrame(Engine::TimelineNodePtr node, Engine::TimelineFrame frame);
  void ProcessFrame(Engine::TimelineNodePtr, Engine::TimelineFrame, Engine::Ref<Engine::Object>) {}

 private:
  std::shared_ptr<AnimationOverrideClipAsset> _assetMediator;
  std::shared_ptr<Engine::AnimationOutput> _output;
};

}  // namespace Lumora::Nimbra::Timeline
