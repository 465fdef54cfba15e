#pragma once

#include "engine/drawing/camera.h"

namespace App::Main {

/// Turns its pivot about two axes towards a target or, without one, towards a finger: first to the side, then up or down.
///
///     {"type": "App.Main.LookToTarget", "pivot": "#Cat/Head", "mouseCamera": "#Camera", "forward": [0, 0, 1],
///      "horizontalAxis": [0, 1, 0], "verticalAxis": [1, 0, 0]}
class LookToTarget : public Engine::Component {
  REFLECT()
 public:
  // Labels are what designers read in an editor.
  MARK(Label("看向目标")) Engine::Ref<Engine::Transform> target;
  MARK(Label("旋转节点")) Engine::Ref<Engine::Transform> pivot;
  // The pivot's own axes: where its face is, and about which it turns to the side, and up and down.
  MARK(Label("节点本地坐标系: 朝向向量")) Engine::Vector3 forward;
  MARK(Label("节点本地坐标系: 水平旋转轴")) Engine::Vector3 horizontalAxis;
  MARK(Label("节点本地坐标系: 垂直旋转轴")) Engine::Vector3 verticalAxis;
  /// Finds the three axes by itself: they are those of the world, or of the pivot's parent, when the pivot is turned to
  /// `customOriginRotation`.
  MARK(Label("是否使用自定义旋转")) bool useCustomOriginRotation = false;
  MARK(Label("对齐坐标轴时本地旋转")) Engine::Vector3 customOriginRotation;
  bool lookTo = true;  ///< Without it, the pivot looks straight ahead.
  MARK(Label("鼠标相机")) Engine::Ref<Engine::Camera> mouseCamera;
  /// Where the finger counts on the way from the camera to the pivot, from 0 to 1.
  MARK(Label("鼠标转世界坐标时离玩家的距离比例")) float mouseCameraZOffset = 0.5f;
  MARK(Label("看向速度")) float rotateSpeed = 0.4f;  ///< Which part of the way it turns in a frame.
  float maxHorizontalAngle = 60;
  float maxVerticalAngle = 60;

  PROPERTY Engine::Vector3 TargetPoint() const;  ///< What is looked at.
  /// Takes the three axes from `customOriginRotation`, if that is to be used.
  void CustonInitAxis();
  void InitWorldAxis();
  /// The next direction to look in.
  Engine::Vector3 GetResForward(float maxHorizontalAngle, float maxVerticalAngle, float rotateSpeed);
  void LookTo(const Engine::Vector3& originForward, const Engine::Vector3& targetDirection,
              const Engine::Vector3& axisOne, const Engine::Vector3& axisTwo, const Engine::Quaternion& originRotation);

 protected:
  void OnStart() override;
  void OnLateUpdate() override;

 private:
  HIDDEN Engine::Quaternion originRotation;  // at the start, and so are these
  HIDDEN Engine::Vector3 originForward, originHorizontalAxis, originVerticalAxis;
  HIDDEN Engine::Vector3 lastDirection;
  HIDDEN bool _knowsRest = false;
};

}  // namespace App::Main
