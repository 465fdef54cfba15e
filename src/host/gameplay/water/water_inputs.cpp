/*
 * Turns the mouse, fingers, a curve or a simple track into impacts on the water. The components
 * differ in how they find a place, but all hand it to `Impact` in the surface's own space, where
 * the water lies at a height of 0 and reaches from -0.5 to 0.5. They share `_timer`, which spaces
 * the impacts by `InputTimeStep`. Pointer input goes from a button or touch state through `Output`
 * and a ray to the surface, while the curve and the track advance by the frame's time and give out
 * their place when the timer has run down.
 */
#include "host/gameplay/water/water_inputs.h"

#include <cmath>
#include <numbers>

#include "engine/input/touch_input.h"
#include "engine/math/angles.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "host/gameplay/basics/clamp.h"
#include "host/gameplay/basics/curve_utils.h"

namespace Lumora::GamePlay {

using namespace Engine;

Bool3 Utility::GetMouseInput(int32_t mouseIndex) {
  return {Input::IsMouseDown(mouseIndex), Input::IsMousePressed(mouseIndex), Input::IsMouseUp(mouseIndex)};
}

Array<Bool3> Utility::GetTouchInput() {
  const Array<Touch> touches = Input::Touches();
  Array<Bool3> states(touches.Length());
  std::ranges::transform(touches, states.begin(), [](const Touch& touch) {
    const bool began = touch.phase == TouchPhase::Began;
    const bool ended = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
    return Bool3{began, !began && !ended, ended};
  });
  return states;
}

// Looked up at the first need and then kept, so that impacts don't search the owner's components
// again.
PWaterSolver& PWaterInput::Solver() {
  if (!_solver) _solver = Owner()->GetComponent<PWaterSolver>();
  return *_solver;
}

void PWaterInput::Impact(const Vector3& center) { Solver().InputImpact({center, InputRadius, Power, {InputFade, 0}}); }

void PWaterDefaultInput::OnUpdate() {
  if (PType == PointerMode::Touch) ReadTouches();
  else if (PType == PointerMode::Mouse) ReadMouse();
  if (_timer > 0) _timer -= Time::Delta();
  // Comes after the reading, since `Output` compares the mouse with its place in the frame before.
  // Stored earlier, the two would be equal and the mouse would seem to rest.
  _lastMousePos = Input::MousePosition();
}

void PWaterDefaultInput::ReadMouse() {
  const Bool3 button = Utility::GetMouseInput(static_cast<int32_t>(MouseIndex));
  // The exchange stands first so that it runs in every frame that reads the mouse, whatever the
  // trigger is. Down in one frame and up in the next is a click; with a frame of holding between
  // them, `_wentDown` is false again.
  const bool isClick = std::exchange(_wentDown, button.x) && button.z;
  const bool fires =
      MouseTrigger == MouseTriggerType::Down ? button.x
      : MouseTrigger == MouseTriggerType::Up ? button.z
      : MouseTrigger == MouseTriggerType::Press
          ? button.y
          : isClick;
  if (fires) Output(Input::MousePosition());
}

void PWaterDefaultInput::ReadTouches() {
  const Array<Bool3> touches = Utility::GetTouchInput();
  const int32_t count = std::min(MaxTouchCount, static_cast<int32_t>(touches.Length()));
  // The first finger that gets through `Output` starts the timer, so with a positive
  // `InputTimeStep` the later ones of this frame make no impact. A negative `MaxTouchCount` lets
  // none through.
  for (int32_t i = 0; i < count; ++i) {
    const Bool3& touch = touches[static_cast<size_t>(i)];
    const bool fires = TouchTrigger == TouchTriggerType::Ended   ? touch.z
                       : TouchTrigger == TouchTriggerType::Touch ? touch.y
                                                                 : touch.x;
    const Vector2 place = Input::GetTouch(i).position;
    if (fires) Output({place.x, place.y, 0});
  }
}

void PWaterDefaultInput::Output(const Vector3& posSS) {
  if (!ImpactCamera) return;
  const bool rests = Input::MousePosition() == _lastMousePos;
  // The cast needs both enums to list All, Wait and Move in the same order.
  const auto wanted = PType == PointerMode::Touch ? static_cast<MouseMoveType>(TouchMove) : MouseMove;
  if ((wanted == MouseMoveType::Wait && !rests) || (wanted == MouseMoveType::Move && rests)) return;
  if (_timer > 0) return;
  // Set before the ray is cast, so a press beside the water uses up the interval too.
  _timer = InputTimeStep;
  Vector3 place;
  if (GetImpactPos(posSS, place)) Impact(place);
}

bool PWaterDefaultInput::GetImpactPos(const Vector3& posSS, Vector3& result) {
  const Ray ray = ImpactCamera->ScreenRay(posSS);
  const Ref<Transform> water = Solver().GetTransform();
  // In the water's own space the surface is the plane y = 0, however the object is turned, moved
  // or scaled. That is why the plane below is a constant and the bounds are plain halves.
  const Ray local = {water->PointToLocal(ray.origin), water->VectorToLocal(ray.direction)};
  if (RayCast({0, 1, 0, 0}, local, result) == 0) {
    // A place outside the surface, for callers that don't look at the returned value.
    result = {2, 2, 2};
    return false;
  }
  return std::abs(result.x) <= 0.5f && std::abs(result.z) <= 0.5f;
}

int32_t PWaterDefaultInput::RayCast(const Vector4& plane, const Ray& ray, Vector3& pos) {
  float enter = 0;
  RayCast(plane, ray, enter);
  // 0 stands for a ray along the plane, and also for one that starts on it. Both leave the zero
  // vector in `pos`.
  pos = enter == 0 ? Vector3{} : ray.GetPoint(enter);
  return enter == 0 ? 0 : enter > 0 ? 1 : -1;
}

bool PWaterDefaultInput::RayCast(const Vector4& plane, const Ray& ray, float& enter) {
  constexpr float kParallel = 1e-6f;
  const float slope = Vector3::Dot(ray.direction, plane.XYZ());
  // Solves the plane's equation for the way along the ray, counted in lengths of its direction.
  // From a height of 2 with a direction of (0, -1, 0) and the plane (0, 1, 0, 0), the slope is -1
  // and the result is -2 / -1 = 2. A slope near 0 would make the division explode.
  enter = std::abs(slope) < kParallel ? 0 : (-Vector3::Dot(ray.origin, plane.XYZ()) - plane.w) / slope;
  return enter > 0;
}

void PWaterCurveInput::OnUpdate() {
  if (!_running || Mode == RunningMode::None) return;
  _timer -= Time::Delta();
  Step(Time::Delta());
  if (_timer > 0) return;
  // Set anew instead of added to, so a long frame makes one impact and isn't caught up with
  // several.
  _timer = InputTimeStep;
  OutPut();
}

void PWaterCurveInput::Step(float deltaTime) {
  if (Looper == LoopMode::Back) {
    _mover += Speed * deltaTime * _loopDirection;
    // What goes beyond an end is turned back: 1.1 becomes 0.9, and the direction changes.
    if (_mover > 1) {
      _mover = 2 - _mover;
      _loopDirection = -1;
    } else if (_mover < 0) {
      _mover = -_mover;
      _loopDirection = 1;
    }
  } else {
    _mover += Speed * deltaTime;
    // Keeps the part behind the point, so 1.3 becomes 0.3 and -0.2 becomes 0.8. Exactly 1 stays,
    // which lets the way reach its end.
    if (_mover > 1 || _mover < 0) _mover -= std::floor(_mover);
  }
  if (!std::isfinite(_mover)) _mover = 0;
}

void PWaterCurveInput::ApplyCurveSetting() {
  // Without control points the last places stay in use. With `Stable` they are read once and kept;
  // otherwise each call reads them again and follows moving objects.
  if (ControlPoints.Span().empty() || (!_curvePoses.empty() && Stable)) return;
  _curvePoses.clear();
  for (const Ref<Transform>& point : ControlPoints) {
    if (point) _curvePoses.push_back(GetTransform()->PointToLocal(point->Position()));
  }
}

Vector3 PWaterCurveInput::Sample(float t) const {
  Vector3 place, velocity;
  CurveUtils::SampleCurve(t, _curvePoses, place, velocity, {BeganVelocity, EndVelocity, Tension, Continuity, Bias});
  return place;
}

void PWaterCurveInput::Precompute() {
  ApplyCurveSetting();
  if (_curvePoses.empty()) return;
  _serializablePoints = Array<Vector3>(static_cast<size_t>(std::max(0, PrecomputePointCount)));
  for (size_t i = 0; i < _serializablePoints.Length(); ++i)
    _serializablePoints[i] = Sample(static_cast<float>(i) / static_cast<float>(_serializablePoints.Length() - 1));
}

void PWaterCurveInput::OutPut() {
  constexpr int32_t kFewest = 3;
  const int32_t count = CurPrecomputeCount();
  // Too few stored points change `Mode` itself, so the component stays in real time even if points
  // are computed later, until someone sets the mode again.
  if (count < kFewest) Mode = RunningMode::RealTime;
  if (Mode == RunningMode::RealTime) {
    if (!ControlPoints) return;
    ApplyCurveSetting();
    if (!_curvePoses.empty()) Impact(Sample(_mover));
    return;
  }
  const float place = Clamp(_mover, 0, 1) * static_cast<float>(count);
  // With 5 points, 0.5 gives 2.5 and so index 2, the middle one. At the very end the product is 5,
  // which the minimum brings back to 4.
  const int32_t index = std::min(static_cast<int32_t>(place), count - 1);
  const Vector3 point = _serializablePoints[static_cast<size_t>(index)];
  if (Mode != RunningMode::Mixed) return Impact(point);
  const Vector3 next = _serializablePoints[static_cast<size_t>((index + 1) % count)];
  Impact(Vector3::Lerp(point, next, _mover - static_cast<float>(index) / static_cast<float>(count - 1)));
}

void PWaterGeometryInput::OnCreate() {
  Restart();
  _running = PlayAwake;
}

void PWaterGeometryInput::Restart() {
  _polar = {Radius, Angle * Angles::kToRadians};
  _squareFactor = 0;
  SquareStep(0);
}

void PWaterGeometryInput::OnUpdate() {
  if (!_running) return;
  // The impact comes before the step below, so the first one after `OnCreate` falls on the track's
  // beginning.
  if (_timer <= 0) {
    _timer = InputTimeStep;
    Output();
  } else {
    _timer -= Time::Delta();
  }
  if (TrackType == GeometryType::Square) SquareStep(Time::Delta());
  else CircleStep(Time::Delta());
}

void PWaterGeometryInput::SquareStep(float deltaTime) {
  // Calculated anew in each step, so that changes of `Center` and `Width` count at once. `Restart`
  // calls this with 0 to get the square without moving on.
  _square = {Center.x - Width, Center.y - Width, 2 * Width, 2 * Width};
  _squareFactor += Speed * deltaTime;
  if (_squareFactor >= 4) _squareFactor -= 4;
}

void PWaterGeometryInput::CircleStep(float deltaTime) {
  constexpr float kRound = 2 * std::numbers::pi_v<float>;
  _polar = {Radius, std::fmod(_polar.y + AngleVelocity * Angles::kToRadians * deltaTime, kRound)};
}

Vector3 PWaterGeometryInput::Place() const {
  if (TrackType == GeometryType::Circle)
    return {Center.x + _polar.x * Angles::Cos(_polar.y), 0, Center.y + _polar.x * Angles::Sin(_polar.y)};
  const Vector2 min = _square.Min(), max = _square.Max();
  const Vector3 corners[] = {{min.x, 0, min.y}, {min.x, 0, max.y}, {max.x, 0, max.y}, {max.x, 0, min.y}};
  // The whole part chooses the side and the rest is the way along it: 2.25 lies a quarter of the
  // way from corner 2 to corner 3. Side 3 leads back to corner 0.
  const auto side = static_cast<size_t>(Clamp(_squareFactor, 0, 3));
  return Vector3::Lerp(corners[side], corners[(side + 1) % 4], _squareFactor - static_cast<float>(side));
}

void PWaterGeometryInput::Output() { Impact(Place()); }

}  // namespace Lumora::GamePlay
