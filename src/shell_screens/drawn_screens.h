#pragma once

#include "engine/scene/scene_object.h"
#include "shell/screens.h"

namespace Shell {

/// Draws them with the engine, on canvases above all of the app's own. They are the scene objects "Splash", "Toast" and
/// "ParentGate", whose keys are named after what stands on them: a script passes with "tap ParentGate/7".
class DrawnScreens : public IScreens {
 public:
  void ShowSplash() override;
  void HideSplash() override;
  void ShowToast(const Engine::Text& text) override;
  void AskParent(Engine::Action<bool> answered) override;

 private:
  Engine::Ref<Engine::SceneObject> _splash;
  Engine::Ref<Engine::SceneObject> _toast;
  Engine::Ref<Engine::SceneObject> _gate;
};

}  // namespace Shell
