#pragma once

#include "engine/timeline/director.h"

namespace Engine {

/// One play of a timeline, from its begin to its end.
class TimelinePlayback {
 public:
  /// Makes the nodes. Whatever fails there reaches the caller.
  explicit TimelinePlayback(Director& director);

  void Start();
  void Stop();
  void Advance(double seconds);   ///< Does nothing unless it plays.
  void Evaluate(double seconds);  ///< Shows the time at which the root stands now.

  const TimelineGraphPtr& Graph() const { return _graph; }
  TimelineNode& Root() const { return *_root; }
  bool isPlaying = false;

 private:
  struct Clip {
    TimelineNode* node;  // none where the asset has made none
    const TimelineNodePtr* place;
    TimelineNode::Input* input;  // of the track's mixer, or none
    double start, duration, easeIn, easeOut;
    bool isActive = false;
  };
  struct Track {
    TimelineTrackPtr track;
    const TimelineNodePtr* mixer;
    const TimelineNodePtr* top;  // with the tracks below, if those are mixed
    bool isOutput;
    std::vector<Clip> clips;
    std::vector<TimelineMarkerPtr> markers;
    std::vector<const TimelineMarker*> passed = {};  // those that are passed only once
    Ref<Object> bound = {};
  };

  size_t Build(const TimelineTrackPtr& track, bool isOutput);
  void BuildClips(Track& track);
  const TimelineNodePtr* Keep(const TimelineNodePtr& node);
  void Place(Track& track, double from, double to, const TimelineFrame& frame);
  /// Returns true when no behaviour was called.
  bool Before(const TimelineNodePtr& node, TimelineFrame frame, float weight);
  void Process(const TimelineNodePtr& node, TimelineFrame frame, float weight, const Ref<Object>& bound);
  void Notify(double from, double to, bool isFirst);

  Ref<Director> _director;
  TimelineGraphPtr _graph;
  TimelineNodePtr _root;
  std::vector<Track> _tracks;
  double _last = 0;  // the time that was shown last
  bool _isFirst = true;
  bool _isOver = false;  // a callback may end it, and then there are no more
};

}  // namespace Engine
