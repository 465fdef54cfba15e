#pragma once

#include "engine/video/video_player.h"
#include "host/story/mask/mask_interactive_parameter.h"
#include "host/story/mask/raise.h"

/// What the controller of a mask story and its player of videos share.
namespace Lumora::Nimbra::StoryPlus {

/// How a segment is played.
class MaskVideoParameter {
  REFLECT()
 public:
  MaskInteractiveParameterPtr MaskInteractiveParameter;
  Engine::Text Url;      ///< The path of the clip.
  float VideoLenth = 0;  ///< In seconds.
  Engine::Text LocalUrl;
  bool IsLoop = false;
  bool IsTrigger = false;  ///< Whether a mask interaction follows.
  Engine::Text LoadLeveSceneName;
  Engine::Text LoadLeveSceneUrl;
  bool TriggerUrl = false;
};
using MaskVideoParameterPtr = std::shared_ptr<MaskVideoParameter>;

class CameraData {
  REFLECT()
 public:
  explicit CameraData(const Engine::Ref<Engine::Camera>& camera);  ///< Hides the camera.
  Engine::Ref<Engine::Camera> SelfCamera;
  bool IsUse = false;
};

/// A further clip, which the scene of a segment's interaction shows.
class InteractiveVideoData {
  REFLECT()
 public:
  InteractiveVideoData(const Engine::Text& ViName, const Engine::Text& ur) : url(ur), VideoName(ViName) {}
  Engine::Ref<Engine::VideoPlayer> videoPlayer;  ///< None while the clip isn't needed.
  Engine::Text url;                              ///< The path of the clip.
  Engine::Text VideoName;
};
using InteractiveVideoDataPtr = std::shared_ptr<InteractiveVideoData>;

/// A segment while the story runs. It stands on the camera that shows the segment's clip.
class VideoData : public Engine::Component {
  REFLECT()
 public:
  MARK(Unsaved) std::shared_ptr<CameraData> MaskPlayerVideoCamera;
  MARK(Unsaved) MaskVideoParameterPtr MaskVideoParameter;
  MARK(Unsaved) MaskInteractiveParameterPtr MaskInteractiveParameter;
  MARK(Unsaved) Engine::Ref<Engine::VideoPlayer> VideoPlayer;  ///< None while the clip isn't needed.
  MARK(Unsaved) bool PreloadIsComplete = false;                ///< Whether the clip can start without a wait.
  MARK(Unsaved) bool PreloadNow = false;                       ///< Whether the clip is being prepared.
  MARK(Unsaved) int32_t Index = 0;                             ///< The segment's place in the story.
  /// None when the segment has no such clips.
  MARK(Unsaved) std::shared_ptr<std::vector<InteractiveVideoDataPtr>> interactiveVideoDataList;

  void Init(const MaskVideoParameterPtr& maskVideoParameter,
            const MaskInteractiveParameterPtr& maskInteractiveParameter, int32_t index);
  HIDDEN bool Is(InteractiveType type) const { return Given(MaskInteractiveParameter).InteractiveType == type; }
};

enum class InteractiveLoadState { Notloaded, PreloadComplete };

}  // namespace Lumora::Nimbra::StoryPlus
