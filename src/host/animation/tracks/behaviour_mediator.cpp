/*
 * Lets code take part in a timeline through functions instead of a behaviour class. A clip asset
 * makes a mediator and its node, then passes the mediator to the creator action, which fills it by
 * `SetBehaviour`; from then on the node's calls reach those functions. An overridden animation
 * clip also makes its normal animation node but returns the mediator's node in its place.
 * `AnimationOverrideBehaviour` then links the animation node to an output of its own and copies
 * time and weight to it each frame.
 */
#include "host/animation/tracks/behaviour_mediator.h"

#include "host/animation/tracks/director_extensions.h"

namespace Lumora::Nimbra::Timeline {

using namespace Engine;

// Replaces all six functions at once, so an empty argument clears what was set before. Play and
// pause share a type, as do the two graph functions, so only their order tells them apart.
void BehaviourMediator::SetBehaviour(NodeAction graphStart, NodeAction graphStop, FrameAction play, FrameAction pause,
                                     FrameAction prepareFrame, ProcessAction processFrame) {
  _graphStart = std::move(graphStart);
  _graphStop = std::move(graphStop);
  _play = std::move(play);
  _pause = std::move(pause);
  _prepareFrame = std::move(prepareFrame);
  _processFrame = std::move(processFrame);
}

void BehaviourMediator::SetBehaviour(const std::shared_ptr<ITimelineBehaviour>& behaviour) {
  if (!behaviour) throw ArgumentNullException("behaviour");
  using B = ITimelineBehaviour;
  SetBehaviour({behaviour, &B::OnGraphStart}, {behaviour, &B::OnGraphStop}, {behaviour, &B::OnPlay},
               {behaviour, &B::OnPause}, {behaviour, &B::BeforeFrame}, {behaviour, &B::OnFrame});
}

void BehaviourMediator::OnGraphStart(const TimelineNodePtr& node) {
  if (_graphStart) _graphStart(node);
}
void BehaviourMediator::OnGraphStop(const TimelineNodePtr& node) {
  if (_graphStop) _graphStop(node);
}
void BehaviourMediator::OnPlay(const TimelineNodePtr& node, TimelineFrame frame) {
  if (_play) _play(node, frame);
}
void BehaviourMediator::OnPause(const TimelineNodePtr& node, TimelineFrame frame) {
  if (_pause) _pause(node, frame);
}
void BehaviourMediator::BeforeFrame(const TimelineNodePtr& node, TimelineFrame frame) {
  if (_prepareFrame) _prepareFrame(node, frame);
}
void BehaviourMediator::OnFrame(const TimelineNodePtr& node, TimelineFrame frame, const Ref<Object>& bound) {
  if (_processFrame) _processFrame(node, frame, bound);
}

// The action runs last, when the mediator already sits in its node. Without an action the node is
// still made, but its calls do nothing.
static TimelineNodePtr MakeMediator(const TimelineGraphPtr& graph, const MediatorAction& creatorAction) {
  const auto mediator = std::make_shared<BehaviourMediator>();
  const TimelineNodePtr node = graph->MakeNode(mediator);
  if (creatorAction) creatorAction(mediator);
  return node;
}

TimelineNodePtr CustomClipAsset::MakeNode(const TimelineGraphPtr& graph, Ref<SceneObject>) {
  return MakeMediator(graph, _creatorAction);
}

TimelineNodePtr AnimationOverrideClipAsset::MakeNode(const TimelineGraphPtr& graph, Ref<SceneObject> owner) {
  const TimelineNodePtr node = AnimationClipAsset::MakeNode(graph, owner);
  // Kept before the creator action runs, so the action can already reach the animation node. Each
  // call replaces the node of the play before.
  _animationClipNode = std::dynamic_pointer_cast<Engine::AnimationClipNode>(node);
  if (!_animationClipNode) throw InvalidCastException("The clip's node plays no animation.");
  return _creatorAction ? MakeMediator(graph, _creatorAction) : node;
}

TimelineClipPtr AnimationOverrideClipAsset::ClipRecord() {
  // A living clip is returned without a search. A failed search leaves the weak pointer empty, so
  // the next call looks again.
  if (auto known = _timelineClip.lock()) return known;
  const TimelineGraphPtr graph = _animationClipNode ? _animationClipNode->Graph() : nullptr;
  if (!graph || !graph->GetDirector()) return nullptr;
  const TimelineClipPtr clip = DirectorExtensions::GetTimelineClip(graph->GetDirector(), shared_from_this());
  _timelineClip = clip;
  return clip;
}

void AnimationOverrideBehaviour::OnGraphStart(TimelineNodePtr node) {
  const TimelineGraphPtr graph = node->Graph();
  const TimelineClipPtr clip = _assetMediator->ClipRecord();
  if (!clip || !graph || !graph->GetDirector()) return;
  // `MakeNode` makes a new animation node for each play, so an output that still has the current
  // node as its source is already set up.
  if (_output && _output->source == _assetMediator->AnimationClipNode()) return;  // else it was for another play
  const Ref<Animator> animator = graph->GetDirector()->GetBinding(clip->Track()).As<Animator>();
  _output = graph->MakeAnimationOutput(clip->displayName, animator);
  _output->source = _assetMediator->AnimationClipNode();
  // Stays silent until `PrepareFrame` raises the weight.
  _output->weight = 0;
}

void AnimationOverrideBehaviour::OnPlay(TimelineNodePtr, TimelineFrame) { _assetMediator->AnimationClipNode()->Play(); }

void AnimationOverrideBehaviour::OnPause(TimelineNodePtr, TimelineFrame) {
  // The animation node isn't an input of the mediator's node, so play, pause and time have to be
  // passed on by hand.
  _assetMediator->AnimationClipNode()->Pause();
  if (_output) _output->weight = 0;
}

void AnimationOverrideBehaviour::PrepareFrame(TimelineNodePtr node, TimelineFrame frame) {
  _assetMediator->AnimationClipNode()->SetTime(node->Time());
  // There is no output if `OnGraphStart` found no clip or director. With an effective weight of
  // 0.25, the output gets 0.25.
  if (_output) _output->weight = frame.effectiveWeight;
}

}  // namespace Lumora::Nimbra::Timeline
