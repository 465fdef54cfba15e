#pragma once

#include "engine/drawing/camera.h"
#include "host/gameplay/basics/polar.h"
#include "host/gameplay/water/water_solver.h"

namespace Lumora::GamePlay {

enum class PointerMode { Mouse, Touch };
enum class MouseTriggerType { Down, Up, Click, Press };
enum class MouseType { Left, Right, Middle };
enum class MouseMoveType { All, Wait, Move };
enum class TouchMoveType { All, Wait, Move };
enum class TouchTriggerType { Began, Touch, Ended };
enum class RunningMode { None, RealTime, Precomputation, Mixed };
enum class LoopMode { Restart, Back };
enum class QuailtyMode { Low, Medium, High };

/// What fingers and mouse buttons do in this frame.
class Utility {
  REFLECT()
 public:
  /// x: the button went down. y: it is held. z: it went up.
  static Bool3 GetMouseInput(int32_t mouseIndex);
  /// For each finger, x: it came down. y: it moves or rests. z: it was lifted.
  static Engine::Array<Bool3> GetTouchInput();
};

/// Base of components that make impacts on the `PWaterSolver` beside them.
class PWaterInput : public Engine::Component {
  REFLECT()
 public:
  float InputTimeStep = 0.02f;  ///< There is at most one impact in so many seconds.
  float Power = 0.1f;
  float InputRadius = 0.05f;  ///< As a part of the surface's side.
  float InputFade = 4;        ///< The higher, the softer are the impacts.

 protected:
  HIDDEN PWaterSolver& Solver();
  HIDDEN void Impact(const Engine::Vector3& center);  ///< In the surface's own space.
  HIDDEN float _timer = 0;                            // until the next impact

 private:
  HIDDEN Engine::Ref<PWaterSolver> _solver;
};

/// Lets fingers or the mouse touch the water.
///
///     {"type": "Lumora.GamePlay.PWaterDefaultInput", "ImpactCamera": "#Camera", "MouseTrigger": "Press"}
class PWaterDefaultInput : public PWaterInput {
  REFLECT()
 public:
  Engine::Ref<Engine::Camera> ImpactCamera;  ///< The one that sees the water.
  PointerMode PType = PointerMode::Mouse;
  /// `Click` stands for the quickest one: the button goes up in the frame after it went down.
  MouseTriggerType MouseTrigger = MouseTriggerType::Click;
  MouseType MouseIndex = MouseType::Left;
  MouseMoveType MouseMove = MouseMoveType::All;  ///< Whether the mouse has to move, or to rest.
  int32_t MaxTouchCount = 1;
  TouchTriggerType TouchTrigger = TouchTriggerType::Began;
  TouchMoveType TouchMove = TouchMoveType::All;  ///< Whether the first finger has to move, or to rest.

  void Output(const Engine::Vector3& posSS);  ///< Makes an impact at a point of the screen.
  /// The point of the surface that is seen there, in its own space. False when there is none.
  bool GetImpactPos(const Engine::Vector3& posSS, MARK(Out) Engine::Vector3& result);
  /// Where the ray meets a plane, given by its normal and its distance. 1: before the ray's origin. -1: behind it. 0: never.
  static int32_t RayCast(const Engine::Vector4& plane, const Engine::Ray& ray, MARK(Out) Engine::Vector3& pos);
  static bool RayCast(const Engine::Vector4& plane, const Engine::Ray& ray, MARK(Out) float& enter);

 protected:
  void OnUpdate() override;

 private:
  HIDDEN void ReadMouse();
  HIDDEN void ReadTouches();
  HIDDEN bool _wentDown = false;  // the button, in the last frame
  HIDDEN Engine::Vector3 _lastMousePos;
};

/// Moves an impact along a smooth way through objects, such as the wake of a swimming duck.
///
///     {"type": "Lumora.GamePlay.PWaterCurveInput", "ControlPoints": ["#Reed", "#Stone", "#Shore"], "Looper": "Back"}
class PWaterCurveInput : public PWaterInput {
  REFLECT()
 public:
  bool PlawAwake = true;  ///< Whether it runs from the beginning.
  float Speed = 1;        ///< How often it goes the whole way in a second.
  // The shape of the way: see `CurveUtils`.
  float Tension = 0;
  float Continuity = 0;
  float Bias = 0;
  Engine::Vector3 BeganVelocity;
  Engine::Vector3 EndVelocity;
  Engine::Array<Engine::Ref<Engine::Transform>> ControlPoints;
  bool Stable = false;  ///< Whether the objects never move, so that their places are read only once.
  /// `Precomputation` takes the nearest of the places of `Precompute`, and `Mixed` goes evenly from one to the next.
  RunningMode Mode = RunningMode::RealTime;
  int32_t PrecomputePointCount = 100;
  LoopMode Looper = LoopMode::Restart;
  // How an editor shows the way:
  bool Preview = false;
  Engine::Color PreviewColor = {1, 1, 1, 1};
  float PreviewTime = 0;
  QuailtyMode PreviewQuailty = QuailtyMode::Medium;

  PROPERTY bool IsRunning() const { return _running; }
  PROPERTY const Engine::Array<Engine::Vector3>& PrecomputePoints() const { return _serializablePoints; }
  PROPERTY int32_t CurPrecomputeCount() const { return static_cast<int32_t>(_serializablePoints.Span().size()); }

  void Run() { _running = true; }
  void Stop() { _running = false; }
  void Step(float deltaTime);
  void OutPut();  ///< Makes an impact where the way has led so far.
  void ApplyCurveSetting();
  void Precompute();
  void ReleasePrecompute() { _serializablePoints = nullptr; }

 protected:
  void OnCreate() override { _running = PlawAwake; }
  void OnUpdate() override;

 private:
  HIDDEN Engine::Vector3 Sample(float t) const;
  HIDDEN bool _running = false;
  HIDDEN std::vector<Engine::Vector3> _curvePoses;  // in the component's own space
  MARK(Stored) Engine::Array<Engine::Vector3> _serializablePoints;
  HIDDEN float _mover = 0;  // the part of the way, from 0 to 1
  HIDDEN float _loopDirection = 1;
};

/// Moves an impact round a circle or a square.
///
///     {"type": "Lumora.GamePlay.PWaterGeometryInput", "TrackType": "Circle", "Radius": 0.3, "AngleVelocity": 90}
class PWaterGeometryInput : public PWaterInput {
  REFLECT()
 public:
  enum class GeometryType { Circle, Square };

  bool PlayAwake = true;  ///< Whether it runs from the beginning.
  GeometryType TrackType = GeometryType::Circle;
  Engine::Vector2 Center;    ///< On the surface's x and z axes.
  float AngleVelocity = 45;  ///< How fast it goes round, in degrees a second.
  float Radius = 0.25f;      ///< The radius of the circle.
  float Angle = 0;           ///< Where the circle begins, in degrees.
  float Width = 0.25f;       ///< Half of the square's side.
  float Speed = 1;           ///< Sides of the square in a second.

  PROPERTY bool IsRunning() const { return _running; }
  void Run() { _running = true; }
  void Stop() { _running = false; }
  void Restart();  ///< Goes back to the track's beginning.
  void SquareStep(float deltaTime);
  void Output();  ///< Makes an impact where the track has led so far.

 protected:
  void OnCreate() override;
  void OnUpdate() override;

 private:
  HIDDEN void CircleStep(float deltaTime);
  HIDDEN Engine::Vector3 Place() const;
  HIDDEN bool _running = false;
  HIDDEN Engine::Vector2 _polar = {1, 0};  // the radius, and the angle in radians
  HIDDEN Engine::Rect _square;
  HIDDEN float _squareFactor = 0;  // the sides that lie behind it, from 0 to 4
};

}  // namespace Lumora::GamePlay
