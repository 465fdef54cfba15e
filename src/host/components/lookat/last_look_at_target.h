#pragma once

#include "host/gameplay/lookat/looker.h"

namespace App::Main::GameComponent {

/// Turns its pivot towards a target or a finger at an even speed, and stops where its neck ends.
///
///     {"type": "App.Main.GameComponent.LastLookAtTarget", "Pivot": "#Cannon/Barrel", "Target": "#Ship", "Look": true}
class LastLookAtTarget : public Lumora::GamePlay::Looker<LastLookAtTarget> {
  REFLECT()
 public:
  enum class LookType { Object, Screen };
  enum class RunMode { PerFrame, Fixed, Late };

  /// What is turned. At rest its own rotation has to be (0, 0, 0), or it rolls where it should look up. To turn it at rest,
  /// put it below an object that is turned.
  Engine::Ref<Engine::Transform> Pivot;
  LookType LookMode = LookType::Object;
  Engine::Ref<Engine::Transform> Target;
  Engine::Ref<Engine::Camera> MouseCamera;
  float CameraDepth = 5;  ///< How far before the camera the finger counts.
  bool Look = false;
  /// The pivot's z axis as seen from its face, which looks along z with y upwards. For a face on the pivot's x axis this is
  /// (-1, 0, 0), for one on -x it is (1, 0, 0).
  Engine::Vector3 VirtualForward = {0, 0, 1};
  Engine::Vector3 VirtualUp = {0, 1, 0};  ///< The pivot's y axis as seen from its face.
  float MaxHorizontalAngle = 60;          ///< How far it turns, in degrees.
  float MaxVerticalAngle = 60;
  /// When the target is further away, the object turns back to its rest position.
  float MaxDistance = 10;
  float RotateSpeed = 30;                 ///< In degrees a second.
  bool AutoRotateBack = false;            ///< Goes back to rest also when it can't turn far enough.
  Engine::Ref<Engine::Transform> Anchor;  ///< Turns of this object don't count, such as those of a body below the head.
  RunMode Mode = RunMode::Late;
  int32_t DelayFrame = 0;   ///< The object follows the target this many turns late. See `ResetDelay`.
  bool ShowGizmos = false;  ///< Whether an editor shows its axes.

  PROPERTY bool InView() const { return _inView; }  ///< Whether it could turn to the target.
  PROPERTY const Engine::Matrix4x4& VirtualToObject() const { return _virtualToObject; }
  PROPERTY const Engine::Matrix4x4& ObjectToVirtual() const { return _objectToVirtual; }
  PROPERTY const Engine::Matrix4x4& WorldToVirtual() const { return _worldToVirtual; }
  PROPERTY const Engine::Matrix4x4& VirtualToWorld() const { return _virtualToWorld; }

  // Call these after a change of the settings.
  void ResetDelay() { _frameCount = DelayFrame; }
  void ResetTransform();  ///< Takes the pivot's present rotation for that at rest.
  void ResetAnchor();

  Engine::Matrix4x4 GetVirtualToLocal() const;
  /// Leads from the second space to the first one. Each is given by its axes and its origin.
  static Engine::Matrix4x4 GetTransformMatrix(
      const Engine::Vector3& Space1X, const Engine::Vector3& Space1Y, const Engine::Vector3& Space1Z,
      const Engine::Vector3& Center1, const Engine::Vector3& Space2X, const Engine::Vector3& Space2Y,
      const Engine::Vector3& Space2Z, const Engine::Vector3& Center2);
  /// `src` after the part of `offset` that can be made in this frame.
  Engine::Vector3 Lerp(const Engine::Vector3& src, const Engine::Vector3& offset, float speed) const;
  /// The sum of angles, each of which is first brought into the range from -180 to 180.
  static Engine::Vector3 EulerAdd(const Engine::Vector3& a, const Engine::Vector3& b);
  HIDDEN void Rotate(float deltaTime);

 protected:
  void OnCreate() override;

 private:
  HIDDEN Engine::Vector3 _lastEuler;
  HIDDEN bool _inView = false;
  HIDDEN Engine::Matrix4x4 _virtualToObject, _objectToVirtual, _worldToVirtual, _virtualToWorld;
  HIDDEN Engine::Vector3 _initEuler;
  HIDDEN bool _knowsRest = false;
  HIDDEN Engine::Quaternion _initRotation;
  HIDDEN Engine::Quaternion _actorRoataion;
};

}  // namespace App::Main::GameComponent
