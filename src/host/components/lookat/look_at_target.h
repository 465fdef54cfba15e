#pragma once

#include "host/gameplay/lookat/looker.h"

namespace App::Main::GameComponent {

/// Turns its pivot towards a target or a finger, ever slower the closer it gets, while that is in view.
///
///     {"type": "App.Main.GameComponent.LookAtTarget", "Pivot": "#Owl/Head", "LookMode": "Screen",
///      "MouseCamera": "#Camera", "Look": true}
class LookAtTarget : public Lumora::GamePlay::Looker<LookAtTarget> {
  REFLECT()
 public:
  enum class LookType { Object, Screen };

  Engine::Ref<Engine::Transform> Pivot;  ///< What is turned.
  MARK(EnumName("观察模式", "从物体", "从相机")) LookType LookMode = LookType::Object;
  Engine::Ref<Engine::Transform> Target;
  Engine::Ref<Engine::Camera> MouseCamera;
  float CameraDepth = 5;  ///< How far before the camera the finger counts.
  float Weight = 1;       ///< Which part of each turn is made.
  bool Look = false;
  /// The pivot's z axis as seen from its face, which looks along z with y upwards. For a face on the pivot's x axis this is
  /// (-1, 0, 0), for one on -x it is (1, 0, 0).
  Engine::Vector3 VirtualForward = {0, 0, 1};
  Engine::Vector3 VirtualUp = {0, 1, 0};  ///< The pivot's y axis as seen from its face.
  float MaxHorizontalAngle = 60;  ///< How far the view reaches to each side, in degrees. Less than 15 counts as 15.
  float MaxVerticalAngle = 60;
  float MaxDistance = 10;
  float RotateSpeed = 30;       ///< Which part of the way it turns in a second.
  bool AutoRotateBack = false;  ///< Goes back to rest when the target isn't in view.
  Lumora::GamePlay::UpdateMode Mode = Lumora::GamePlay::UpdateMode::Late;
  /// The object follows the target this many turns late.
  PROPERTY int32_t DelayFrame() const { return _delayFrame; }
  void SetDelayFrame(int32_t value) { _delayFrame = _frameCount = std::max(0, value); }
  bool ShowGizmos = false;  ///< Whether an editor shows its axes.

  PROPERTY bool InView() const { return _inView; }  ///< Whether it saw the target at its last turn.
  PROPERTY Engine::Quaternion ObjectToVirtual() const { return _objectToVirtual; }
  Engine::Matrix4x4 GetObjectToVirtual() const;
  /// Takes the pivot's present rotation for that at rest. Call it after a change of the axes, and when the component got
  /// its settings after its start.
  void OnDataModify();
  HIDDEN void Rotate(float deltaTime);

 protected:
  void OnStart() override;

 private:
  MARK(Stored) int32_t _delayFrame = 0;
  HIDDEN bool _inView = false;
  HIDDEN Engine::Quaternion _objectToVirtual = {0, 0, 0, 0};
  HIDDEN Engine::Quaternion _initRotation = {0, 0, 0, 0};
  HIDDEN Engine::Quaternion _invInitRotation = {0, 0, 0, 0};
};

}  // namespace App::Main::GameComponent
