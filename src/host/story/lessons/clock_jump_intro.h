#pragma once

#include "host/story/lessons/jump_intro_base.h"

namespace Lumora::Nimbra::StoryPlus {

/// An alarm clock drops in, its hand spins, the title comes flying, and the lesson's marker flies to the panel. Each step
/// begins the next one.
class ClockJumpIntro : public JumpIntroBase {
  REFLECT()
 public:
  void EnterJumpIntro(const Engine::Text& key, const Engine::Text& value, bool send) override;
  void ExitJumpIntro() override {}
  void RotatePointer();
  void Hide();
  void ZitiShow();
  void ZitiHide();

 protected:
  /// How the two lessons differ.
  struct Variant {
    float pointerAngle;      ///< The hand turns so far, in degrees.
    float markerScale;       ///< The marker's size at the end of its flight.
    bool exitsBeforeFlight;  ///< Whether the story goes on before the flight begins, or right after.
    bool
        hidesCharactersToo;  ///< In other languages: whether the Chinese title is put away as well, which takes its time.
    bool switchesLightOff;  ///< Whether the light on the panel goes out at the end.
  };
  HIDDEN virtual const Variant& Differences() const = 0;
  HIDDEN virtual void TellPanel() = 0;  ///< Tells the panel that the lesson begins.

 private:
  using ThisRef = Engine::Ref<ClockJumpIntro>;
  using Step = void (ClockJumpIntro::*)();

  Engine::Action<> Then(Step next);     // unless the animation has begun anew meanwhile, or the story is elsewhere
  void Wait(float seconds, Step next);  // on the game clock
  void DropIn();
  void Spin();
  void StopRinging();
  void ShrinkClock();
  void HideCharacters();
  void FlyToPanel();
  void Finish();
  void GiveUp();

  Engine::Ref<VideoData> _segment;  // at whose end this began
  int32_t _run = 0;
};

/// Opens the first lesson, in which the child learns.
class LearnJumpIntro : public ClockJumpIntro {
  REFLECT()
 protected:
  HIDDEN const Variant& Differences() const override;
  HIDDEN void TellPanel() override;
};

/// Opens the second lesson, in which the child practises.
class PrecticeJumpIntro : public ClockJumpIntro {
  REFLECT()
 protected:
  HIDDEN const Variant& Differences() const override;
  HIDDEN void TellPanel() override;
};

}  // namespace Lumora::Nimbra::StoryPlus
