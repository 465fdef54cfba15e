#include "host/story/mask/hot_bases.h"

#include "host/story/mask/mask_slide_ui_show_image.h"
#include "host/story/mask/mask_story_event_deal.h"
#include "host/story/mask/mask_story_interactive_base.h"
#include "host/story/mask/mask_story_micophone.h"
#include "host/story/mask/transiction_base.h"

/// The classes that a game may derive from.
namespace Lumora::Nimbra::StoryPlus {
namespace {

using namespace Engine;

class EventDealAdaptor : public StoryAdaptor<MaskStoryEventBaseDeal> {
 public:
  void Init() override {
    if (!CallOwn("Init")) MaskStoryEventBaseDeal::Init();
  }
  void LoopPointReachedEnterMaskInteractive(Segment videoData, Action<> complete) override {
    Ask("LoopPointReachedEnterMaskInteractive", videoData, complete);
  }
  void LoopPointReachedEnterBigInteractive(Segment videoData, Action<> complete) override {
    Ask("LoopPointReachedEnterBigInteractive", videoData, complete);
  }
  void LoopPointReachedVideo(Segment videoData) override { Ask("LoopPointReachedVideo", videoData); }
  void StoryExitGameVideo() override { Ask("StoryExitGameVideo"); }
  void StoryExitGameMaskGame() override { Ask("StoryExitGameMaskGame"); }
  void StoryExitGameSmalleInter() override { Ask("StoryExitGameSmalleInter"); }
  void StoryExitGameBigInter() override { Ask("StoryExitGameBigInter"); }
  void StoryCompleted() override { Ask("StoryCompleted"); }
};

class InteractiveAdaptor : public StoryAdaptor<MaskStoryInteractiveBase> {
 public:
  void OnEnableInteractive() override {
    if (!CallOwn("OnEnableInteractive")) MaskStoryInteractiveBase::OnEnableInteractive();
  }
  void OnDisableInteractive() override {
    if (!CallOwn("OnDisableInteractive")) MaskStoryInteractiveBase::OnDisableInteractive();
  }
};

class PictureAdaptor : public StoryAdaptor<MaskSlideUIShowImage> {
 public:
  using Base = MaskSlideUIShowImage;
  void OnclickSound() override {
    if (!CallOwn("OnclickSound")) Base::OnclickSound();
  }
  void Init(bool Complete) override {
    if (!CallOwn("Init", Complete)) Base::Init(Complete);
  }
  void UpdateShow() override {
    if (!CallOwn("UpdateShow")) Base::UpdateShow();
  }
  void ShowActive() override {
    if (!CallOwn("ShowActive")) Base::ShowActive();
  }
  void ShowHide() override {
    if (!CallOwn("ShowHide")) Base::ShowHide();
  }
  void ShowOngoing() override {
    if (!CallOwn("ShowOngoing")) Base::ShowOngoing();
  }
};

class TransitionAdaptor : public StoryAdaptor<TransictionBase> {
 public:
  void CreatTransiction(Action<Ref<SceneObject>> CreatMask, Action<> Component) override {
    Ask("CreatTransiction", CreatMask, Component);
  }
  void DestoryTransiction(Action<> complete) override { Ask("DestoryTransiction", complete); }
  void StartShow(Action<> complete) override { Ask("StartShow", complete); }
};

class MicrophoneAdaptor : public StoryAdaptor<MaskStoryMicFunctionBase> {
 public:
  void InitMicFunction() override { Ask("InitMicFunction"); }
  void CompleteVoiceRecognizer() override { Ask("CompleteVoiceRecognizer"); }
};

const Hot::CommonAdaptor adaptors[] = {
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<EventDealAdaptor, MaskStoryEventBaseDeal>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<InteractiveAdaptor, MaskStoryInteractiveBase>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<PictureAdaptor, MaskSlideUIShowImage>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<TransitionAdaptor, TransictionBase>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<MicrophoneAdaptor, MaskStoryMicFunctionBase>())};

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
