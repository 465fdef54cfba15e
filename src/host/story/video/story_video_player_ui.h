#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/tweens/tween.h"
#include "engine/ui/canvas.h"
#include "host/story/common/mono_singleton.h"

namespace Lumora::Nimbra::Story {

class StoryProgressBar;

/// The buttons over a video story. A tap on the video shows them, and they fade out again after five seconds. Pause leads
/// to a panel with Play and Back.
///
/// A button takes a press only while no other one is being pressed.
class StoryVideoPlayerUI : public MonoSingleton<StoryVideoPlayerUI> {
  REFLECT()
 public:
  Engine::Ref<Engine::SceneObject> BackButton1;  ///< Leads back while a small game runs.
  Engine::Ref<Engine::SceneObject> PauseButton;
  Engine::Ref<Engine::SceneObject> ReenterButton;         ///< Leads into the big interaction once more.
  Engine::Ref<Engine::SceneObject> BackAndPlayContainer;  ///< The panel during a pause.
  Engine::Ref<Engine::SceneObject> PlayButton;
  Engine::Ref<Engine::SceneObject> BackButton2;   ///< Stands among the buttons, and during a pause in the panel.
  Engine::Ref<Engine::OpacityGroup> CanvasGroup;  ///< Holds the buttons that fade.

  Engine::Action<> BackAction;
  Engine::Action<> PlayAction;
  Engine::Action<> PauseAction;
  Engine::Action<> ReenterAction;
  Engine::Action<int32_t> EnterBigInteractiveAction;  ///< Called with the clip of the chosen interaction.

  bool IsSwitching = false;  ///< While this is true, buttons do nothing.
  PROPERTY Engine::Ref<Story::StoryProgressBar> StoryProgressBar() const { return _bar; }

  void Show();  ///< Shows the buttons for five seconds. When they are there already, they fade out.

  // What is shown with each part of the story:
  void VideoPlay();
  void EnterLittleInteractive();
  void EnterBigInteractive();
  void BigInteractiveBack();  ///< For games: offers the interaction once more.

 protected:
  void OnAwake() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override;
  void OnDestroying() override { StopFades(); }

 private:
  using Object = Engine::Ref<Engine::SceneObject>;
  static Engine::Routine HideAfter(Engine::Ref<StoryVideoPlayerUI> self, float seconds);

  void OnPress(const Object& button, void (StoryVideoPlayerUI::*action)());
  /// Lets something swell, and takes no other press meanwhile. Then comes `action`, or `givenUp` when the pulse was ended.
  void Pulse(const Object& what, Engine::Action<> action, Engine::Action<> givenUp = nullptr);
  void Back(const Object& button);
  void Pause();
  void Resume();
  void Reenter();
  void ChooseNode(Object node);

  void ShowButtons();
  void FadeOutIn(float seconds);
  void FadeOut();
  void StopFades();
  void SetAlpha(float alpha);
  void MoveInto(const Object& parent);  // the second Back button and the bar
  Object Group() const;
  Object Bar() const;
  void PlayClick() const;

  std::shared_ptr<Engine::AudioClip> _click;
  Engine::Ref<Story::StoryProgressBar> _bar;
  Engine::TweenPtr _fade;
  Engine::RoutinePtr _hideLater;
  bool _wasHidden = false;
  Object _pressed;
  bool _isPressing = false;
  Engine::Action<> _givenUp;
};

}  // namespace Lumora::Nimbra::Story
