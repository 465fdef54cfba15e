#pragma once

#include "engine/animator/animator.h"
#include "engine/scene/designer_event.h"
#include "engine/ui/ui_transform.h"

namespace Lumora::Nimbra::StoryPlus {

class MaskStoryMicophone;

/// The picture of a microphone, which slides up while the child speaks.
class ShowMicophoneData {
  REFLECT()
 public:
  Engine::Ref<Engine::SceneObject> Mic;
  Engine::Ref<Engine::SceneObject> MicVolume;
  Engine::Ref<Engine::Animator> MicAnimator;  ///< Runs while the child speaks.
  float MicEndUiPosY = 0;                     ///< The height of the picture meanwhile.
  float MicStartUiPosY = 0;                   ///< Its height afterwards.
};

/// Recognises what the child says. When it has finished, it raises the microphone's `MicCompleteEvent` and ends the small
/// interaction.
class MaskStoryMicFunctionBase : public Engine::Component {
  REFLECT()
 public:
  MARK(Unsaved) Engine::Ref<MaskStoryMicophone> maskStoryMicophone;  ///< To which it belongs.
  virtual void InitMicFunction() = 0;                                ///< Begins.
  virtual void CompleteVoiceRecognizer() = 0;                        ///< Ends.
};

/// A small interaction in which the child speaks. The scene binds `MicStarFun` to the first event and `MicCompleteFun` to the
/// second.
class MaskStoryMicophone : public Engine::Component {
  REFLECT()
 public:
  std::shared_ptr<ShowMicophoneData> _showMicophoneData = std::make_shared<ShowMicophoneData>();
  Engine::Ref<MaskStoryMicFunctionBase> maskStoryMicFunctionBase;
  Engine::Action<> updateAc;  ///< Called every frame.
  std::shared_ptr<Engine::DesignerEvent> MicStartEvent = std::make_shared<Engine::DesignerEvent>();
  std::shared_ptr<Engine::DesignerEvent> MicCompleteEvent = std::make_shared<Engine::DesignerEvent>();

  void MicStarFun();      ///< Lets the picture slide up.
  void MicCompleteFun();  ///< Lets it slide down.
  void Complete();

 protected:
  void OnStart() override;
  void OnUpdate() override;

 private:
  void Slide(float height) const;
};

/// Only acts as if it listened: it lets some time pass.
class MaskStoryMicUnRealFunction : public MaskStoryMicFunctionBase {
  REFLECT()
 public:
  float waitTime = 5;          ///< In seconds.
  float timeFrequency = 0.1f;  ///< The seconds from one look at the time to the next.
  void InitMicFunction() override;
  void CompleteVoiceRecognizer() override;

 private:
  static Engine::Routine Listen(Engine::Ref<MaskStoryMicUnRealFunction> self);
  float waitreckontime = 0;
};

/// Switches its object off when another audio listener is active as well, as it is when an interaction lies over a story.
class MaskAudioListence : public Engine::Component {
  REFLECT()
 protected:
  void OnStart() override;
};

}  // namespace Lumora::Nimbra::StoryPlus
