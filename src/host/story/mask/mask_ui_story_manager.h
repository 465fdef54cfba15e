#pragma once

#include "engine/tweens/tween.h"
#include "engine/ui/label.h"
#include "host/story/common/mono_singleton.h"
#include "host/story/mask/mask_slide_ui_show_image.h"
#include "host/story/mask/video_data.h"

namespace Lumora::Nimbra::StoryPlus {

class ILessonsPanel;

/// The buttons over a mask story: back, pause and play, a track of pictures that lead back to completed interactions, the
/// panel of the lessons, and a counter while a scene is loaded. They fade away three seconds after the last touch, and come
/// back with the next one.
///
/// Its fields name the objects in the story's scene. Any of them may be left out.
class MaskUIStoryManager : public MonoSingleton<MaskUIStoryManager> {
  REFLECT()
 public:
  using Object = Engine::Ref<Engine::SceneObject>;
  using Segments = std::vector<MaskInteractiveParameterPtr>;

  Object MaskVideo;  ///< The image that lies over the clip while a mask interaction is running.
  Object BackButton;
  Object PauseButton;
  Object PlayButton;
  Engine::Action<> PlayAction;
  Engine::Action<> PauseAction;
  Object PausePanel;                                     ///< Shown while the story is paused.
  MARK(Unsaved) float VideoPlayAllTime = 0;              ///< The length of the story in seconds.
  Object Slide;                                          ///< The track of pictures.
  Object LessonsProgress;                                ///< The panel of the lessons; see `StoryLessonsProgress`.
  Object InteractImageParent;                            ///< Where the pictures go.
  Object SlideLeftPoint;                                 ///< The place of the first picture.
  Object SlideRightPoint;                                ///< The place of the last picture.
  Engine::Ref<Engine::OpacityGroup> CanvasGroupNormal;   ///< Fades the pictures.
  Engine::Ref<Engine::OpacityGroup> CanvasGroupForward;  ///< Fades the buttons.
  Engine::Ref<Engine::OpacityGroup> CanvasGroupForWardThree;
  MARK(Unsaved) bool FirstExitGame = false;                  ///< Whether the story is being left.
  MARK(Unsaved) bool OnclickImage = false;                   ///< Whether a jump to another segment is under way.
  std::vector<std::shared_ptr<Engine::Sprite>> NumberImage;  ///< The digits from 0 to 9.
  Engine::Ref<Engine::Image> NumberTen;
  Engine::Ref<Engine::Image> NumberOne;
  Object NumberPercent;  ///< The counter.
  MARK(Unsaved) Segments _MaskInteractiveParameter;
  MARK(Unsaved) Segments _maskBigAndMaskInteractive;  ///< The segments that have a picture on the bar.
  MARK(Unsaved) bool DisableAllButtonClick = false;   ///< Buttons take a press only while this is false.
  MARK(Unsaved) int32_t IndexLearn = -1;              ///< The first segment with a lesson.
  MARK(Unsaved) int32_t IndexPratice = -1;            ///< The last one, if there are several.
  Engine::Action<float> ListenVideoSlideValue;        ///< Called every frame with the part of the story that was told.
  MARK(Unsaved) bool _startShow = false;              ///< While this is true, touches neither show nor hide anything.

  // Stored scenes may name these, and nothing uses them.
  Engine::Ref<Engine::Label> ShowAlltime;
  Engine::Ref<Engine::Label> ShowPlaytime;
  Object SlideBg;
  Object SlideHandle;
  Engine::Ref<Engine::Camera> UICamera;
  float SlideDownValue = 0;
  bool CanDratSldie = false;

  void AcountVideoLength(const Segments& data);  ///< Takes the story's segments, when the first clip starts.
  void InitSlideSet(const Segments& data);
  void InitSlideShowImage(const Segments& data);  ///< Spreads the pictures over the track.
  void InitStoryLessonsProgressIndex();
  void UpdateSlideShowImage(const MaskInteractiveParameterPtr& p);  ///< Shows whether its interaction was completed.

  // These choose which buttons are shown at all.
  void HideAllButton();
  void ShowAllButton();
  void OnlyShowBackButton();
  void OnlyShowBackButtonAndLessons();
  void OnlyShowLessons();

  // These choose whether the bar fades away and comes back with a touch.
  void StartOnClikShow();
  void StopOnClikShow();
  void StopOnClickShowSmaller() { StopOnClikShow(); }
  void HideSlideComplete();  ///< Hides the pictures when every interaction has been completed.

  void EnterMaskInteractive(Engine::Action<> complete);  ///< Darkens the clip.
  Engine::TweenPtr MaskInteractiveBack();
  void StoryLerssonBack();  ///< As `MaskInteractiveBack`, at once.

  void switchVideoData(Engine::Ref<VideoData> data);  ///< Jumps to a segment.

  void StartLoadNumber();
  void UpdateLoadNumber(int32_t number);
  void StopLoadNumber();

  /// The part of the story before the first interaction that hasn't been completed yet, or -1 when no completed one lies
  /// before it.
  float CalculateCompleteValue();
  void DownBackButton(Object backButton);
  /// Lets a button swell and shrink, and then calls `then`. Until that, no button takes a press. When the movement is refused
  /// or ended early, `givenUp` is called instead.
  HIDDEN void Press(const Object& button, Engine::Action<> then, Engine::Action<> givenUp = nullptr);

 protected:
  void OnStart() override;
  void OnUpdate() override;

 private:
  using ThisRef = Engine::Ref<MaskUIStoryManager>;
  using Layer = Engine::Ref<Engine::OpacityGroup>;
  enum Part : uint32_t { Panel = 1, Back = 2, PauseKey = 4, Track = 8, Lessons = 16 };

  void ShowOnly(uint32_t parts);
  ILessonsPanel* LessonsPanel() const;

  void Show();
  void Kill();
  void Hide();
  void GoupForwardFade();
  void waitHide();
  Engine::TweenPtr DoAlphaFada(const Layer& layer, float end);
  void ShowLayers();
  static bool IsPointerOverUIObject();
  bool ExistenceCompleteInteract() const;

  void SetMaskInteractiveParmeterSlideUi(const MaskInteractiveParameterPtr& p, float t, bool updatePosition);
  void DownButtonImage(const Engine::Ref<MaskSlideUIShowImage>& image, const MaskInteractiveParameterPtr& p);
  void OnClickImageVideoData(const MaskInteractiveParameterPtr& p);
  void SetOnClickImageSoon();
  void UpdateStoryLessonsPregress();

  void WatchPress();
  void DownPlayButton();
  void DownPauseButton();
  void ExitGame();
  void UpdateVideoLenth();

  Engine::TweenPtr _showTweener, _hideTweener, _hideTweenertwo, _hideTweenerthree;
  Object _pressed;
  Engine::Action<> _givenUp;
  bool _isPressing = false;
};

}  // namespace Lumora::Nimbra::StoryPlus
