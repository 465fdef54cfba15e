/*
 * Lets a game's own classes take the place of six component classes of the mask story. Each
 * adaptor derives from one of them and overrides its virtual methods, so that a call made through
 * the base class arrives here and is passed on to the game's method by name. After `Call`, a false
 * result leads on to the method of the base class; after `Ask`, there is no such fallback here.
 * The table at the end pairs each adaptor with the class it stands for.
 */
#include "engine/hot/scene_adaptors.h"
#include "host/story/mask/mask_slide_ui_show_image.h"
#include "host/story/mask/mask_story_event_deal.h"
#include "host/story/mask/mask_story_interactive_base.h"
#include "host/story/mask/mask_story_micophone.h"
#include "host/story/mask/transiction_base.h"

/// The classes that a game may derive from.
namespace Lumora::Nimbra::StoryPlus {
namespace {

using namespace Engine;

// Only `Init` falls back on the base class. The other methods hand their arguments over with
// `Ask`, so it is up to the game's method to call `complete`; nothing here does.
class EventDealAdaptor : public Hot::ComponentAdaptor<MaskStoryEventBaseDeal> {
 public:
  void Init() override {
    // The qualified name is needed: a plain `Init()` would be a virtual call, come back to this
    // override and never end.
    if (!Call("Init")) MaskStoryEventBaseDeal::Init();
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

// Each method has the base class to fall back on, so a game may write just the ones it wants to
// change. With only `StoryCompleted` of its own, it keeps the other methods of
// `MaskStoryEventDealOne`.
class EventDealOneAdaptor : public Hot::ComponentAdaptor<MaskStoryEventDealOne> {
 public:
  using Base = MaskStoryEventDealOne;
  void Init() override {
    if (!Call("Init")) Base::Init();
  }
  void LoopPointReachedEnterMaskInteractive(Segment videoData, Action<> complete) override {
    // The base class gets `complete` only when `Call` returns false, so that the two don't both
    // deal with the end of the same segment.
    if (!Call("LoopPointReachedEnterMaskInteractive", videoData, complete)) {
      Base::LoopPointReachedEnterMaskInteractive(videoData, complete);
    }
  }
  void LoopPointReachedEnterBigInteractive(Segment videoData, Action<> complete) override {
    if (!Call("LoopPointReachedEnterBigInteractive", videoData, complete)) {
      Base::LoopPointReachedEnterBigInteractive(videoData, complete);
    }
  }
  void LoopPointReachedVideo(Segment videoData) override {
    if (!Call("LoopPointReachedVideo", videoData)) Base::LoopPointReachedVideo(videoData);
  }
  void StoryExitGameVideo() override {
    if (!Call("StoryExitGameVideo")) Base::StoryExitGameVideo();
  }
  void StoryExitGameMaskGame() override {
    if (!Call("StoryExitGameMaskGame")) Base::StoryExitGameMaskGame();
  }
  void StoryExitGameSmalleInter() override {
    if (!Call("StoryExitGameSmalleInter")) Base::StoryExitGameSmalleInter();
  }
  void StoryExitGameBigInter() override {
    if (!Call("StoryExitGameBigInter")) Base::StoryExitGameBigInter();
  }
  void StoryCompleted() override {
    if (!Call("StoryCompleted")) Base::StoryCompleted();
  }
};

class InteractiveAdaptor : public Hot::ComponentAdaptor<MaskStoryInteractiveBase> {
 public:
  void OnEnableInteractive() override {
    if (!Call("OnEnableInteractive")) MaskStoryInteractiveBase::OnEnableInteractive();
  }
  void OnDisableInteractive() override {
    if (!Call("OnDisableInteractive")) MaskStoryInteractiveBase::OnDisableInteractive();
  }
};

// The base class calls its own virtual methods, and those calls arrive here again. If a game has
// only `ShowActive`, `Init(true)` runs `Base::Init`, which calls `ShowActive`, and so still
// reaches the game's method. `UpdateShow` leads to `ShowOngoing` in the same way.
class PictureAdaptor : public Hot::ComponentAdaptor<MaskSlideUIShowImage> {
 public:
  using Base = MaskSlideUIShowImage;
  void OnclickSound() override {
    if (!Call("OnclickSound")) Base::OnclickSound();
  }
  void Init(bool Complete) override {
    if (!Call("Init", Complete)) Base::Init(Complete);
  }
  void UpdateShow() override {
    if (!Call("UpdateShow")) Base::UpdateShow();
  }
  void ShowActive() override {
    if (!Call("ShowActive")) Base::ShowActive();
  }
  void ShowHide() override {
    if (!Call("ShowHide")) Base::ShowHide();
  }
  void ShowOngoing() override {
    if (!Call("ShowOngoing")) Base::ShowOngoing();
  }
};

class TransitionAdaptor : public Hot::ComponentAdaptor<TransictionBase> {
 public:
  // The method is found by this string, so its spelling must stay the same as in the classes of
  // the games.
  void CreatTransiction(Action<Ref<SceneObject>> CreatMask, Action<> Component) override {
    Ask("CreatTransiction", CreatMask, Component);
  }
  void DestoryTransiction(Action<> complete) override { Ask("DestoryTransiction", complete); }
  void StartShow(Action<> complete) override { Ask("StartShow", complete); }
};

class MicrophoneAdaptor : public Hot::ComponentAdaptor<MaskStoryMicFunctionBase> {
 public:
  void InitMicFunction() override { Ask("InitMicFunction"); }
  void CompleteVoiceRecognizer() override { Ask("CompleteVoiceRecognizer"); }
};

// A further base class needs both an adaptor above and an entry here, with the adaptor named
// first.
const Hot::CommonAdaptor adaptors[] = {
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<EventDealAdaptor, MaskStoryEventBaseDeal>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<EventDealOneAdaptor, MaskStoryEventDealOne>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<InteractiveAdaptor, MaskStoryInteractiveBase>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<PictureAdaptor, MaskSlideUIShowImage>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<TransitionAdaptor, TransictionBase>()),
    Hot::CommonAdaptor(Hot::AdaptorKind::Of<MicrophoneAdaptor, MaskStoryMicFunctionBase>())};

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
