#pragma once

#include "engine/timeline/director.h"

namespace Lumora::Nimbra::Timeline {

/// Finds clips of the timeline that a director plays. A class means exactly that one, and none derived from it.
class DirectorExtensions {
  REFLECT()
 public:
  /// The clip that holds this asset, or none.
  MARK(Extension)
  static Engine::TimelineClipPtr GetTimelineClip(Engine::Ref<Engine::Director> director,
                                                 const std::shared_ptr<Engine::TimelineClipAsset>& asset);
  MARK(Extension)
  static std::vector<Engine::TimelineClipPtr> GetTimeLineClips(Engine::Ref<Engine::Director> director,
                                                               const Engine::TypeInfo& type);
  /// The asset of the first clip with this name and class, or none.
  MARK(Extension)
  static std::shared_ptr<Engine::TimelineClipAsset> GetClipAsset(
      Engine::Ref<Engine::Director> director, const Engine::TypeInfo& type, const Engine::Text& name);

  template <class T>
  HIDDEN static std::vector<Engine::TimelineClipPtr> GetTimeLineClips(const Engine::Ref<Engine::Director>& director) {
    return GetTimeLineClips(director, Engine::TypeOf<T>());
  }
  template <class T>
  HIDDEN static std::shared_ptr<T> GetClipAsset(const Engine::Ref<Engine::Director>& director,
                                                const Engine::Text& name) {
    return std::dynamic_pointer_cast<T>(GetClipAsset(director, Engine::TypeOf<T>(), name));
  }
};

}  // namespace Lumora::Nimbra::Timeline
