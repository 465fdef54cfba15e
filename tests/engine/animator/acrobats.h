/*
 * Gives the tests components that clips can move and call, and a behaviour that logs states. Lamp
 * offers curves several kinds of fields and properties, Listener takes the events of clips, and
 * Diary notes when states and machines are entered and left. Each note ends in a semicolon, so a
 * test can compare a whole sequence as one text.
 */
#pragma once

#include "engine/animator/animator.h"
#include "engine/math/color.h"

/// What the tests' animators move and tell.
namespace Acrobats {

using Engine::Text;

class Lamp : public Engine::Component {
  REFLECT()
 public:
  int32_t watts = 10;
  Engine::Color color = {1, 1, 1, 1};
  std::vector<float> dimmers;
  Engine::Array<float> bulbs{1, 1};

  PROPERTY float Height() const { return _height; }
  void SetHeight(float height) {
    // Throws before the assignment, so a refused height leaves the old one.
    if (height > 100) throw Engine::ArgumentOutOfRangeException("height");
    _height = height;
  }
  HIDDEN float Warmth() const { return m_Warmth; }

 private:
  float _height = 1;
  MARK(Stored) float m_Warmth = 1;
};

/// Notes what it is called with.
class Listener : public Engine::Component {
  REFLECT()
 public:
  void Step(int32_t foot) { heard += fmt::format("step {};", foot); }
  void Say(const Text& words) { heard += fmt::format("say {};", words); }
  void Land() { heard += "land;"; }
  HIDDEN std::string heard;
};

class Diary : public Engine::StateBehaviour {
  REFLECT()
 public:
  Text name = "";
  HIDDEN std::string log;
  HIDDEN std::function<void()> whenEntered;

  void OnStateEnter(Engine::Ref<Engine::Animator>, const Engine::AnimatorStateInfo& state, int32_t) override {
    log += fmt::format("enter {} at {};", NameOf(state.fullPathHash), state.normalizedTime);
    // Comes after the note, because the function may destroy the animator.
    if (whenEntered) whenEntered();
  }
  void OnStateExit(Engine::Ref<Engine::Animator>, const Engine::AnimatorStateInfo& state, int32_t) override {
    log += fmt::format("exit {};", NameOf(state.fullPathHash));
  }
  void OnStateMachineEnter(Engine::Ref<Engine::Animator>, int32_t pathHash) override {
    log += fmt::format("enter {};", NameOf(pathHash));
  }
  void OnStateMachineExit(Engine::Ref<Engine::Animator>, int32_t pathHash) override {
    log += fmt::format("exit {};", NameOf(pathHash));
  }

  static std::string_view NameOf(int32_t hash) {
    // A hash can't be turned back, so the known paths are tried. A new state needs its path here,
    // or it is logged as "?".
    for (std::string_view path : {"Body.Stand", "Body.Tricks", "Body.Tricks.Jump"}) {
      if (Engine::Animator::Hash(path) == hash) return path;
    }
    return "?";
  }
};

}  // namespace Acrobats
