/*
 * Runs a mask story from its first clip to its last. Begin turns the segments into clip parameters
 * and scene entries and hands the clips to MaskVideoManager; the end of a clip arrives at
 * LoopPointReached, which goes by the segment's kind. Scenes are entered through EnterLoadScene
 * and left through the Receive functions, which lead back to PlayNext. These steps share
 * Ininteraction, the name of the scene entered last, and the entries in PreloadSceneDatasList,
 * whose state goes from Notloaded to PreloadComplete and back. A scene that fails to load or
 * unload is logged, and the story goes on.
 */
#include "host/story/mask/mask_story_manager.h"

#include "engine/core/guarded.h"
#include "engine/core/numbers.h"
#include "engine/tweens/tween.h"
#include "host/services/log/log.h"
#include "host/story/common/story_audio.h"
#include "host/story/common/story_event.h"
#include "host/story/common/story_model.h"
#include "host/story/common/sub_scene.h"
#include "host/story/mask/mask_story_bgm_manager.h"
#include "host/story/mask/mask_story_event.h"
#include "host/story/mask/mask_story_interactive_base.h"
#include "host/story/mask/mask_ui_story_manager.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/mask/raise.h"
#include "host/story/mask/story_plus_event_collect.h"
#include "host/story/mask/story_trans_animation.h"
#include "host/story/tasks/coroutine_hosts.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Pivra::Log;
using Story::StoryEvent;
using Story::StoryModel;
using Story::SubScene;

namespace {

// Gives null when the segment, its object or the component is missing. Callers then skip the
// notification, so a small interaction can do without a component.
Ref<MaskStoryInteractiveBase> SmallInteractionOf(const Ref<VideoData>& segment) {
  const Ref<SceneObject> object = segment ? Given(segment->MaskInteractiveParameter).LittleInteractive : nullptr;
  return object ? object->GetComponent<MaskStoryInteractiveBase>() : nullptr;
}

}  // namespace

PreloadSceneData::PreloadSceneData(const Text& sceneName, StoryPlus::InteractiveType interactiveType,
                                   StoryPlus::InteractiveLoadState interactiveLoadState)
    : InteractiveType(interactiveType), InteractiveLoadState(interactiveLoadState), SceneName(sceneName) {}

void MaskStoryManager::OnStart() {
  SubAppID = StoryModel::GetSubAppID();
  StoryModel::ButtonState = true;
  CrossSceneCorotineManage::Ins();  // now, or else the story's tasks would end with the scene of an interaction
  if (!MaskStoryEventBaseDeal) MaskStoryEventBaseDeal = Owner()->AddComponent<MaskStoryEventDealOne>();
  MaskStoryEventBaseDeal->Init();

  const auto& caster = StoryEvent::StoryCaster();
  const ThisRef self = this;
  caster->Add(
      StoryEvent::LITTLE_INTERACTIVE_COMPLETE, Action<>(self, &MaskStoryManager::ReceiveLittleInteractiveComplete));
  caster->Add(StoryEvent::BIG_INTERACTIVE_BACK, Action<>(self, &MaskStoryManager::ReceiveBigInteractiveBack));
  caster->Add(MaskStoryEvent::MASK_INTERACTIVE_BACK,
              Action<Value>([self](const Value& time) { self->ReceiveMaskInteractiveBack(time.As<float>()); }));
  // The segments are read at the end of the frame, so that objects which start in the same frame
  // are ready before the clips are set up.
  StoryBehaviourExtension::InvokeWaitForEndOfFrame(this, {self, &MaskStoryManager::Begin});
}

void MaskStoryManager::OnDestroying() {
  MaskStoryEvent::CleanAction();
  for (const char* message : {StoryEvent::LITTLE_INTERACTIVE_COMPLETE, StoryEvent::BIG_INTERACTIVE_BACK,
                              MaskStoryEvent::MASK_INTERACTIVE_BACK})
    StoryEvent::StoryCaster()->Remove(message);
  Story::StoryAudio::RemoveChannels();
  // The story may end in the middle of a transition, while its cover is still up.
  Uncover();
}

void MaskStoryManager::Begin() {
  if (EnterStorySend) StoryPlusEventCollect::Sends(EnterStorySendKey, StorySendTitle, CountUp("进入数"));
  std::vector<MaskVideoParameterPtr> all;
  // AddSegment uses each segment without a test, so the empty places must go first.
  std::erase(InteractiveParameters, nullptr);
  for (const MaskInteractiveParameterPtr& segment : InteractiveParameters) AddSegment(segment, all);
  MaskVideoManager::Ins()->Init(all);
}

// Makes one clip parameter for each segment, in the order of the story. Mask and big interactions
// also get an entry, by whose scene name EnterLoadScene finds them later.
void MaskStoryManager::AddSegment(const MaskInteractiveParameterPtr& segment, std::vector<MaskVideoParameterPtr>& all) {
  const auto parameter = std::make_shared<MaskVideoParameter>();
  parameter->MaskInteractiveParameter = segment;
  parameter->VideoLenth = segment->VideoLenth;
  parameter->Url = StoryModel::GetVideoPath(segment->VideoName);
  all.push_back(parameter);

  const InteractiveType type = segment->InteractiveType;
  // A small interaction takes place during its own clip, which has to go on until the child has
  // finished.
  parameter->IsLoop = type == InteractiveType::小互动;
  if (type == InteractiveType::遮罩互动) {
    parameter->IsTrigger = true;
    if (segment->IsUseUrl) parameter->LoadLeveSceneUrl = segment->LoadLeveSceneUrl;
    else parameter->LoadLeveSceneName = segment->MaskSceneName;
  }
  if (type == InteractiveType::遮罩互动 || type == InteractiveType::大互动) {
    const Text& scene = type == InteractiveType::大互动 ? segment->BigInteractiveName : segment->MaskSceneName;
    // Two segments with the same scene make two entries. Find gives the first of them, so that one
    // holds the state for both.
    PreloadSceneDatasList.push_back(std::make_shared<PreloadSceneData>(scene, type, InteractiveLoadState::Notloaded));
    segment->ReadDataInitInteractivePersistence(SubAppID, scene);
  }
  // Looping clips have no fixed time and are left out. A video of 30 seconds, a small interaction
  // of 10 and a big one of 20 add up to 50.
  if (type != InteractiveType::小互动) MaskUIStoryManager::Ins()->VideoPlayAllTime += segment->VideoLenth;
}

/// Counts in what the game has saved. Analytics don't tell numbers above 15.
Text MaskStoryManager::CountUp(std::string_view what) {
  // Begins with this time as the first. A saved "7" is stored as "8" and gives "8"; a saved "15"
  // is stored as "16" but gives "15+", so the stored number keeps growing. Without saved data the
  // result is "1" each time.
  int32_t count = 1;
  if (const auto saved = StoryModel::Data()) {
    const auto entry = saved->StringValue()[SubAppID + what];
    try {
      if (const Text before = entry; !before.IsEmpty()) count = Numbers::ParseInt32(before) + 1;
    } catch (const Exception&) {
      // Whatever stands there is no number, so the count begins again.
    }
    entry = Text(fmt::to_string(count));
  }
  return count > 15 ? "15+" : fmt::to_string(count);
}

void MaskStoryManager::Started(Segment videoData) {
  // Emptied first, so that this action isn't raised again for a later clip.
  MaskVideoManager::Ins()->FirstVideoPlayAction = nullptr;
  MaskUIStoryManager::Ins()->StartOnClikShow();
  NextVideoPlay(videoData);
}
void MaskStoryManager::NextVideoPlay(Segment videoData) {
  NextVideoPlayPrepare(videoData);
  BgmPlay(videoData);
}

void MaskStoryManager::NextVideoPlayPrepare(Segment videoData) {
  // Only a small interaction begins together with its clip. The others begin when their clip ends.
  if (videoData->Is(InteractiveType::小互动)) PlayVideoPrepareLittleInteractiveAction(videoData);
}
void MaskStoryManager::PlayVideoPrepareLittleInteractiveAction(Segment videoData) {
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  // Must be set before the interaction is told. ReceiveLittleInteractiveComplete ignores messages
  // while the flag is false, so an interaction that finishes within OnEnableInteractive would
  // otherwise never end.
  Ininteraction = true;
  ui->OnlyShowBackButtonAndLessons();
  if (const auto interaction = SmallInteractionOf(videoData)) Guarded([&] { interaction->OnEnableInteractive(); });
  // PlayNext has already run in that case, and the steps below would act on the next clip.
  if (!Ininteraction) return;  // it was over at once
  ui->StopOnClickShowSmaller();
  MaskVideoManager::Ins()->PlaySmallerInteractPreloadNextVideo();
}

void MaskStoryManager::LoopPointReached(Segment videoData, Action<> complete) {
  // Each clip tells its end once, also when it runs in a loop.
  const Ref<MaskVideoManager> videos = MaskVideoManager::Ins();
  if (videoData->VideoPlayer) videoData->VideoPlayer->LoopPointReached -= {videos, &MaskVideoManager::LoopPointReached};
  switch (Given(videoData->MaskInteractiveParameter).InteractiveType) {
    // `complete` comes first here because the handler may call PlayNext at once, and the next clip
    // should be prepared by then. For interactions it is handed on, so that the handler chooses
    // the moment.
    case InteractiveType::播视频: Raise(complete); return Raise(MaskStoryEvent::LoopPointReachedVideoAction, videoData);
    case InteractiveType::遮罩互动:
      return Raise(MaskStoryEvent::LoopPointReachedEnterMaskInteractiveAction, videoData, complete);
    // The clip's end doesn't end a small interaction. That takes the message
    // LITTLE_INTERACTIVE_COMPLETE.
    case InteractiveType::小互动: return Raise(complete);
    case InteractiveType::大互动:
      return Raise(MaskStoryEvent::LoopPointReachedEnterBigInteractiveAction, videoData, complete);
  }
}

void MaskStoryManager::PlayNext(Action<> complete) {
  const Segment next = MaskVideoManager::Ins()->PlayNext(std::move(complete));
  // No next clip means that the last segment is over. The count of completions goes up only here
  // and only with CompleteSend set, so a story left halfway doesn't add to it.
  if (!next) {
    if (CompleteSend) StoryPlusEventCollect::Sends(CompleteSendKey, StorySendTitle, CountUp("完成数"));
    return Raise(MaskStoryEvent::StoryCompletedAction);
  }
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  if (next->Is(InteractiveType::小互动)) return ui->OnlyShowBackButtonAndLessons();
  ui->ShowAllButton();
  ui->StartOnClikShow();
  ui->HideSlideComplete();
}

void MaskStoryManager::BgmPlay(Segment videoData) { MaskStoryBgmManager::Ins()->VideoStart(videoData->Index); }
void MaskStoryManager::BgmStop(Segment videoData) { MaskStoryBgmManager::Ins()->VideoStop(videoData->Index); }

void MaskStoryManager::ReceiveLittleInteractiveComplete() {
  const Segment present = MaskVideoManager::Ins()->currentVideoData;
  if (!Ininteraction || !present || !present->Is(InteractiveType::小互动)) return;  // it was told twice
  // Must come before PlayNext, because it finds the interaction through the present clip, and
  // PlayNext moves that on.
  EndSmallInteraction();
  PlayNext();
}
void MaskStoryManager::EndSmallInteraction() {
  // Cleared before the interaction is told, so that a completion sent again from within
  // OnDisableInteractive is ignored.
  Ininteraction = false;
  const auto interaction = SmallInteractionOf(MaskVideoManager::Ins()->currentVideoData);
  if (interaction) Guarded([&] { interaction->OnDisableInteractive(); });
  MaskStoryBgmManager::Ins()->SmallerInteractComplete();
}

PreloadSceneDataPtr MaskStoryManager::Find(const Text& sceneName) const {
  const auto found = std::ranges::find_if(
      PreloadSceneDatasList, [&](const PreloadSceneDataPtr& each) { return each && each->SceneName == sceneName; });
  return found == PreloadSceneDatasList.end() ? nullptr : *found;
}

/// False when there is nothing to leave: the scene isn't there yet, or the child has left it already.
bool MaskStoryManager::BeginLeaving(const Text& sceneName) {
  const PreloadSceneDataPtr entry = Find(sceneName);
  if (!entry || !entry->scene) {  // a game may show an interaction in its own way
    const Segment present = PresentSegment();
    // The flag alone decides here, as there is no scene whose state could be asked. Small
    // interactions are excluded because they end by their own message.
    return Ininteraction && present && !present->Is(InteractiveType::小互动);
  }
  // The exchange runs only for a scene that is shown, so a press during the loading doesn't mark
  // the entry. The first press on a shown scene gives true, and a second finds isLeaving set and
  // gives false.
  return entry->InteractiveLoadState == InteractiveLoadState::PreloadComplete && !std::exchange(entry->isLeaving, true);
}

/// Gives the first segment whose interaction is the one that was entered last.
MaskInteractiveParameterPtr MaskStoryManager::SaveAsDone(Text MaskInteractiveParameter::* name) const {
  const bool isMask = name == &MaskInteractiveParameter::MaskSceneName;
  for (const Segment& each : MaskVideoManager::Ins()->VideoDataList) {
    const MaskInteractiveParameterPtr& segment = each->MaskInteractiveParameter;
    // The member pointer says which name to compare. For mask scenes the kind must fit too, so a
    // segment of another kind that happens to carry the same MaskSceneName is passed over.
    if (Given(segment).*name != _interactiveSceneName || (isMask && !each->Is(InteractiveType::遮罩互动))) continue;
    segment->UpdateInteractivePersistence(SubAppID, _interactiveSceneName);
    MaskUIStoryManager::Ins()->UpdateSlideShowImage(segment);
    return segment;
  }
  Log::Warning(fmt::format("No segment of the story has the interaction \"{}\".", _interactiveSceneName));
  return nullptr;
}

void MaskStoryManager::ReceiveMaskInteractiveBack(float time) {
  // A copy is needed because the story moves on before the scene is unloaded, and the next
  // EnterLoadScene overwrites the member.
  const Text scene = _interactiveSceneName;
  if (!BeginLeaving(scene)) return;
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  const Ref<MaskVideoManager> videos = MaskVideoManager::Ins();
  const ThisRef self = this;
  ui->MaskInteractiveBack();
  SaveAsDone(&MaskInteractiveParameter::MaskSceneName);
  // With 2 seconds, the next clip starts at once and the interaction counts as over, but the
  // buttons ignore clicks until the scene has been unloaded after that time. With 0, the unloading
  // begins at once, and Ininteraction stays true until it is done.
  if (time != 0) {
    ui->DisableAllButtonClick = true;
    PlayNext();
    ui->ShowAllButton();
    ui->HideSlideComplete();
    Ininteraction = false;
    const auto unload = [=] {
      if (!self || !ui || !videos) return;  // the story has been left
      self->LeaveScene(scene, [ui] {
        if (ui) ui->DisableAllButtonClick = false;
      });
      videos->PauseControlState = true;
    };
    DeLayWantToExtenSion::DelayToDo(time, unload, false);
  } else {
    PlayNext();
    LeaveScene(scene, [=] {
      if (!self || !ui || !videos) return;
      self->Ininteraction = false;
      videos->PauseControlState = true;
      ui->ShowAllButton();
      ui->HideSlideComplete();
    });
  }
}

void MaskStoryManager::ReceiveBigInteractiveBack() {
  const Text scene = _interactiveSceneName;
  if (!BeginLeaving(scene)) return;
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  const MaskInteractiveParameterPtr segment = SaveAsDone(&MaskInteractiveParameter::BigInteractiveName);
  MaskVideoManager::Ins()->PauseControlState = true;
  ui->HideAllButton();

  const ThisRef self = this;
  // Runs after the scene has been unloaded, which takes time, so the story may be gone by then.
  const auto goOn = [self] {
    if (!self) return;
    self->Ininteraction = false;
    Tweens::AbandonAll();
    self->PlayNext();
  };
  // The transition that covered the way in serves for the way out as well. Without a segment from
  // SaveAsDone, or without a transition, the story goes on as soon as the scene is left.
  const Ref<SceneObject> model = segment && segment->IsUseTransiction ? segment->TransictionObject : nullptr;
  const auto transition = model ? model->GetComponent<TransictionBase>() : nullptr;
  if (!transition) return LeaveScene(scene, goOn);

  // The next clip and the buttons are set up while the cover is still there, and only then is it
  // taken away.
  const auto uncover = [=] {
    if (!self || !ui) return;
    goOn();
    ui->ShowAllButton();
    ui->HideSlideComplete();
    self->Uncover();
  };
  // The scene stays for half a second after the cover is made, so that it doesn't vanish while the
  // cover is still appearing.
  Cover(transition, 0.5f, [=] { self->LeaveScene(scene, uncover); });
}

void MaskStoryManager::Cover(const Ref<TransictionBase>& transition, float seconds, Action<> then) {
  // There is one cover at a time. _cover is null from here until the transition hands over the new
  // one, and the handler below relies on that.
  Uncover();
  const auto wait = [=, self = ThisRef(this)](Ref<SceneObject> cover) {
    self->_cover = cover;
    StoryBehaviourExtension::InvokeWaitForSeconds(self, then, seconds);
  };
  try {
    transition->CreatTransiction(wait, nullptr);
  } catch (...) {
    Log::Exception();
    // A _cover that is set shows that `wait` was called, and it arranges for `then` itself;
    // calling it here too would run it twice. Without a cover, the story goes on uncovered.
    if (!_cover) then();
  }
}
void MaskStoryManager::Uncover() {
  // The member is emptied before the cover is destroyed, so a further call finds nothing to do.
  const Ref<SceneObject> cover = std::exchange(_cover, nullptr);
  const auto covering = cover ? cover->GetComponent<TransictionBase>() : nullptr;
  if (covering) covering->DestoryTransiction();
}

void MaskStoryManager::EnterLoadScene(const Text& sceneName, Action<> complete) {
  // Set even if the scene can't be loaded yet, because EnterWhenLeft checks it later to see
  // whether this scene is still wanted.
  _interactiveSceneName = sceneName;
  PreloadSceneDataPtr entry = Find(sceneName);
  if (!entry) {  // the game has changed the segment
    entry = std::make_shared<PreloadSceneData>(sceneName, InteractiveType::遮罩互动, InteractiveLoadState::Notloaded);
    PreloadSceneDatasList.push_back(entry);
  }
  // A scene that is still there isn't launched a second time. If it is on its way out, the request
  // waits until it is gone.
  if (entry->InteractiveLoadState != InteractiveLoadState::Notloaded) {
    if (entry->isLeaving) StartRoutine(EnterWhenLeft(this, entry, std::move(complete)));
    return;
  }
  // The scene keeps its animation, and the entry its scene.
  const auto isShown = [self = ThisRef(this), shown = std::weak_ptr(entry), complete] {
    // A strong pointer would close a ring from the entry over its scene, animation and callback
    // back to the entry, and none of them would be freed.
    const PreloadSceneDataPtr entry = shown.lock();
    // Only the first call finds Notloaded and moves the state on, so `complete` is raised once for
    // each loading even if the animation reports again.
    if (!self || !entry ||
        std::exchange(entry->InteractiveLoadState, InteractiveLoadState::PreloadComplete) !=
            InteractiveLoadState::Notloaded)
      return;
    // Ends the loop in CountLoading.
    self->StartLoad = false;
    Raise(complete);
  };
  const auto animation = std::make_shared<StoryTransAnimation>(isShown);
  // The mark from the last time has to go, or BeginLeaving would refuse to leave the scene when it
  // is entered again.
  entry->isLeaving = false;
  Forget(ShowScene(this, entry, animation));
}

/// Two segments may have the same scene, and the child may still see it from the first.
Routine MaskStoryManager::EnterWhenLeft(ThisRef self, PreloadSceneDataPtr entry, Action<> complete) {
  while (entry->InteractiveLoadState != InteractiveLoadState::Notloaded) co_yield nullptr;
  // The child may have moved on during the wait. The scene is loaded only if an interaction is
  // still wanted and this is still the scene asked for last.
  if (self->Ininteraction && self->_interactiveSceneName == entry->SceneName) {
    self->EnterLoadScene(entry->SceneName, std::move(complete));
  }
}

/// An interaction that can't be shown is passed over, as if the child had left it.
Task<> MaskStoryManager::ShowScene(ThisRef self, PreloadSceneDataPtr entry,
                                   Pivra::Scene::ISwitchSceneAnimationPtr animation) {
  std::shared_ptr<SubScene> scene;
  try {
    // The entry gets its scene before the loading is done. BeginLeaving then sees a scene that
    // isn't PreloadComplete and doesn't leave it yet.
    entry->scene = scene = SubScene::Launch(entry->SceneName, animation);
    co_await scene->Loading();
    co_return;
  } catch (...) {
    Log::Exception();
  }
  // If the entry holds another scene by now, or has given this one up, the failure no longer
  // concerns it. When Launch itself throws, `scene` is null and so is an unused entry's scene, and
  // the story goes on below.
  if (!self || entry->scene != scene) co_return;
  co_await animation->TargetPhaseComplete();  // unless that was called already, for what it has covered
  // Stands after the wait because the animation's callback can set PreloadComplete. The other way
  // round, the entry would count as shown without having a scene.
  entry->InteractiveLoadState = InteractiveLoadState::Notloaded;
  entry->scene = nullptr;
  MaskUIStoryManager::Ins()->MaskInteractiveBack();
  MaskVideoManager::Ins()->PauseControlState = true;
  self->Ininteraction = false;
  self->PlayNext();
}

// Does nothing, not even call `complete`, unless the scene is shown. LeaveScene differs in that
// its action also runs when there is no scene.
void MaskStoryManager::UnloadScene(const Text& sceneName, Action<> complete) {
  const PreloadSceneDataPtr entry = Find(sceneName);
  if (entry && entry->InteractiveLoadState == InteractiveLoadState::PreloadComplete) {
    Forget(Unload(entry, std::move(complete)));
  }
}
void MaskStoryManager::LeaveScene(const Text& sceneName, Action<> then) {
  const PreloadSceneDataPtr entry = Find(sceneName);
  if (entry && entry->scene) Forget(Unload(entry, std::move(then)));
  else Raise(std::move(then));
}

Task<> MaskStoryManager::Unload(PreloadSceneDataPtr entry, Action<> complete) {
  // The entry gives up its scene before the wait, so a second call has nothing to unload. Its
  // state changes only after the wait, which is what EnterWhenLeft looks for.
  const auto scene = std::exchange(entry->scene, nullptr);
  try {
    if (scene) co_await SubScene::Unload(scene);
  } catch (...) {
    Log::Exception();  // the story goes on all the same
  }
  entry->InteractiveLoadState = InteractiveLoadState::Notloaded;
  Raise(complete);
}

void MaskStoryManager::StartLoadNumber() {
  // Set before the routine starts, as its loop ends as soon as the flag is false.
  StartLoad = true;
  StartRoutine(CountLoading(this));
}

Routine MaskStoryManager::CountLoading(ThisRef self) {
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  ui->StartLoadNumber();
  // The number counts rounds and not real progress: 1, 2, 3 and so on up to 99, where it stays. A
  // loading that is over after three rounds shows 1, 2, 3 and then 99 for one more step.
  for (int32_t shown = 1; self->StartLoad; shown = std::min(shown + 1, 99)) {
    ui->UpdateLoadNumber(shown);
    co_yield nullptr;
  }
  ui->UpdateLoadNumber(99);
  co_yield nullptr;
  ui->StopLoadNumber();
}

}  // namespace Lumora::Nimbra::StoryPlus
