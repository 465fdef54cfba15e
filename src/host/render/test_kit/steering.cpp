/*
 * Turns touches, or the mouse while no touch is reported, into movement of objects and cameras.
 * The stick looks for its finger in each update and keeps a direction, which `EasyMove` reads to
 * walk. `DragToRotate` leaves the stick's finger alone and turns its target, or its own object, by
 * the drag of another one. In both finders -1 means that nothing is held, and the mouse goes by
 * the number 0.
 */
#include "host/render/test_kit/steering.h"

#include <algorithm>

#include "engine/gpu/screen.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/event_system.h"
#include "host/render/math/geometry.h"

namespace Vesko::Test {
namespace {

using Engine::Input;
using Engine::TouchPhase;
using Engine::Vector2;

Vector2 MousePosition() { return {Input::MousePosition().x, Input::MousePosition().y}; }

}  // namespace

void JoyStrick::OnCreate() {
  if (const auto rect = Owner()->GetComponent<Engine::UiTransform>()) rect->SetAnchors({0, 0}, {0, 0});
  if (!button) return;
  button->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  button->SetAnchoredPosition({0, 0});
}

bool JoyStrick::IsHit(const Vector2& position) const {
  const auto events = Engine::EventSystem::Current();
  if (!events) return false;
  auto data = std::make_shared<Engine::PointerEventData>();
  data->position = position;
  return std::ranges::any_of(events->RaycastAll(data), [&](const Engine::UiHit& hit) { return hit.object == Owner(); });
}

// A held finger is followed by its id wherever it goes; only a new one has to begin on the stick.
// If the held finger is no longer among the touches, the end of the method lets go of it.
void JoyStrick::FindFinger() {
  const auto touches = Input::Touches();
  for (const Engine::Touch& touch : touches) {
    const bool isIt =
        _finger >= 0 ? touch.fingerId == _finger : touch.phase == TouchPhase::Began && IsHit(touch.position);
    if (!isIt) continue;
    _finger = touch.fingerId;
    _position = touch.position;
    return;
  }
  const bool isMouse = touches.Length() == 0 && Input::IsMousePressed(0) &&
                       (_finger == 0 || (Input::IsMouseDown(0) && IsHit(MousePosition())));
  _finger = isMouse ? 0 : -1;
  if (isMouse) _position = MousePosition();
}

void JoyStrick::OnUpdate() {
  FindFinger();
  // Brings pixels to a layout 1920 units wide: on a screen of 960 pixels, x = 100 becomes 200. The
  // anchors set in `OnCreate` measure the stick from the same corner.
  MoveKnob(_position * (1920 / static_cast<float>(Engine::Screen::Width())));
}

void JoyStrick::MoveKnob(const Vector2& position) {
  const auto rect = Owner()->GetComponent<Engine::UiTransform>();
  if (!rect || !button) return;
  const Vector2 way = position - rect->AnchoredPosition();
  const float length = way.Length();
  // The small term keeps a pointer right at the centre from dividing by zero; the direction is
  // then zero.
  _direction = way / (length + 0.000001f);
  if (_finger >= 0) return button->SetAnchoredPosition(_direction * std::min(maxRadius, length));
  const Vector2 now = button->AnchoredPosition();
  const float left = now.Length(), step = backSpeed * Engine::Time::Delta();
  // Moves the knob back at an even pace: with 50 left and a step of 20 it is scaled by 0.6, to 30.
  // The test also keeps `left` from being zero in the division.
  button->SetAnchoredPosition(left <= step ? Vector2{} : now * ((left - step) / left));
}

void EasyMove::OnUpdate() {
  if (!joyStrick) return;
  const bool isHeld = joyStrick->TouchID() >= 0;
  if (isHeld) {
    const auto basis = gameCamera ? gameCamera->GetTransform() : GetTransform();
    const Vector2& way = joyStrick->Direction();
    Vector3 step = basis->Right() * way.x + basis->Forward() * way.y;
    // Flattened before it is normalized, so a camera that looks down doesn't slow the walk. How
    // far the knob is pulled doesn't matter either.
    step.y = 0;
    step = step.Normalized();
    const Vector3 place = GetTransform()->Position();
    if (LookAt) GetTransform()->LookAt(place + step);
    const Vector3 next = place + step * (speed * Engine::Time::Delta());
    // Held inside the bounds on each axis, the height included.
    GetTransform()->SetPosition(Vector3::Max(moveBounds.Min(), Vector3::Min(moveBounds.Max(), next)));
  }
  if (animator) animator->SetBool(idleAnimName, !isHeld);
}
void EasyMove::DrawGizmosSelected() const {
  if (DrawGizmos) GizmosUtils::DrawBounds(moveBounds, {1, 1, 1, 1});
}

Engine::Ref<Engine::Camera> FollowCamera::Cam() const { return Owner()->GetComponent<Engine::Camera>(); }
void FollowCamera::OnStart() {
  if (target) _initOffset = target->Position() - GetTransform()->Position();
}
void FollowCamera::OnUpdate() {
  if (!target) return;
  if (_angle != 0) {
    _initOffset = Engine::Quaternion::Euler(0, _angle, 0) * _initOffset;  // about the vertical, so its height stays
    // Reset so that each angle is applied once, while the turned offset stays.
    _angle = 0;
  }
  GetTransform()->SetPosition(target->Position() - _initOffset);
  GetTransform()->LookAt(target->Position());
}

// `Area` is in parts of the screen and counts y from the top, while positions count it from the
// bottom. With y = 0 and height = 0.5 on a screen 1000 high, 500 to 1000 is inside.
bool DragToRotate::IsInside(const Vector2& position) const {
  const auto width = static_cast<float>(Engine::Screen::Width()), height = static_cast<float>(Engine::Screen::Height());
  return position.x >= Area.x * width && position.x <= (Area.x + Area.width) * width &&
         position.y >= (1 - Area.y - Area.height) * height && position.y <= (1 - Area.y) * height;
}

void DragToRotate::Begin(int32_t finger, const Vector2& position) {
  _finger = finger;
  // Both are set alike, so the first frame sees no movement.
  _previous = _position = position;
}

void DragToRotate::FindFinger() {
  const auto touches = Input::Touches();
  const int32_t steering = joyStrick ? joyStrick->TouchID() : -1;
  for (const Engine::Touch& touch : touches) {
    if (touch.fingerId == steering) continue;
    if (_finger >= 0 && touch.fingerId == _finger) {
      _position = touch.position;
      return;
    }
    if (_finger < 0 && touch.phase == TouchPhase::Began && IsInside(touch.position)) {
      return Begin(touch.fingerId, touch.position);
    }
  }
  // The stick numbers the mouse 0 as well, so the mouse is left to it while it holds anything.
  if (touches.Length() == 0 && steering < 0 && Input::IsMousePressed(0)) {
    if (_finger == 0) {
      _position = MousePosition();
      return;
    }
    if (Input::IsMouseDown(0) && IsInside(MousePosition())) return Begin(0, MousePosition());
  }
  _finger = -1;
}

void DragToRotate::OnUpdate() {
  FindFinger();
  if (_finger < 0) return;
  // Only the drag's direction counts, not its length: a move of (3, 4) gives 0.6 of `Speed`, in
  // degrees per second.
  const float degrees = (_position - _previous).Normalized().x * Speed * Engine::Time::Delta();
  _previous = _position;
  if (Target) Target->SetRotateAngle(degrees);
  else GetTransform()->Turn({0, 1, 0}, degrees, Engine::Space::World);
}

}  // namespace Vesko::Test
