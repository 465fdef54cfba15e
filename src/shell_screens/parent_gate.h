#pragma once

#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/label.h"

namespace Shell {

/// Asks for a sum, which has to be typed on its keys. Only the right one passes; a wrong one, the key "Close" and an end
/// from outside don't. After each wrong sum the next gate waits longer before it takes an answer, so that guessing is no
/// way through. The device's back key closes the gate, and the app behind it hears of no touch and no key.
class ParentGate : public Engine::Component {
 public:
  /// `answered` is called once.
  static Engine::Ref<Engine::SceneObject> Open(Engine::Action<bool> answered);

 protected:
  void OnCreate() override;
  void OnUpdate() override { ShowTyped(); }
  void OnDestroy() override { Answer(false); }

 private:
  void AddKey(const char* name, Engine::Vector2 place);
  void Touch(Engine::Vector2 place);
  void Press(const Engine::Text& key);
  void Answer(bool isRight);
  void ShowTyped();

  int32_t _sum = 0;
  std::string _typed;
  Engine::Ref<Engine::Label> _shown;
  std::vector<Engine::Ref<Engine::Image>> _keys;
  Engine::Action<bool> _answered;
};

}  // namespace Shell
