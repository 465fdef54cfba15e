#pragma once

#include "host/services/scene/scene.h"
#include "host/story/common/mono_singleton.h"
#include "host/story/mask/mask_story_event_deal.h"
#include "host/story/mask/transiction_base.h"

namespace Lumora::Nimbra::Story {
class SubScene;
}

namespace Lumora::Nimbra::StoryPlus {

/// The scene of an interaction.
class PreloadSceneData {
  REFLECT()
 public:
  PreloadSceneData(const Engine::Text& sceneName, InteractiveType interactiveType,
                   InteractiveLoadState interactiveLoadState);

  StoryPlus::InteractiveType InteractiveType;
  StoryPlus::InteractiveLoadState InteractiveLoadState;
  Engine::Text SceneName;
  Pivra::Res::ISceneResPtr PreloadHandle;
  /// The interaction's scene, from the begin of its loading until it is left.
  HIDDEN std::shared_ptr<Story::SubScene> scene;
  HIDDEN bool isLeaving = false;  ///< Whether the child has left it, and it is still visible.
};
using PreloadSceneDataPtr = std::shared_ptr<PreloadSceneData>;

/// Tells a story of clips and interactions. It stands in the story's scene, beside a `MaskVideoManager`, a
/// `MaskUIStoryManager` and a `MaskStoryBgmManager`, and has the list of segments:
///
///     {"type": "Lumora.Nimbra.StoryPlus.MaskStoryManager", "InteractiveParameters": [
///       {"VideoName": "wood.mp4", "VideoLenth": 6},
///       {"VideoName": "bear.mp4", "VideoLenth": 8, "InteractiveType": "遮罩互动", "MaskSceneName": "scenes/honey.scene"}]}
///
/// `docs/stories.md` shows a whole one.
class MaskStoryManager : public MonoSingleton<MaskStoryManager> {
  REFLECT()
 public:
  using Segment = Engine::Ref<VideoData>;

  std::vector<MaskInteractiveParameterPtr> InteractiveParameters;
  bool Show = true;
  MARK(Unsaved) std::vector<PreloadSceneDataPtr> PreloadSceneDatasList;  ///< One for each mask and big interaction.

  // Analytics events of the buttons. `returnButtonValue` is sent when the child leaves the story, and
  // `returnButtonValueInter` when it leaves an interaction.
  bool returnButtonSend = false;
  bool PlayButtonSend = false;
  bool PauseButtonSend = false;
  Engine::Text returnButtonKey;
  Engine::Text returnButtonValue;
  Engine::Text returnButtonValueInter;
  Engine::Text PlayButtonKey;
  Engine::Text PlayButtonValue;
  Engine::Text PauseButtonKey;
  Engine::Text PauseButtonValue;
  // Events that count how often the story was begun and completed on this device.
  bool EnterStorySend = false;
  Engine::Text EnterStorySendKey;
  bool CompleteSend = false;
  Engine::Text CompleteSendKey;
  Engine::Text StorySendTitle;  ///< The first value of all the story's events.

  MARK(Unsaved) bool Ininteraction = false;  ///< Whether an interaction is running.
  /// Decides what happens at the end of a clip. Without one, the story makes a `MaskStoryEventDealOne`.
  Engine::Ref<StoryPlus::MaskStoryEventBaseDeal> MaskStoryEventBaseDeal;
  inline static Engine::Text SubAppID;

  /// Goes on to the next segment. After the last one, the story is completed.
  void PlayNext(Engine::Action<> complete = nullptr);

  /// Shows the scene of an interaction over the story, and then calls `complete`. What can't be shown is logged, and the
  /// story goes on to the next segment.
  void EnterLoadScene(const Engine::Text& sceneName, Engine::Action<> complete = nullptr);
  /// Removes it, and then calls `complete`. Nothing happens when the scene isn't shown.
  void UnloadScene(const Engine::Text& sceneName, Engine::Action<> complete = nullptr);
  /// Leaves a scene in any state: one that is still being loaded is left when it is loaded, and when there is no scene
  /// `then` is called at once.
  HIDDEN void LeaveScene(const Engine::Text& sceneName, Engine::Action<> then);

  /// Covers the screen on the way to a big interaction or back, and calls `then` so many seconds later. A transition that
  /// fails is left out. The cover goes with the story at the latest.
  HIDDEN void Cover(const Engine::Ref<TransictionBase>& transition, float seconds, Engine::Action<> then);
  HIDDEN void Uncover();

  // What the player of videos tells.
  void Started(Segment videoData);
  void NextVideoPlay(Segment videoData);
  void LoopPointReached(Segment videoData, Engine::Action<> complete = nullptr);
  void NextVideoPlayPrepare(Segment videoData);  ///< Begins the segment's small interaction, if it has one.
  void PlayVideoPrepareLittleInteractiveAction(Segment videoData);

  void BgmPlay(Segment videoData);
  void BgmStop(Segment videoData);

  // What the interactions tell.
  void ReceiveMaskInteractiveBack(float time);
  void ReceiveBigInteractiveBack();
  HIDDEN void EndSmallInteraction();  ///< Ends the interaction without going on to the next segment.

  // The counter that is shown while a scene is loaded.
  void StartLoadNumber();
  void StopLoadNumber() { StartLoad = false; }

 protected:
  void OnStart() override;
  void OnDestroying() override;

 private:
  using ThisRef = Engine::Ref<MaskStoryManager>;

  void Begin();
  void AddSegment(const MaskInteractiveParameterPtr& segment, std::vector<MaskVideoParameterPtr>& all);
  static Engine::Text CountUp(std::string_view what);
  void ReceiveLittleInteractiveComplete();
  PreloadSceneDataPtr Find(const Engine::Text& sceneName) const;
  bool BeginLeaving(const Engine::Text& sceneName);
  MaskInteractiveParameterPtr SaveAsDone(Engine::Text MaskInteractiveParameter::* name) const;
  static Engine::Task<> ShowScene(ThisRef self, PreloadSceneDataPtr entry,
                                  Pivra::Scene::ISwitchSceneAnimationPtr animation);
  static Engine::Routine EnterWhenLeft(ThisRef self, PreloadSceneDataPtr entry, Engine::Action<> complete);
  static Engine::Task<> Unload(PreloadSceneDataPtr entry, Engine::Action<> complete);
  static Engine::Routine CountLoading(ThisRef self);

  Engine::Text _interactiveSceneName;
  bool StartLoad = false;
  Engine::Ref<Engine::SceneObject> _cover;
};

}  // namespace Lumora::Nimbra::StoryPlus
