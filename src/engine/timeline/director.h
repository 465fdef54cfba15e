#pragma once

#include "engine/timeline/timeline_asset.h"

namespace Engine {

class TimelinePlayback;

/// Plays a timeline on objects of a scene. In a scene's file:
///
///     {"type": "Director", "asset": "intro.asset", "bindings": {"Fox": "#Fox", "Door": "#House/Door"}}
///
/// A track without a binding does nothing; one below another has that one's. When the timeline has ended, everything stays
/// where it was moved.
class Director : public Component {
  REFLECT()
 public:
  PROPERTY std::shared_ptr<TimelineAsset> asset;
  PROPERTY bool playOnCreate = true;  ///< Whether the timeline begins with the director's first frame.

  /// The tracks that the director plays: those of the timeline, each before the ones below it.
  PROPERTY std::vector<TimelineTrackPtr> Outputs() const;
  /// What a track moves: a component, where the track wants one and the binding is its object.
  Ref<Object> GetBinding(const TimelineTrackPtr& track) const;
  void SetBinding(const TimelineTrackPtr& track, Ref<Object> target);

  /// Begins anew, and shows the first moment inside this call.
  void Play();
  /// Ends the timeline where it is.
  void Stop();
  /// Shows the moment at this time, in seconds. A timeline that doesn't play stays there.
  void Evaluate(double time);
  HIDDEN void Advance(double seconds);
  PROPERTY bool IsPlaying() const;
  PROPERTY double Time() const;             ///< In seconds. 0 when nothing plays.
  PROPERTY TimelineGraphPtr Graph() const;  ///< The nodes of what plays, or none.

 protected:
  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  friend class TimelinePlayback;
  MARK(Stored) Dictionary<Text, Ref<Object>> _bindings;           // by the names of their tracks
  Dictionary<TimelineTrackPtr, Ref<Object>> _ownBindings HIDDEN;  // which code has set
  std::shared_ptr<TimelinePlayback> _playback HIDDEN;
};

}  // namespace Engine
