#pragma once

#include "engine/animator/animator.h"
#include "engine/scene/scene_object.h"

namespace App::Main {

/// Stands beside an animator and hears the events of its clips. `AnimatorExtension` adds it, and gives it actions to call.
/// A designer's event may also call its method `Play` with a text, to show an effect:
///
///     {"type": "AnimationClip", "name": "jump", "length": 0.5, "events": [
///       {"functionName": "Play", "time": 0.5, "stringParameter": "path=effects/dust&node=Foot&pos=left"}]}
///
/// When it ends, it removes all events of the clips that it was added for, also those of others.
class AnimationEventListener : public Engine::Component {
  REFLECT()
 public:
  using Text = Engine::Text;
  // The parts of the text for `Play`.
  static constexpr const char* POS = "pos";       ///< A place of the effect's `EffectIdentity`.
  static constexpr const char* NODE = "node";     ///< The object below this one where the effect goes.
  static constexpr const char* AB_PATH = "path";  ///< The effect's address.

  /// After how many calls the listener removes itself. Below 1 it stays.
  MARK(Unsaved) PROPERTY int32_t Times = 0;
  MARK(Unsaved) const std::shared_ptr<std::vector<Text>> ClipNames = std::make_shared<std::vector<Text>>();

  // These keep an action for `DoAction`, and give its number.
  int32_t AddAction(const Text& clipName, Engine::Action<> action);
  int32_t AddStringAction(const Text& clipName, const Text& stringParameter, Engine::Action<Text> stringAction);
  void DoAction(int32_t index);  ///< Calls an action. The events of the clips call this.
  void CheckTimes();             ///< Counts a call.
  void Once() { Times = 1; }     ///< Has the listener remove itself after the next call.

  void RemoveEvent(const Text& clipName);
  void RemoveAllEvent();

  void Play(const Text& args);
  /// Reads "key=value&key=value".
  static Engine::Dictionary<Text, Text> ParseArgs(const Text& args);
  /// The object right below this one with exactly this name, or none.
  Engine::Ref<Engine::Transform> FindChildNode(const Text& name) const;

 protected:
  void OnCreate() override;
  void OnDestroy() override;

 private:
  struct ActionOptions {
    int32_t Index;
    Text ClipName;
    Text StringParameter;
    Engine::Action<> Action;
    Engine::Action<Text> StringAction;
  };
  HIDDEN void RemoveEventsOf(const Text& clipName);

  HIDDEN int32_t _index = 0;
  // Its clips are still needed when it is destroyed together with this.
  HIDDEN std::shared_ptr<const Engine::Animator> _animator;
  HIDDEN std::vector<ActionOptions> _actionOptions;
};

}  // namespace App::Main
