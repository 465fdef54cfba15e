#pragma once

#include "engine/ui/anchor_shift.h"

namespace App::Main {

/// Lets its object float about the place where it stands, by a wave on each axis:
///
///     {"type": "App.Main.Floating", "_yMoveDis": 0.2, "_yMoveRadian": 3.14}    // up and down in two seconds
class Floating : public Engine::Component {
  REFLECT()
 public:
  // How far it goes to each side, and how fast, in radians a second.
  MARK(Label("x轴移动距离")) float _xMoveDis = 0;
  MARK(Label("x轴移动弧度")) float _xMoveRadian = 0;
  MARK(Label("y轴移动距离")) float _yMoveDis = 0;
  MARK(Label("y轴移动弧度")) float _yMoveRadian = 0;
  MARK(Label("z轴移动距离")) float _zMoveDis = 0;
  MARK(Label("z轴移动弧度")) float _zMoveRadian = 0;
  MARK(Label("是否采用本地坐标")) bool IsLocalPosition = false;  ///< It follows its parent then.

  void Play() { _state = true; }
  /// Stops it where it is or, with `reset`, back where it began.
  void Stop(bool reset = true);

 protected:
  void OnCreate() override;
  void OnUpdate() override;

 private:
  HIDDEN void MoveTo(const Engine::Vector3& position);

  MARK(Stored) float delay = 0;  // in seconds
  HIDDEN Engine::Vector3 _originPosition;
  HIDDEN Engine::AnchorShift _anchorShift;  // since then
  HIDDEN Engine::Vector3 _radians;
  HIDDEN Engine::Vector3 _offset;
  HIDDEN float _timer = 0;
  HIDDEN bool _state = true;
};

}  // namespace App::Main
