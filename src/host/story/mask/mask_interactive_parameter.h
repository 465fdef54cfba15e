#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::StoryPlus {

/// What a segment of a mask story does with its clip.
enum class InteractiveType {
  播视频,    ///< The clip is shown, and the story goes on.
  遮罩互动,  ///< After the clip, a scene is shown over the story, whose last picture stays visible behind it.
  小互动,    ///< The clip runs in a loop, until a small game in the story's own scene has been completed.
  大互动,    ///< After the clip, a scene takes over the whole screen.
};

/// One segment of a mask story, as its author writes it into the list of the `MaskStoryManager`.
///
///     {"VideoName": "bear.mp4", "VideoLenth": 8.5, "InteractiveType": "遮罩互动", "MaskSceneName": "scenes/honey.scene"}
class MaskInteractiveParameter {
  REFLECT()
 public:
  bool IsFoldout = true;  ///< Only for editors.
  StoryPlus::InteractiveType InteractiveType = StoryPlus::InteractiveType::播视频;
  Engine::Text VideoName;  ///< The file of the clip, in the game's folder of videos.
  float VideoLenth = 0;    ///< The length of the clip in seconds, from which the story's progress is worked out.
  bool IsUseUrl = false;

  // A lesson's intro, which comes after the clip. Its analytics event depends on whether the story went on to it by itself or
  // the child has jumped there.
  bool IsUseLessonsJump = false;
  Engine::Ref<Engine::SceneObject> LessonsJumpObject;
  Engine::Text EnterLessonsJumpKey;
  Engine::Text EnterLessonsJumpValue;
  bool EnterLessonsJumpMaidian = false;  ///< Whether that event is sent at all.
  Engine::Text ClickLessonsJumpKey;
  Engine::Text ClickLessonsJumpValue;
  bool ClickLessonsJumpMaidian = false;

  bool IsUseTransiction = false;                       ///< Whether a transition leads to a big interaction and back.
  Engine::Ref<Engine::SceneObject> TransictionObject;  ///< The object with the `TransictionBase` component.

  Engine::Text MaskSceneName;  ///< The scene of a mask interaction; `StoryModel.AddTypeMapping` tells its class.
  Engine::Text LoadLeveSceneUrl;
  Engine::Ref<Engine::SceneObject>
      LittleInteractive;            ///< A small interaction's object; see `MaskStoryInteractiveBase`.
  Engine::Text BigInteractiveName;  ///< The scene of a big interaction.

  /// The picture of a mask or big interaction, by which the child can come back to it. It has a `MaskSlideUIShowImage`.
  Engine::Ref<Engine::SceneObject> InteractSlideShowImage;
  bool IsUseSendOnclikEvent = false;  ///< Whether a press on the picture sends an analytics event.
  Engine::Text InteractSliadShowImageEvent;
  Engine::Text InteractSlideShowImageEventID;

  bool IsIncludeAddressable = false;
  /// Whether the interaction's scene shows further clips, which are prepared while this segment is playing. There, a
  /// `MaskVideoLoadActive` shows them.
  bool IsNeedDownLoadVideo = false;
  Engine::Text ProjectName;
  std::vector<Engine::Text> NeedDownLoadVideoList;

  // Analytics events at the begin and at the end of the clip. Each is sent when both of its switches are on.
  bool NeedSendEnterEvent = false;
  bool NeedSendEnterEventInside = false;
  Engine::Text EnterEventData;
  Engine::Text EnterEventDetail;
  bool NeedSendQuitEvent = false;
  bool NeedSendQuitEventInside = false;
  Engine::Text QuitEventData;
  Engine::Text QuitEventDetail;

  MARK(Unsaved) bool InteractivePersistence = false;  ///< Whether the interaction was ever completed on this device.
  MARK(Unsaved) bool StartPauseIsJumpBool = false;    ///< Whether the child is jumping to this segment.

  // Read and write `InteractivePersistence` in what the game has saved.
  void ReadDataInitInteractivePersistence(const Engine::Text& projectName, const Engine::Text& InteractiveName);
  void UpdateInteractivePersistence(const Engine::Text& projectName, const Engine::Text& InteractiveName);

  void StartPauseIsJump();  ///< Leaves out the lesson's intro until `ResetIsJump`.
  void ResetIsJump();

 private:
  bool PauseStach = false;  // what `IsUseLessonsJump` was before the jump
};
using MaskInteractiveParameterPtr = std::shared_ptr<MaskInteractiveParameter>;

}  // namespace Lumora::Nimbra::StoryPlus
