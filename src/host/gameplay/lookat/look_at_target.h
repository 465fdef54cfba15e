#pragma once

#include "engine/jobs/jobs.h"
#include "host/gameplay/lookat/looker.h"
#include "host/gameplay/lookat/rotate_job.h"

namespace Lumora::GamePlay {

/// Turns a head, an eye or a cannon towards something, as far as its neck allows.
///
///     {"type": "Lumora.GamePlay.LookAtTarget", "Pivot": "#Fox/Head", "Target": "#Butterfly", "Look": true,
///      "RotateSpeed": 5, "MaxHorizontalAngle": 70}
///
/// It can look at a finger, too: with `LookMode` "Screen" and a `MouseCamera`. The pivot follows one frame later.
class LookAtTarget : public Looker<LookAtTarget> {
  REFLECT()
 public:
  enum class LookType { Object, Screen };

  Engine::Ref<Engine::Transform> Pivot;  ///< What is turned.
  LookType LookMode = LookType::Object;
  Engine::Ref<Engine::Transform> Target;
  Engine::Ref<Engine::Camera> MouseCamera;
  float CameraDepth = 5;  ///< How far before the camera the finger counts.
  bool Look = false;      ///< Without it, the pivot stays as it is, or goes back to rest.
  RunMode Sync = RunMode::Sync;
  /// Takes the pivot's own axes as they are seen in `ReferenceSpace`, in place of the next two.
  bool IndirectlyVirtualSpace = false;
  Engine::Ref<Engine::Transform> ReferenceSpace;
  /// The pivot's z axis as seen from its face, which looks along z with y upwards. For a face on the pivot's x axis this is
  /// (-1, 0, 0), for one on -x it is (1, 0, 0).
  Engine::Vector3 VirtualForward = {0, 0, 1};
  Engine::Vector3 VirtualUp = {0, 1, 0};  ///< The pivot's y axis as seen from its face.

  // How far it turns from rest, in degrees, and how far it sees.
  PROPERTY float MaxHorizontalAngle() const { return _maxHorizontalAngle; }
  void SetMaxHorizontalAngle(float value);
  PROPERTY float MaxVerticalAngle() const { return _maxVerticalAngle; }
  void SetMaxVerticalAngle(float value);
  PROPERTY float MaxDistance() const { return _maxDistance; }
  void SetMaxDistance(float value);
  /// Which part of the way it turns in a second or, without `Slerp`, how many degrees.
  PROPERTY float RotateSpeed() const { return _rotateSpeed; }
  void SetRotateSpeed(float value);

  bool IgnoreSpeed = false;  ///< Turns at once.
  bool Slerp = true;         ///< Turns ever slower, in place of evenly.
  bool AutoRotateBack =
      false;  ///< Goes back to rest when it can't see the target. Otherwise it turns as far as it can.
  UpdateMode Mode = UpdateMode::Late;
  /// The object follows the target this many turns late.
  PROPERTY int32_t DelayFrame() const { return _delayFrame; }
  void SetDelayFrame(int32_t value);
  bool ShowGizmos = false;  ///< Whether an editor shows its axes.

  /// The pivot's forward, up and right axes, as columns.
  Engine::Matrix4x4 GetObjectToVirtual() const;
  /// Takes the pivot's present rotation for that at rest. Call it after a change of the axes.
  void OnDataModify();
  void Rotate(float deltaTime);  ///< One turn. The component calls this by itself.

 protected:
  void OnCreate() override;
  void OnStart() override;

 private:
  MARK(Stored) float _maxHorizontalAngle = 60;
  MARK(Stored) float _maxVerticalAngle = 60;
  MARK(Stored) float _maxDistance = 10;
  MARK(Stored) float _rotateSpeed = 1;
  MARK(Stored) int32_t _delayFrame = 0;
  HIDDEN RotateJob _job;
  HIDDEN bool _knowsRest = false;
  HIDDEN Engine::JobHandle _handle;
};

}  // namespace Lumora::GamePlay
