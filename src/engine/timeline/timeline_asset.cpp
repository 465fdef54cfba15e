/*
 * Holds the data side of timelines: walking the tree of tracks, putting its contents in order and
 * measuring its length. `Collect` flattens the tree, and markers, duration and loading all build
 * on that list. After loading, `Arrange` has dropped null entries, sorted clips and markers and
 * set the links back to their owners, which other code can then rely on. Most virtual methods of
 * tracks have neutral defaults here.
 */
#include "engine/timeline/timeline_asset.h"

namespace Engine {
namespace {

void Collect(const std::vector<TimelineTrackPtr>& tracks, std::vector<TimelineTrackPtr>& all) {
  for (const auto& track : tracks) {
    if (!track || std::ranges::find(all, track) != all.end()) continue;  // a track below itself would never end
    // Added before its children are visited, so that a loop back to this track is noticed. Tracks
    // A, with B below it, and C give A, B, C.
    all.push_back(track);
    Collect(track->children, all);
  }
}

}  // namespace

void TimelineMarker::OnLoad(const Ref<TimelineAsset>&) {}

TimelineNodePtr TimelineTrack::CreateLayerMixer(const TimelineGraphPtr&, Ref<SceneObject>, int32_t) { return nullptr; }

TimelineNodePtr TimelineTrack::MakeMixer(const TimelineGraphPtr& graph, Ref<SceneObject>, int32_t inputCount) {
  // Without a behaviour, the node only holds the inputs and their weights.
  return graph->MakeNode(nullptr, inputCount);
}

TimelineClipPtr TimelineTrack::MakeClip() {
  const TypeInfo* type = ClipType();
  if (!type) throw InvalidOperationException("The track has no kind of clips.");
  auto clip = std::make_shared<TimelineClip>();
  clip->displayName = type->Name();
  clips.push_back(clip);
  // Gives the clip its asset and track before `OnClipMade` sees it. A new clip starts at 0, so it
  // may not stay the last in the list.
  Arrange();
  OnClipMade(clip);
  return clip;
}

void TimelineTrack::OnClipMade(const TimelineClipPtr&) {}

std::vector<TimelineTrack::ChangedProperty> TimelineTrack::GatherProperties(const Ref<Director>&) const { return {}; }

void TimelineTrack::Arrange() {
  // Nulls must go first, because sorting reads through the pointers.
  std::erase(clips, nullptr);
  std::erase(markers, nullptr);
  std::erase(children, nullptr);
  // A stable sort keeps clips with equal starts in their stored order.
  std::ranges::stable_sort(clips, {}, &TimelineClip::start);
  std::ranges::stable_sort(markers, {}, &TimelineMarker::time);
  for (const auto& clip : clips) {
    // The links upwards are weak, since the track already owns its clips and children; strong ones
    // would keep all of them alive for ever.
    clip->_track = weak_from_this();
    // The kind is asked for only if the asset is missing. A track without a kind leaves it empty.
    if (const TypeInfo* type = clip->asset ? nullptr : ClipType())
      clip->asset = type->Create().As<std::shared_ptr<TimelineClipAsset>>();
  }
  for (const auto& child : children) child->_parent = weak_from_this();
}

std::vector<TimelineTrackPtr> TimelineAsset::AllTracks() const {
  std::vector<TimelineTrackPtr> all;
  Collect(tracks, all);
  return all;
}

// The timeline's own markers come first, then those of each track; the whole list isn't sorted by
// time.
std::vector<TimelineMarkerPtr> TimelineAsset::AllMarkers() const {
  std::vector<TimelineMarkerPtr> all = markers;
  for (const auto& track : AllTracks()) all.insert(all.end(), track->markers.begin(), track->markers.end());
  std::erase(all, nullptr);
  return all;
}

double TimelineAsset::Duration() const {
  // A set length wins even if clips go on after it. Otherwise a clip from 1 to 1.5 and a marker at
  // 2 give 2.
  if (length > 0) return length;
  double end = 0;
  for (const auto& marker : AllMarkers()) end = std::max(end, marker->time);
  for (const auto& track : AllTracks()) {
    for (const auto& clip : track->clips) end = std::max(end, clip ? clip->End() : 0);
  }
  return end;
}

void TimelineAsset::OnLoad() {
  // All tracks are arranged before any marker is told, so markers that look for others find them
  // in order.
  for (const auto& track : AllTracks()) track->Arrange();
  for (const auto& marker : AllMarkers()) marker->OnLoad(this);
}

const TypeInfo* AnimationTrack::BindingType() const { return &TypeOf<Animator>(); }
const TypeInfo* AnimationTrack::ClipType() const { return &TypeOf<AnimationClipAsset>(); }

TimelineNodePtr AnimationClipAsset::MakeNode(const TimelineGraphPtr& graph, Ref<SceneObject>) {
  return graph->MakeClipNode(clip);
}

}  // namespace Engine
