#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/drawing/camera.h"
#include "host/interaction/gestures/drag_event_3d.h"

namespace Lumora::Nimbra::Story {

/// Base of the small games that run over a looping clip. `Complete` ends the game, and leads on to the next clip. A game of
/// your own derives from `Component` and calls `StoryEvent.LittleInteractiveComplete()`.
///
/// While the child does nothing, a voice repeats what is to be done.
class LittleInteractivBase : public Engine::Component {
  REFLECT()
 public:
  virtual void Complete();

  Engine::Text TipVoiceKey;  ///< Empty when there is no voice.

 protected:
  /// Says the tip after so many seconds, and again and again with such pauses. Without a voice the tip takes `silence`.
  HIDDEN void BeginTips(float first, float pause, float silence, Engine::Action<> onTip = nullptr);
};

/// Waits for a tap.
class ClickInteractive : public LittleInteractivBase {
  REFLECT()
 public:
  Engine::Ref<Engine::SceneObject> ClickEffect;  ///< Shows where to tap. The game uses a copy.
  std::shared_ptr<Engine::AudioClip> ClickSound;

 protected:
  void OnStart() override;
};

/// Waits until a thing has been dragged to its place. The thing needs a collider, and the camera a `WorldRaycaster`.
class DragInteractive : public LittleInteractivBase {
  REFLECT()
 public:
  Engine::Ref<Engine::Camera> Camera;
  Engine::Ref<Engine::SceneObject> Prop;  ///< What is dragged.
  Engine::Ref<Engine::SceneObject> Hit;   ///< Where it belongs. Only its collider counts, its mesh is hidden.
  std::shared_ptr<Engine::AudioClip> MoveSound;
  std::shared_ptr<Engine::AudioClip> ClickSound;

 protected:
  void OnStart() override;

 private:
  using Drag = Engine::Ref<Interaction::DragEvent3D>;
  void Begin();
  void OnGrab(Drag drag);
  void OnRelease(Drag drag);
  Engine::Vector3 _origin;
  bool _isHeld = false;
};

/// Waits until a finger has rubbed far enough, and is lifted.
class TouchInteractive : public LittleInteractivBase {
  REFLECT()
 public:
  Engine::Ref<Engine::Transform> FollowEffect;  ///< Particles that go with the finger.
  Engine::Ref<Engine::SceneObject> FingerTip;   ///< Shows what to do, until the child does it.
  Engine::Ref<Engine::Camera> Camera;
  float Disctance = 0;       ///< How far is still to be rubbed, in pixels of the screen.
  bool IsAreaLimit = false;  ///< Whether only rubbing over `Area` counts.
  Engine::Ref<Engine::SceneObject> Area;

 protected:
  void OnStart() override;
  void OnUpdate() override;

 private:
  void Rub(const Engine::Vector2& finger);
  void Lift();
  void ShowEffect(bool shows);
  Engine::Plane _plane;  // on which the particles move
  Engine::Vector2 _last;
  bool _isPressed = false;
  bool _isComplete = false;
  bool _showsEffect = false;
};

}  // namespace Lumora::Nimbra::Story
