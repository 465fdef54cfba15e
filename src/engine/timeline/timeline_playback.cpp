/*
 * Turns a timeline asset into a graph of nodes once, then moves that graph through time and calls
 * behaviours and marker receivers on the way. The constructor builds tracks, mixers and clips, and
 * Advance moves the root's time and hands over to Evaluate. Evaluate keeps a fixed order: Place
 * sets times and weights, Before walks down from the root, Process works upwards from the inputs
 * of each output track, then animation outputs are sampled and Notify reports markers. A callback
 * may call Stop midway, so these steps test _isOver before they call a behaviour or receiver.
 */
#include "engine/timeline/timeline_playback.h"

#include <cmath>
#include <limits>

#include "engine/core/guarded.h"

namespace Engine {
namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();

/// The part of its way that a clip has come through a blend: exactly 1 outside of it.
double Share(double passed, double length) { return passed < length ? passed / length : 1; }

// Weights multiply on the way down: a clip at 0.5 below a mixer at 0.5 counts 0.25. A branch that
// weighs nothing is left out whole.
void Gather(const TimelineNode& node, float weight, std::vector<ClipMoment>& moments) {
  if (weight <= 0) return;
  if (const auto* playing = dynamic_cast<const AnimationClipNode*>(&node); playing && playing->Clip()) {
    const AnimationClip& clip = *playing->Clip();
    double time = playing->Time();
    // With a length of 2, a time of 5 shows 1, while a time of 4 leaves no remainder and shows 2.
    // A time of exactly 0 stays at the begin.
    if (clip.loop && clip.length > 0 && time > 0) {
      time = std::fmod(time, static_cast<double>(clip.length));
      if (time == 0) time = clip.length;  // the end of a round shows the end
    }
    moments.push_back({playing->Clip(), static_cast<float>(time), weight});
  }
  for (int32_t i = 0; i < node.InputCount(); ++i) {
    if (const TimelineNodePtr input = node.GetInput(i)) Gather(*input, weight * node.GetInputWeight(i), moments);
  }
}

/// Plays the clips of an animation track. A clip that is over without another one after it leaves the object at its end.
class AnimationMixer : public TimelineBehaviour {
 public:
  void OnFrame(const TimelineNodePtr& node, TimelineFrame, const Ref<Object>& bound) override {
    const Ref<Animator> animator = bound.As<Animator>();
    if (!animator) return;
    _moments.clear();
    Gather(*node, 1, _moments);
    // Taking the old choice out resets the field, so it stays -1 if no input weighs anything in
    // this frame.
    const int32_t before = std::exchange(_heaviest, -1);
    float most = 0;
    for (int32_t i = 0; i < node->InputCount(); ++i) {
      // Only a greater weight replaces the choice, so the first of equals wins and a weight of 0
      // never counts.
      if (node->GetInputWeight(i) <= most) continue;
      most = node->GetInputWeight(i);
      _heaviest = i;
    }
    // The weight has just dropped to nothing, so the former heaviest input is sampled once more in
    // full. Place has clamped its time to the clip, which gives the last pose after running off
    // the end. In the next frame `before` is -1 and the animator is left alone.
    if (_heaviest == -1 && before != -1 && node->GetInput(before)) Gather(*node->GetInput(before), 1, _moments);
    if (!_moments.empty()) animator->Sample(_moments);
  }

 private:
  std::vector<ClipMoment> _moments;
  int32_t _heaviest = -1;  // the input that counted most in the last frame
};

}  // namespace

TimelineNodePtr AnimationTrack::MakeMixer(const TimelineGraphPtr& graph, Ref<SceneObject>, int32_t inputCount) {
  return graph->MakeNode(std::make_shared<AnimationMixer>(), inputCount);
}

TimelinePlayback::TimelinePlayback(Director& director)
    : _director(&director), _graph(std::make_shared<TimelineGraph>(&director)) {
  const std::shared_ptr<TimelineAsset> asset = director.asset;
  _root = _graph->MakeNode(nullptr);
  _root->_followsTimeline = true;
  _root->_duration = asset->Duration();
  _graph->_roots.push_back(_root);
  // BuildClips compares each clip with the one before it in the list, so the clips must be in
  // order before Build runs.
  for (const TimelineTrackPtr& track : asset->AllTracks()) track->Arrange();
  for (const TimelineTrackPtr& track : asset->tracks) {
    if (track) Build(track, true);
  }
  // Markers of the asset itself get a track made just for them, so Notify needs no special case.
  // That track is bound to the director's owner, whatever binding Build has found.
  if (!asset->markers.empty()) {
    const auto own = std::make_shared<MarkerTrack>();
    own->markers = asset->markers;
    own->Arrange();
    _tracks[Build(own, true)].bound = director.Owner();
  }
  // The timeline itself plays all that isn't mixed with something else.
  for (const Track& track : _tracks) {
    if (track.isOutput) _root->_inputs.push_back({track.top, 1});
  }
}

/// The graph owns the node from here on, and where it does so never changes.
const TimelineNodePtr* TimelinePlayback::Keep(const TimelineNodePtr& node) {
  if (!node) return nullptr;
  auto& nodes = _graph->_nodes;  // it is one of the last
  const auto found = std::find(nodes.rbegin(), nodes.rend(), node);
  if (found == nodes.rend()) throw ArgumentException("The node belongs to another timeline.");
  // This keeps Evaluate from running the node on a clock of its own, since Place sets its time.
  node->_followsTimeline = true;
  return &*found;
}

// Returns an index because the recursion adds to _tracks, which may move its elements: a reference
// held across a call to Build would dangle.
size_t TimelinePlayback::Build(const TimelineTrackPtr& track, bool isOutput) {
  const Ref<SceneObject> owner = _director->Owner();
  const auto layers = static_cast<int32_t>(track->children.size()) + 1;
  // Input 0 of the layer mixer is the track itself, and child i goes to input i + 1. Without a
  // layer mixer each child becomes an output of its own.
  const TimelineNodePtr* layerMixer = layers > 1 ? Keep(track->CreateLayerMixer(_graph, owner, layers)) : nullptr;
  const TimelineNodePtr* mixer = Keep(track->MakeMixer(_graph, owner, static_cast<int32_t>(track->clips.size())));
  const size_t index = _tracks.size();
  _tracks.push_back({track, mixer, layerMixer ? layerMixer : mixer, isOutput, {}, track->markers});
  _tracks[index].bound = _director->GetBinding(track);
  BuildClips(_tracks[index]);
  if (layerMixer) (*layerMixer)->Connect(0, *mixer);
  for (size_t i = 0; i < track->children.size(); ++i) {
    const size_t child = Build(track->children[i], !layerMixer);
    if (layerMixer) (*layerMixer)->Connect(static_cast<int32_t>(i) + 1, *_tracks[child].top);
  }
  return index;
}

void TimelinePlayback::BuildClips(Track& track) {
  const auto& clips = track.track->clips;
  track.clips.reserve(clips.size());
  for (size_t i = 0; i < clips.size(); ++i) {
    const TimelineClip& clip = *clips[i];
    const bool isBlended = clip.asset && clip.asset->ClipCapabilities() == TimelineClipAsset::Capabilities::Blending;
    // A negative duration counts as 0. Such a clip never contains a time, so Place can show it
    // only as a skipped one.
    Clip built{nullptr, nullptr, nullptr, clip.start, std::max(clip.duration, 0.), 0, 0};
    if (isBlended) {
      built.easeIn = clip.easeInDuration;
      built.easeOut = clip.easeOutDuration;
      if (i > 0) {
        // Two that overlap go over into each other, unless one lies within the other.
        Clip& before = track.clips.back();
        // A clip from 0 to 4 and one from 3 to 8 overlap by 1, so the first eases out and the
        // second eases in over at least 1. If the second ran from 1 to 3, the overlap of 3 would
        // exceed its duration of 2 and nothing would be blended.
        const double overlap = before.start + before.duration - built.start;
        if (overlap > 0 && overlap < built.duration && overlap < before.duration) {
          before.easeOut = std::max(before.easeOut, overlap);
          built.easeIn = std::max(built.easeIn, overlap);
        }
      }
    }
    built.place = clip.asset ? Keep(clip.asset->MakeNode(_graph, _director->Owner())) : nullptr;
    if (built.place) {
      built.node = built.place->get();
      built.node->_duration = built.duration;
      built.node->_isActive = false;
      // A mixer may have fewer inputs than the track has clips. A clip beyond them still gets its
      // time and its OnPlay and OnPause, but its weight goes to no mixer.
      if (track.mixer && static_cast<int32_t>(i) < (*track.mixer)->InputCount()) {
        // Place writes weights through this pointer in every frame, so the mixer's inputs must not
        // be resized later.
        built.input = &(*track.mixer)->_inputs[i];
        *built.input = {built.place, 0};
      }
    }
    track.clips.push_back(built);
  }
}

void TimelinePlayback::Start() {
  // The size is read anew in each round, so nodes that a callback adds are started too.
  for (size_t i = 0; i < _graph->_nodes.size(); ++i) {
    const TimelineNodePtr& node = _graph->_nodes[i];
    if (node->_behaviour) Guarded([&] { node->_behaviour->OnGraphStart(node); });
  }
}

void TimelinePlayback::Stop() {
  // The flag is set before any callback runs, so a Stop from within one returns at once.
  if (std::exchange(_isOver, true)) return;
  isPlaying = false;
  for (size_t i = 0; i < _graph->_nodes.size(); ++i) {
    const TimelineNodePtr& node = _graph->_nodes[i];
    if (node->_behaviour) Guarded([&] { node->_behaviour->OnGraphStop(node); });
  }
  // A second round, so that no node is destroyed before all behaviours have heard that the graph
  // stops.
  for (size_t i = 0; i < _graph->_nodes.size(); ++i) {
    const TimelineNodePtr& node = _graph->_nodes[i];
    if (node->_behaviour) Guarded([&] { node->_behaviour->OnNodeDestroy(node); });
  }
}

void TimelinePlayback::Advance(double seconds) {
  if (!isPlaying || !_root->_isPlaying) return;
  const double speed = _root->_speed;
  _root->_time += seconds * speed;
  Evaluate(seconds);
  // Forwards the end is the duration, backwards it is 0, and at speed 0 there is none.
  const bool isAtEnd = speed > 0 ? _root->_time >= _root->_duration : speed < 0 && _root->_time <= 0;
  // Evaluate clears _wasSet when it begins, so if it is set here, a callback has moved the time
  // and the play goes on from there.
  if (isAtEnd && !_root->_wasSet && !_isOver && _director) _director->Stop();
}

void TimelinePlayback::Evaluate(double seconds) {
  if (_isOver) return;
  // After a jump it is as if the time had run up to there.
  const bool hasJumped = std::exchange(_root->_wasSet, false) || _isFirst;
  // A time that isn't finite counts as the end.
  const double reached = std::isfinite(_root->_time) ? _root->_time : _root->_duration;
  const double now = _root->_time = std::clamp(reached, 0., _root->_duration);
  const double speed = _root->_isPlaying ? _root->_speed : 0;
  double from = _last;
  if (hasJumped) {
    // After a jump to 5 and a step of 0.5, `reached` is 5.5 and `begin` is 5. Notify leaves out
    // the `from` time itself, so `from` moves one representable value further back and a marker at
    // exactly 5 still counts. Markers between the old time and 5 are not passed.
    const double begin = std::clamp(reached - seconds * speed, 0., _root->_duration);
    from = std::nextafter(begin, speed < 0 ? kInfinity : -kInfinity);
  }
  _last = now;
  const bool isFirst = std::exchange(_isFirst, false);
  const TimelineFrame frame{static_cast<float>(seconds), 1, 1, static_cast<float>(speed)};

  // Only nodes that don't follow the timeline advance by themselves, each at its own speed.
  std::erase_if(_graph->_clocks, [](const TimelineNode* node) { return node->_followsTimeline; });
  for (TimelineNode* node : _graph->_clocks) {
    if (node->_isPlaying) node->_time += seconds * node->_speed;
  }
  for (Track& track : _tracks) Place(track, from, now, frame);
  Before(_root, frame, 1);
  // This starts at the tracks rather than at the root because each one passes its own bound object
  // down.
  for (const Track& track : _tracks) {
    if (track.isOutput && track.top && (*track.top)->HasFrames()) Process(*track.top, frame, 1, track.bound);
  }
  if (_isOver) return;
  for (size_t i = 0; i < _graph->_outputs.size(); ++i) {
    const std::shared_ptr<AnimationOutput> output = _graph->_outputs[i];
    std::vector<ClipMoment> moments;
    if (output->source && output->target) Gather(*output->source, output->weight, moments);
    if (!moments.empty()) Guarded([&] { output->target->Sample(moments); });
  }
  // Markers come last, when the frame has already been applied.
  Notify(from, now, isFirst);
}

/// Tells each clip's node where it stands, and what it weighs.
void TimelinePlayback::Place(Track& track, double from, double to, const TimelineFrame& frame) {
  if (track.mixer) (*track.mixer)->_time = to;
  if (track.top) (*track.top)->_time = to;
  // The end is left out, so where one clip ends and the next begins only the next is active.
  const auto isWithin = [&](const Clip& clip) { return clip.start <= to && to < clip.start + clip.duration; };
  // A clip may lie between two frames. Then the last one is shown once, so that it isn't lost.
  const Clip* skipped = nullptr;
  // Going from 1 to 1.1, a clip from 1.02 to 1.07 would never be seen, so it is active for this
  // one frame. If any clip contains the new time, nothing counts as skipped. Going backwards none
  // can, as `from` lies after `to`.
  for (const Clip& clip : track.clips) {
    if (isWithin(clip)) {
      skipped = nullptr;
      break;
    }
    if (from < clip.start && clip.start + clip.duration <= to) skipped = &clip;
  }
  for (Clip& clip : track.clips) {
    if (!clip.node) continue;
    const double passed = to - clip.start, left = clip.duration - passed;
    clip.node->_time = std::clamp(passed, 0., clip.duration);
    const bool isActive = isWithin(clip) || &clip == skipped;
    float weight = isActive ? 1 : 0;
    // A skipped clip is already past its end, where easing would give it no weight, so it keeps
    // the full 1. In an overlap of 1, a quarter of the way in, the old clip has 0.75 and the new
    // one 0.25.
    if (isActive && &clip != skipped && (clip.easeIn > 0 || clip.easeOut > 0)) {
      weight = static_cast<float>(std::min(Share(passed, clip.easeIn), Share(left, clip.easeOut)));
    }
    if (clip.input) clip.input->weight = weight;
    if (isActive == clip.isActive) continue;
    clip.isActive = clip.node->_isActive = isActive;
    // A new state makes the quiet marks of Before stale, so it looks again at branches it has been
    // passing over.
    ++_graph->_state;
    ITimelineBehaviour* behaviour = clip.node->_behaviour.get();
    if (!behaviour || _isOver) continue;
    const TimelineFrame told{frame.delta, weight, weight, frame.effectiveSpeed};
    Guarded([&] { isActive ? behaviour->OnPlay(*clip.place, told) : behaviour->OnPause(*clip.place, told); });
  }
}

bool TimelinePlayback::Before(const TimelineNodePtr& node, TimelineFrame frame, float weight) {
  if (!node->_isActive || node->_quietSince == _graph->_state) return true;
  // The state is kept from before the callbacks. If one of them changes it, the mark below is
  // already out of date and the branch is walked again.
  const uint32_t state = _graph->_state;
  frame.weight = weight;
  frame.effectiveWeight *= weight;
  if (node->_behaviour && node->_hasBeforeFrame && !_isOver)
    Guarded([&] { node->_behaviour->BeforeFrame(node, frame); });
  bool isQuiet = !node->_behaviour || !node->_hasBeforeFrame;
  for (size_t i = 0; i < node->_inputs.size(); ++i) {
    // A copy, because a callback further down may change the inputs.
    const auto input = node->_inputs[i];
    if (input.node && !Before(*input.node, frame, input.weight)) isQuiet = false;
  }
  if (isQuiet) node->_quietSince = state;
  return isQuiet;
}

void TimelinePlayback::Process(const TimelineNodePtr& node, TimelineFrame frame, float weight,
                               const Ref<Object>& bound) {
  frame.weight = weight;
  frame.effectiveWeight *= weight;
  // Inputs go first, so a mixer's OnFrame runs after those of the nodes it mixes. The effective
  // weight is the product along the way: 0.5 and then 0.4 give 0.2.
  for (size_t i = 0; i < node->_inputs.size(); ++i) {
    const auto input = node->_inputs[i];
    if (input.node && (*input.node)->HasFrames()) Process(*input.node, frame, input.weight, bound);
  }
  if (node->_behaviour && node->_hasOnFrame && !_isOver)
    Guarded([&] { node->_behaviour->OnFrame(node, frame, bound); });
}

void TimelinePlayback::Notify(double from, double to, bool isFirst) {
  struct Due {
    Track* track;
    TimelineMarkerPtr marker;
  };
  // Everything due is collected before the first receiver is called, so what a receiver does can't
  // change the selection.
  std::vector<Due> due;
  using Options = TimelineMarker::Options;
  for (Track& track : _tracks) {
    for (const TimelineMarkerPtr& marker : track.markers) {
      const double time = marker->time;
      // The new time belongs to the step and the old one doesn't. From 1 to 2 a marker at 2 is
      // passed, and from 2 to 3 it isn't passed again. A step of no length passes none.
      const bool isPassed = from < to ? from < time && time <= to : to <= time && time < from;
      const bool isEarlier = isFirst && time < to;
      if (!isPassed && !isEarlier) continue;
      const auto options = static_cast<int32_t>(marker->NotificationOptions());
      const auto has = [&](Options option) { return (options & static_cast<int32_t>(option)) != 0; };
      // This comes before the test for Once, so a marker that isn't reported doesn't use up its
      // only turn.
      if (!isPassed && !has(Options::Retroactive)) continue;
      if (has(Options::Once)) {
        if (std::ranges::find(track.passed, marker.get()) != track.passed.end()) continue;
        track.passed.push_back(marker.get());
      }
      due.push_back({&track, marker});
    }
  }
  if (due.empty()) return;
  // Markers at the same time keep the order of their tracks. Going backwards the whole list is
  // turned round, those ties included.
  std::ranges::stable_sort(due, {}, [](const Due& one) { return one.marker->time; });
  if (from > to) std::ranges::reverse(due);
  for (const auto& [track, marker] : due) {
    // The bound object may be a component or a scene object, and the receivers are sought on the
    // scene object either way.
    const Ref<Component> component = track->bound.As<Component>();
    const Ref<SceneObject> object = component ? component->Owner() : track->bound.As<SceneObject>();
    if (!object || !track->mixer) continue;
    for (const Ref<ITimelineReceiver>& receiver : object->GetComponents<ITimelineReceiver>()) {
      if (receiver && !_isOver) Guarded([&] { receiver->OnNotify(*track->mixer, marker, _director); });
    }
  }
}

}  // namespace Engine
