#pragma once

#include <deque>
#include <vector>

#include "engine/animator/animator.h"

namespace Engine {

class Director;
class TimelineGraph;
using TimelineGraphPtr = std::shared_ptr<TimelineGraph>;
class TimelineNode;
using TimelineNodePtr = std::shared_ptr<TimelineNode>;

/// What a behaviour is told of the frame that is being played.
struct TimelineFrame {
  REFLECT(struct)
  float delta = 0;            ///< The seconds since the last frame.
  float weight = 1;           ///< That of the node at the node above it.
  float effectiveWeight = 1;  ///< The same, multiplied by the weights of all nodes above.
  float effectiveSpeed = 1;
};

/// What a node of a playing timeline does.
class ITimelineBehaviour {
  REFLECT(interface)
 public:
  virtual ~ITimelineBehaviour() = default;
  virtual void OnGraphStart(const TimelineNodePtr& node) = 0;  ///< Called when all nodes are made.
  virtual void OnGraphStop(const TimelineNodePtr& node) = 0;
  virtual void OnNodeCreate(const TimelineNodePtr& node) = 0;
  virtual void OnNodeDestroy(const TimelineNodePtr& node) = 0;
  virtual void OnPlay(const TimelineNodePtr& node, TimelineFrame frame) = 0;   ///< Called when a clip begins.
  virtual void OnPause(const TimelineNodePtr& node, TimelineFrame frame) = 0;  ///< Called when a clip is over.
  /// Called in every frame, before any `OnFrame`, for the upper nodes first.
  virtual void BeforeFrame(const TimelineNodePtr& node, TimelineFrame frame) = 0;
  /// Called in every frame, for the lower nodes first. `bound` is what the track moves, or none.
  virtual void OnFrame(const TimelineNodePtr& node, TimelineFrame frame, const Ref<Object>& bound) = 0;
};

/// A behaviour that does nothing: override what you need. Those of clips are only called while their clip plays.
/// Overrides of `BeforeFrame` and `OnFrame` don't call the base's, which tell the timeline that there is no override.
class TimelineBehaviour : public ITimelineBehaviour {
  REFLECT()
 public:
  void OnGraphStart(const TimelineNodePtr&) override {}
  void OnGraphStop(const TimelineNodePtr&) override {}
  void OnNodeCreate(const TimelineNodePtr&) override {}
  void OnNodeDestroy(const TimelineNodePtr&) override {}
  void OnPlay(const TimelineNodePtr&, TimelineFrame) override {}
  void OnPause(const TimelineNodePtr&, TimelineFrame) override {}
  void BeforeFrame(const TimelineNodePtr& node, TimelineFrame frame) override;
  void OnFrame(const TimelineNodePtr& node, TimelineFrame frame, const Ref<Object>& bound) override;
};

/// A part of a playing timeline: a clip, what mixes the clips of a track, or the whole timeline. It plays the nodes that
/// are connected to its inputs, each with a weight.
class TimelineNode {
  REFLECT()
 public:
  HIDDEN TimelineNode(const TimelineGraphPtr& graph, std::shared_ptr<ITimelineBehaviour> behaviour, int32_t inputCount)
      : _graph(graph), _behaviour(std::move(behaviour)), _inputs(static_cast<size_t>(inputCount)) {}
  virtual ~TimelineNode() = default;

  PROPERTY TimelineGraphPtr Graph() const { return _graph.lock(); }  ///< None once the timeline was stopped.
  PROPERTY const std::shared_ptr<ITimelineBehaviour>& Behaviour() const { return _behaviour; }

  PROPERTY int32_t InputCount() const { return static_cast<int32_t>(_inputs.size()); }
  TimelineNodePtr GetInput(int32_t index) const;  ///< None when nothing is connected.
  float GetInputWeight(int32_t index) const { return At(index).weight; }
  void SetInputWeight(int32_t index, float weight) { At(index).weight = weight; }
  void Connect(int32_t index, const TimelineNodePtr& node, float weight = 1);

  /// The time in seconds from the node's beginning. A clip's is limited to the clip. The timeline itself goes on from a
  /// time that was set in the next frame.
  PROPERTY double Time() const { return _time; }
  void SetTime(double time) {
    _time = time;
    _wasSet = true;
  }
  PROPERTY double Duration() const { return _duration; }
  void SetDuration(double duration) { _duration = duration; }
  PROPERTY double Speed() const { return _speed; }
  void SetSpeed(double speed) { _speed = speed; }
  PROPERTY bool IsPlaying() const { return _isPlaying; }
  void Play() { _isPlaying = true; }
  void Pause() { _isPlaying = false; }  ///< The node keeps its time.

 private:
  friend class TimelineBehaviour;
  friend class TimelineGraph;
  friend class TimelinePlayback;
  struct Input {
    const TimelineNodePtr* node = nullptr;  // among those of the graph
    float weight = 0;
  };
  const Input& At(int32_t index) const {
    if (index < 0 || index >= InputCount()) throw ArgumentOutOfRangeException("index");
    return _inputs[static_cast<size_t>(index)];
  }
  Input& At(int32_t index) { return const_cast<Input&>(std::as_const(*this).At(index)); }
  bool HasFrames() const { return _isActive && (_hasOnFrame || !_inputs.empty()); }

  std::weak_ptr<TimelineGraph> _graph;
  std::shared_ptr<ITimelineBehaviour> _behaviour;
  std::vector<Input> _inputs;
  double _time = 0, _duration = 0, _speed = 1;
  bool _isPlaying = true;
  bool _wasSet = false;  // its time, by others than the timeline
  bool _followsTimeline = false;
  bool _isActive = true;  // what isn't active has no frames
  bool _hasBeforeFrame = true;
  bool _hasOnFrame = true;
  uint32_t _quietSince = 0;  // the state of the graph in which no active node from here on down had a `BeforeFrame`
};

/// Plays an animation clip on whatever animator it is led to.
class AnimationClipNode : public TimelineNode {
  REFLECT()
 public:
  HIDDEN AnimationClipNode(const TimelineGraphPtr& graph, std::shared_ptr<AnimationClip> clip)
      : TimelineNode(graph, nullptr, 0), _clip(std::move(clip)) {}
  PROPERTY const std::shared_ptr<AnimationClip>& Clip() const { return _clip; }

 private:
  std::shared_ptr<AnimationClip> _clip;
};

/// Has an animator play the animation clips of a node and of all nodes below it.
struct AnimationOutput {
  REFLECT()
  Text name;
  Ref<Animator> target;
  TimelineNodePtr source;
  float weight = 1;
};

/// The nodes of a playing timeline.
class TimelineGraph : public std::enable_shared_from_this<TimelineGraph> {
  REFLECT()
 public:
  HIDDEN explicit TimelineGraph(Ref<Director> director) : _director(std::move(director)) {}

  PROPERTY const Ref<Director>& GetDirector() const { return _director; }
  PROPERTY int32_t RootCount() const { return static_cast<int32_t>(_roots.size()); }
  TimelineNodePtr GetRoot(int32_t index) const;  ///< The first one stands for the whole timeline.

  TimelineNodePtr MakeNode(std::shared_ptr<ITimelineBehaviour> behaviour, int32_t inputCount = 0);
  std::shared_ptr<AnimationClipNode> MakeClipNode(std::shared_ptr<AnimationClip> clip);
  std::shared_ptr<AnimationOutput> MakeAnimationOutput(const Text& name, const Ref<Animator>& target);

 private:
  friend class TimelineNode;
  friend class TimelinePlayback;
  const TimelineNodePtr& Add(TimelineNodePtr node);

  Ref<Director> _director;
  std::deque<TimelineNodePtr> _nodes;  // their places stay the same, so callbacks may add some
  std::vector<TimelineNode*> _clocks;  // those whose time runs by itself
  uint32_t _state = 1;                 // another one after each change of what is connected or active
  std::vector<TimelineNodePtr> _roots;
  std::vector<std::shared_ptr<AnimationOutput>> _outputs;
};

}  // namespace Engine
