/*
 * Carries out what a mask story does when a clip ends, at the back button and after the last
 * segment. Init hooks the handlers into the static actions of MaskStoryEvent, and MaskStoryManager
 * raises those for the end of a clip and of the story. An interaction may pass through a lesson's
 * intro or a covering transition before EnterLoadScene shows its scene, and `complete` is raised
 * on the way to prepare the next clip. The manager's Ininteraction keeps a second entry out, while
 * _entering marks the time until the scene is shown, when the back button still leaves the story.
 * Both ways out of the story end in Quit.
 */
#include "host/story/mask/mask_story_event_deal.h"

#include "engine/tweens/tween.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/product/analytics/analytics.h"
#include "host/services/log/log.h"
#include "host/services/temp_data/temp_data.h"
#include "host/story/common/story_audio.h"
#include "host/story/common/story_event.h"
#include "host/story/common/story_model.h"
#include "host/story/common/sub_scene.h"
#include "host/story/mask/lessons.h"
#include "host/story/mask/mask_story_event.h"
#include "host/story/mask/mask_story_manager.h"
#include "host/story/mask/mask_ui_story_manager.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/mask/raise.h"
#include "host/story/mask/story_plus_event_collect.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Pivra::TempData;
using Story::StoryAudio;
using Story::StoryEvent;
using Story::StoryModel;
using Segment = MaskStoryEventBaseDeal::Segment;

namespace {

constexpr const char* kStoryCompleted = "0811169E-25DC-6237-0A49-C6F7BEB4DEBF";

// Gives null unless the segment wants an intro, has an object for it and that object carries the
// component. Callers take null to mean that there is no intro.
Ref<ILessonsIntro> IntroOf(const MaskInteractiveParameter& segment) {
  if (!segment.IsUseLessonsJump || !segment.LessonsJumpObject) return nullptr;
  return segment.LessonsJumpObject->GetComponent<ILessonsIntro>();
}

Ref<TransictionBase> TransitionOf(const MaskInteractiveParameter& segment) {
  if (!segment.IsUseTransiction || !segment.TransictionObject) return nullptr;
  return segment.TransictionObject->GetComponent<TransictionBase>();
}

/// A jump to a segment leaves out its intro once.
void EndJump(MaskInteractiveParameter& segment) {
  if (segment.StartPauseIsJumpBool) segment.ResetIsJump();
}

/// The buttons for an interaction come a moment after its scene, unless it's over by then.
void ShowButtonsSoon(const Ref<Component>& owner) {
  const auto show = [] {
    // Both managers are looked up when the 0.3 seconds are over, not before, because the story may
    // have ended in the meantime.
    const auto story = Present<MaskStoryManager>();
    const auto ui = Present<MaskUIStoryManager>();
    if (story && story->Ininteraction && ui) ui->OnlyShowBackButtonAndLessons();
  };
  StoryBehaviourExtension::InvokeWaitForSeconds(owner, show, 0.3f);
}

// The member pointer picks the text to send: returnButtonValue for leaving the story,
// returnButtonValueInter for leaving an interaction. Nothing is sent unless returnButtonSend is
// set.
void ReportBack(Text MaskStoryManager::* value) {
  const auto story = MaskStoryManager::Ins();
  if (story->returnButtonSend) {
    StoryPlusEventCollect::Sends(story->returnButtonKey, story->StorySendTitle, (*story).*value);
  }
}
void ReportLeavingInteraction() { ReportBack(&MaskStoryManager::returnButtonValueInter); }

}  // namespace

void MaskStoryEventBaseDeal::Init() {
  using This = Ref<MaskStoryEventBaseDeal>;
  using Deal = MaskStoryEventBaseDeal;
  using Hub = MaskStoryEvent;
  // The functions are virtual, so the overrides of a derived class are what gets called. A second
  // Init would add the handlers again, and one clip's end would then be handled twice.
  Hub::LoopPointReachedVideoAction += {This(this), &Deal::LoopPointReachedVideo};
  Hub::LoopPointReachedEnterBigInteractiveAction += {This(this), &Deal::LoopPointReachedEnterBigInteractive};
  Hub::LoopPointReachedEnterMaskInteractiveAction += {This(this), &Deal::LoopPointReachedEnterMaskInteractive};
  Hub::StoryExitGameVideoAction += {This(this), &Deal::StoryExitGameVideo};
  Hub::StoryExitGameMaskGameAction = {This(this), &Deal::StoryExitGameMaskGame};
  Hub::StoryExitGameSmalleInterAction += {This(this), &Deal::StoryExitGameSmalleInter};
  Hub::StoryExitGameBigInterAction += {This(this), &Deal::StoryExitGameBigInter};
  Hub::StoryCompletedAction += {This(this), &Deal::StoryCompleted};
}

void MaskStoryEventDealOne::LoopPointReachedEnterMaskInteractive(Segment videoData, Action<> complete) {
  const Ref<MaskStoryManager> story = MaskStoryManager::Ins();
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  // The exchange sets the flag and tells its old value in one step, so a second call during the
  // same interaction changes nothing.
  if (std::exchange(story->Ininteraction, true)) return;
  ui->HideAllButton();
  MaskVideoManager::Ins()->PauseControlState = false;
  ui->EnterMaskInteractive(nullptr);

  const MaskInteractiveParameterPtr segment = videoData->MaskInteractiveParameter;
  const Ref<MaskStoryEventDealOne> self = this;
  // From here until the callback of EnterLoadScene empties it, IsInInteraction gives false for
  // this segment, although Ininteraction is already true.
  _entering = videoData;
  // With an intro, the music's end is handled before the intro begins. Without one, BgmStop waits
  // for the scene, so that the music can last through the loading.
  if (IntroOf(Given(segment))) {
    LoopPointReachedVideoEnterLessonsJump(videoData, [=] {
      story->EnterLoadScene(segment->MaskSceneName, [=] {
        self->_entering = nullptr;
        Raise(complete);
        ui->StopOnClikShow();
        ShowButtonsSoon(self);
      });
    });
  } else {
    ui->StopOnClikShow();
    story->EnterLoadScene(segment->MaskSceneName, [=] {
      self->_entering = nullptr;
      story->BgmStop(videoData);
      Raise(complete);
      ShowButtonsSoon(self);
    });
  }
  // Must come after the test for an intro above, so that a jump still leaves the intro out this
  // time.
  EndJump(*segment);
}

void MaskStoryEventDealOne::LoopPointReachedEnterBigInteractive(Segment videoData, Action<> complete) {
  const Ref<MaskStoryManager> story = MaskStoryManager::Ins();
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  if (std::exchange(story->Ininteraction, true)) return;
  MaskVideoManager::Ins()->PauseControlState = false;

  const MaskInteractiveParameterPtr segment = videoData->MaskInteractiveParameter;
  const Ref<MaskStoryEventDealOne> self = this;
  _entering = videoData;
  // Shared by the ways with and without a transition, and run once the scene is shown.
  const auto entered = [=] {
    self->_entering = nullptr;
    story->BgmStop(videoData);
    ui->OnlyShowBackButton();
    ui->StopOnClikShow();
    Raise(complete);
  };
  // An intro goes before a transition when a segment has both. Here the buttons are set and the
  // next clip is prepared before the loading, so the scene's callback only has to empty _entering.
  if (IntroOf(Given(segment))) {
    LoopPointReachedVideoEnterLessonsJump(videoData, [=] {
      ui->OnlyShowBackButton();
      ui->StopOnClikShow();
      Raise(complete);
      story->EnterLoadScene(segment->BigInteractiveName, [=] { self->_entering = nullptr; });
    });
  } else if (const Ref<TransictionBase> transition = TransitionOf(*segment)) {
    ui->HideAllButton();
    const Action<> uncover(story, &MaskStoryManager::Uncover);
    const auto load = [=] {
      if (PresentSegment() != videoData) return story->Uncover();  // the child has jumped elsewhere
      story->EnterLoadScene(segment->BigInteractiveName, [=] {
        entered();
        // The cover stays until the end of the frame in which the scene is shown, so that the
        // buttons and the scene are in place below it.
        StoryBehaviourExtension::InvokeWaitForEndOfFrame(self, uncover);
      });
    };
    story->Cover(transition, 0.3f, load);
  } else {
    ui->HideAllButton();
    story->EnterLoadScene(segment->BigInteractiveName, entered);
  }
  EndJump(*segment);
}

void MaskStoryEventDealOne::LoopPointReachedVideo(Segment videoData) {
  const Ref<MaskStoryManager> story = MaskStoryManager::Ins();
  const MaskInteractiveParameterPtr segment = videoData->MaskInteractiveParameter;
  if (IntroOf(Given(segment))) {
    LoopPointReachedVideoEnterLessonsJump(videoData, [story] { story->PlayNext(); });
  } else {
    story->PlayNext();
    // PlayNext has moved the story on by now, so the music is looked up by the clip that has ended
    // and not by the present one.
    story->BgmStop(videoData);
  }
  EndJump(*segment);
}

void MaskStoryEventDealOne::LoopPointReachedVideoEnterLessonsJump(Segment videoData, Action<> exitAction) {
  // Stands before the look at the intro, so the music's end is handled for segments without one as
  // well.
  MaskStoryManager::Ins()->BgmStop(videoData);
  const MaskInteractiveParameter& segment = Given(videoData->MaskInteractiveParameter);
  const Ref<ILessonsIntro> intro = IntroOf(segment);
  if (!intro) return Raise(exitAction);
  const Action<> exit = [videoData, exitAction] {
    if (PresentSegment() == videoData) Raise(exitAction);  // the child may have jumped elsewhere
  };
  try {
    if (MaskUIStoryManager::Ins()->OnclickImage) {
      intro->Enter(segment.ClickLessonsJumpKey, segment.ClickLessonsJumpValue, segment.ClickLessonsJumpMaidian, exit);
    } else {
      intro->Enter(segment.EnterLessonsJumpKey, segment.EnterLessonsJumpValue, segment.EnterLessonsJumpMaidian, exit);
    }
  } catch (...) {
    Pivra::Log::Exception();  // the scene may lack one of its many objects
    // An intro that throws counts as none, and the story goes on to the interaction or the next
    // clip instead of waiting for an exit that may not come.
    Raise(exitAction);
  }
}

// For a press that is meant for the story itself. Quit(false) stores that the story wasn't
// completed, in contrast to StoryCompleted.
void MaskStoryEventDealOne::LeaveStory() {
  StoryAudio::DestroyAllAudio(Story::AudioType::Null);
  MaskUIStoryManager::Ins()->FirstExitGame = true;
  ReportBack(&MaskStoryManager::returnButtonValue);
  Quit(false);
}

/// A press that began during the clip may end when its interaction is already on the way. It is meant for the story then.
bool MaskStoryEventDealOne::IsInInteraction() const {
  // While the present segment's scene is loading, Ininteraction is true and _entering is that
  // segment, so the result is false. Once the scene is shown, _entering is null and the result is
  // true. An _entering left from another segment has no effect.
  return MaskStoryManager::Ins()->Ininteraction && !(_entering && _entering == PresentSegment());
}

void MaskStoryEventDealOne::StoryExitGameVideo() { LeaveStory(); }
void MaskStoryEventDealOne::StoryExitGameMaskGame() {
  Tweens::AbandonAll();
  if (!IsInInteraction()) return LeaveStory();
  ReportLeavingInteraction();
  // Zero seconds make the manager unload the scene at once, and end the interaction only when it
  // is gone.
  MaskStoryEvent::MaskInteractiveBack(0);
}
void MaskStoryEventDealOne::StoryExitGameSmalleInter() {
  Tweens::AbandonAll();
  if (!IsInInteraction()) return LeaveStory();
  StoryEvent::LittleInteractiveComplete();
  ReportLeavingInteraction();
}
void MaskStoryEventDealOne::StoryExitGameBigInter() {
  Tweens::AbandonAll();
  if (!IsInInteraction()) return LeaveStory();
  StoryEvent::BigInteractiveBack();
  ReportLeavingInteraction();
}

void MaskStoryEventDealOne::StoryCompleted() {
  Tweens::AbandonAll();
  // The key is the sub-app's ID with the text behind it, so the ID "12" gives "12故事完成". Without
  // saved data the story still ends, but nothing is recorded.
  if (const auto saved = StoryModel::Data()) saved->BoolValue()[StoryModel::GetSubAppID() + "故事完成"] = true;
  StoryAudio::DestroyAllAudio(Story::AudioType::Null);
  Product::Analytics::Talvane()->Event(kStoryCompleted, TempData::GetString("CurrentSubpackageType"),
                                       TempData::GetString("CurrentSubpackageID"), nullptr);
  Quit(true);
}

void MaskStoryEventDealOne::Quit(bool complete) {
  // A second call while the story is being left does nothing. The flag then takes the result of
  // LeaveSubApp, so after a false one a further press can try again.
  if (std::exchange(_isLeaving, true)) return;
  if (complete) Pivra::Cast::Default()->Query("vzn/subpackageComplete", StoryModel::GetSubAppID());
  TempData::SetBool(StoryModel::COMPLETE_STATE, complete, true);
  _isLeaving = Story::LeaveSubApp();
}

}  // namespace Lumora::Nimbra::StoryPlus
