/*
 * Finds clips on a director's tracks by asset, type or name. Each search walks a fresh list, in
 * the order of the tracks and then of their clips.
 */
#include "host/animation/tracks/director_extensions.h"

#include "engine/core/original_of.h"

namespace Lumora::Nimbra::Timeline {
namespace {

using namespace Engine;

std::vector<TimelineClipPtr> ClipsOf(const Ref<Director>& director) {
  std::vector<TimelineClipPtr> clips;
  for (const TimelineTrackPtr& track : director->Outputs()) {
    // Clips without an asset are dropped here, so the searches can dereference `asset` unchecked.
    std::ranges::copy_if(track->clips, std::back_inserter(clips), [](const auto& clip) { return clip && clip->asset; });
  }
  return clips;
}

// Derived types don't count: asking for `AnimationClipAsset` won't find an
// `AnimationOverrideClipAsset`.
bool IsExactly(const TypeInfo& type, const TimelineClip& clip) { return &ClassOf(*clip.asset) == &type; }

}  // namespace

TimelineClipPtr DirectorExtensions::GetTimelineClip(Ref<Director> director,
                                                    const std::shared_ptr<TimelineClipAsset>& asset) {
  for (const TimelineClipPtr& clip : ClipsOf(director)) {
    if (clip->asset == asset) return clip;
  }
  return nullptr;
}

std::vector<TimelineClipPtr> DirectorExtensions::GetTimeLineClips(Ref<Director> director, const TypeInfo& type) {
  std::vector<TimelineClipPtr> clips = ClipsOf(director);
  std::erase_if(clips, [&](const TimelineClipPtr& clip) { return !IsExactly(type, *clip); });
  return clips;
}

std::shared_ptr<TimelineClipAsset> DirectorExtensions::GetClipAsset(Ref<Director> director, const TypeInfo& type,
                                                                    const Text& name) {
  for (const TimelineClipPtr& clip : ClipsOf(director)) {
    // The first match wins. Clips of a `DeactivateTrack` all start out as "Deactive", so that name
    // alone doesn't tell them apart.
    if (clip->displayName == name && IsExactly(type, *clip)) return clip->asset;
  }
  return nullptr;
}

}  // namespace Lumora::Nimbra::Timeline
