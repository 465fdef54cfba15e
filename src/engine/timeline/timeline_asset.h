#pragma once

#include "engine/content/data_asset.h"
#include "engine/scene/scene_object.h"
#include "engine/timeline/timeline_graph.h"

/// A timeline says when things happen on several tracks. It is stored in a file that ends in `.asset`:
///
///     {"type": "TimelineAsset", "tracks": [
///       {"type": "AnimationTrack", "name": "Fox", "clips": [
///         {"displayName": "jump", "start": 1, "duration": 0.5, "asset": {"type": "AnimationClipAsset", "clip": "fox/jump"}}]}]}
///
/// A `Director` plays it on the objects of a scene.
namespace Engine {

class TimelineAsset;
class TimelineTrack;
using TimelineTrackPtr = std::shared_ptr<TimelineTrack>;

/// What a clip does. Clips of a kind derive from this, and make the node that plays them.
class TimelineClipAsset {
  REFLECT()
 public:
  enum class MARK(Flags) Capabilities { None = 0, Blending = 16 };

  virtual ~TimelineClipAsset() = default;
  /// Called each time when a director begins. Without a node, the clip does nothing.
  virtual TimelineNodePtr MakeNode(const TimelineGraphPtr& graph, Ref<SceneObject> owner) = 0;
  /// With `Blending`, two clips that overlap are blended into each other. Others are there with all their weight.
  PROPERTY virtual Capabilities ClipCapabilities() const { return Capabilities::None; }
};

/// A clip on a track.
class TimelineClip {
  REFLECT()
 public:
  Text displayName;
  double start = 0;  ///< In seconds, like the others.
  double duration = 1;
  double easeInDuration = 0;
  double easeOutDuration = 0;
  /// When a file leaves it out, the clip gets one of its track's kind.
  std::shared_ptr<TimelineClipAsset> asset;

  PROPERTY double End() const { return start + duration; }
  PROPERTY TimelineTrackPtr Track() const { return _track.lock(); }

 private:
  friend class TimelineTrack;
  std::weak_ptr<TimelineTrack> _track;
};
using TimelineClipPtr = std::shared_ptr<TimelineClip>;

/// Something that receivers are told of when the playhead passes it.
class TimelineMarker {
  REFLECT()
 public:
  enum class MARK(Flags) Options {
    None = 0,
    AlsoInEditMode = 1,
    Retroactive = 2,  ///< The marker is also passed by a timeline that begins after it.
    Once = 4          ///< The marker is passed once in each play.
  };

  virtual ~TimelineMarker() = default;
  double time = 0;  ///< In seconds.

  PROPERTY virtual Text Id() const { return ""; }
  PROPERTY virtual Options NotificationOptions() const { return Options::None; }
  /// Called when the timeline was loaded, to find other markers.
  virtual void OnLoad(const Ref<TimelineAsset>& timeline);
};
using TimelineMarkerPtr = std::shared_ptr<TimelineMarker>;

/// A component implements this to be told of markers. Those of a track go to the object that it is bound to, those of the
/// timeline itself to the director's.
class ITimelineReceiver {
  REFLECT(interface)
 public:
  virtual ~ITimelineReceiver() = default;
  /// `origin` is the node of the marker's track, and `context` the director.
  virtual void OnNotify(const TimelineNodePtr& origin, const TimelineMarkerPtr& notification,
                        const Ref<Object>& context) = 0;
};

/// Clips that move one thing. A track may have others below it, which move the same.
class TimelineTrack : public std::enable_shared_from_this<TimelineTrack> {
  REFLECT()
 public:
  virtual ~TimelineTrack() = default;

  Text name = "";  ///< Directors bind tracks by their names.
  std::vector<TimelineClipPtr> clips;
  std::vector<TimelineTrackPtr> children;
  std::vector<TimelineMarkerPtr> markers;

  PROPERTY TimelineTrackPtr Parent() const { return _parent.lock(); }
  /// What the track moves: a class of components, or scene objects. None when it moves nothing.
  PROPERTY virtual const TypeInfo* BindingType() const { return nullptr; }
  PROPERTY virtual const TypeInfo* ClipType() const { return nullptr; }  ///< The class of its clips' assets.

  // Called each time when a director begins, in this order, and before the clips make their nodes.
  /// Makes a node that mixes the track with those below it. Called when there are some. None when they play one after the
  /// other.
  virtual TimelineNodePtr CreateLayerMixer(const TimelineGraphPtr& graph, Ref<SceneObject> owner, int32_t inputCount);
  /// Makes the node that mixes the clips.
  virtual TimelineNodePtr MakeMixer(const TimelineGraphPtr& graph, Ref<SceneObject> owner, int32_t inputCount);

  /// Adds a new clip with an asset of the track's kind.
  TimelineClipPtr MakeClip();
  virtual void OnClipMade(const TimelineClipPtr& clip);

  /// Values of the scene that change while the track plays, for tools that put them back after a preview.
  struct ChangedProperty {
    REFLECT(struct)
    Ref<Object> object;
    Text property;
  };
  virtual std::vector<ChangedProperty> GatherProperties(const Ref<Director>& director) const;

  /// Puts clips and markers in the order of their times, and tells them and the tracks below where they belong.
  HIDDEN void Arrange();

 private:
  friend class TimelineAsset;
  std::weak_ptr<TimelineTrack> _parent;
};

/// A track that only has markers.
class MarkerTrack : public TimelineTrack {
  REFLECT()
};

class TimelineAsset : public DataAsset {
  REFLECT()
 public:
  std::vector<TimelineTrackPtr> tracks;
  std::vector<TimelineMarkerPtr> markers;
  double length = 0;  ///< In seconds. With 0 the timeline ends with its last clip or marker.

  PROPERTY double Duration() const;
  /// All tracks, each before those below it.
  PROPERTY std::vector<TimelineTrackPtr> AllTracks() const;
  PROPERTY std::vector<TimelineMarkerPtr> AllMarkers() const;
  void OnLoad() override;
};

/// Plays animation clips on an animator. Where they overlap, they are blended.
class AnimationTrack : public TimelineTrack {
  REFLECT()
 public:
  PROPERTY const TypeInfo* BindingType() const override;
  PROPERTY const TypeInfo* ClipType() const override;
  TimelineNodePtr MakeMixer(const TimelineGraphPtr& graph, Ref<SceneObject> owner, int32_t inputCount) override;
};

class AnimationClipAsset : public TimelineClipAsset {
  REFLECT()
 public:
  std::shared_ptr<AnimationClip> clip;
  TimelineNodePtr MakeNode(const TimelineGraphPtr& graph, Ref<SceneObject> owner) override;
  PROPERTY Capabilities ClipCapabilities() const override { return Capabilities::Blending; }
};

}  // namespace Engine
