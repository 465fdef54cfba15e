/*
 * Sets up the screen, canvas, camera and event system that the gesture tests share, and plays
 * fingers on them. AddWidget and AddBall make things to touch, and the touch helpers step frames
 * after each change so that the events arrive before a test looks at the result.
 */
#pragma once

#include "engine/input/touch_input.h"
#include "engine/physics/collider.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"
#include "engine/ui/world_raycaster.h"

namespace Engine {

/// A screen of 1366 × 768 with a canvas over a world. A unit is a pixel in both of them.
class Fingers : public World {
 protected:
  Fingers() {
    Screen::SetSize(1366, 768);
    SceneObject::Create("events")->AddComponent<EventSystem>();
    camera->orthographic = true;
    // Half the height of the screen, 768 / 2, so 768 units fill 768 pixels. With the camera at
    // (683, 384), the world's origin lies in the lower left corner.
    camera->orthographicSize = 384;
    camera->GetTransform()->SetPosition({683, 384, -500});
    camera->Owner()->AddComponent<WorldRaycaster>();
  }

  Ref<SceneObject> AddWidget(const Vector2& position, float size = 40) {
    Ref<UiTransform> rectangle = SceneObject::Create("widget")->AddComponent<UiTransform>();
    rectangle->Owner()->SetParent(canvas->Owner(), false);
    // Anchored to the lower left corner, so the anchored position is the place on the screen.
    rectangle->SetAnchors({}, {});
    rectangle->SetSizeDelta({size, size});
    rectangle->SetAnchoredPosition(position);
    rectangle->Owner()->AddComponent<Image>();
    return rectangle->Owner();
  }
  static Ref<SceneObject> AddBall(const Vector3& position, float size = 40) {
    Ref<SceneObject> ball = SceneObject::Create("ball");
    ball->GetTransform()->SetPosition(position);
    ball->AddComponent<SphereCollider>()->SetRadius(size / 2);
    return ball;
  }

  static void Frames(int count = 1) {
    for (int i = 0; i < count; ++i) Frame::Step(0.02f);
  }
  static void Press(const Vector2& at, int32_t finger = 0) {
    Hands::Touch(finger, at);
    Frames();
  }
  static void Move(const Vector2& to, int32_t finger = 0) {
    Hands::Move(finger, to);
    Frames();
  }
  static void Lift(int32_t finger = 0) {
    Hands::Lift(finger);
    Frames(2);
  }
  // Needs at least one point. A single point makes a press and a lift on the spot.
  static void Drag(std::initializer_list<Vector2> way) {
    Press(*way.begin());
    for (const Vector2& point : std::span(way).subspan(1)) Move(point);
    Lift();
  }
  // The callback takes any arguments, so it fits every event. It keeps only the pointer, so `what`
  // should be a literal.
  auto Note(const char* what) {
    return [this, what](auto&&...) { log.push_back(what); };
  }

  Ref<Canvas> canvas = SceneObject::Create("canvas")->AddComponent<Canvas>();
  Ref<Camera> camera = SceneObject::Create("camera")->AddComponent<Camera>();
};

}  // namespace Engine
