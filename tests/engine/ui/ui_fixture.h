/*
 * Sets up a screen of 100 by 60 with a camera, an overlay canvas and an event system, on which
 * derived tests place widgets and tap. The camera is made by its member initializer, so it exists
 * before the constructor's body colours its background.
 */
#pragma once

#include "engine/drawing/camera.h"
#include "engine/input/touch_input.h"
#include "engine/scene/world.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"

namespace Engine {

/// An overlay canvas of 100 by 60 units, as large as the screen.
class Ui : public World {
 protected:
  Ui() {
    Screen::SetSize(100, 60);
    camera->background = {0, 0, 0, 1};
    canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    SceneObject::Create("Events")->AddComponent<EventSystem>();
  }

  template <class T = Image>
  Ref<T> Add(const Rect& place, Ref<SceneObject> parent = nullptr) {
    Ref<SceneObject> object = SceneObject::Create("Widget");
    object->SetParent(parent ? parent : canvas->Owner(), false);
    Ref<T> widget = object->AddComponent<T>();
    Ref<UiTransform> rectangle = object->GetTransform().As<UiTransform>();
    // With anchors and pivot in the lower left corner, the place is read as an offset from the
    // parent's corner and a plain size.
    rectangle->SetAnchors({0, 0}, {0, 0});
    rectangle->SetPivot({0, 0});
    rectangle->SetAnchoredPosition({place.x, place.y});
    rectangle->SetSizeDelta({place.width, place.height});
    return widget;
  }
  // Finger down and up come before any frame; three frames then deal with them.
  static void Tap(const Vector2& point) {
    Hands::Touch(0, point);
    Hands::Lift(0);
    for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
  }

  Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  Ref<Canvas> canvas;
};

}  // namespace Engine
