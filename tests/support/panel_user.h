#pragma once

#include <gmock/gmock.h>

#include "engine/drawing/camera.h"
#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "host/diagnostics/panel/debug_panel.h"

/// Works with the debug panel as a developer does: looks at it, and taps.
///
///     PanelUser user;
///     user.Tap("DebugTab");
///     user.Tap("Speed/Value/More");
class PanelUser {
 public:
  using Text = Engine::Text;
  using Widget = Engine::Ref<Engine::SceneObject>;

  PanelUser() {
    Engine::Screen::SetSize(640, 360);
    panel = Lumora::Nimbra::Debugging::DebugPanel::Start();
    Frames();
  }
  ~PanelUser() {
    Engine::DestroyNow(panel->Owner());
    Frames();
  }

  static void Frames(int count = 3) {
    for (int i = 0; i < count; ++i) Engine::Frame::Step(0.02f);
  }

  /// Any object by its name, and from there a path down. It must be seen.
  static Widget Find(std::string_view path) {
    const size_t slash = std::min(path.find('/'), path.size());
    Widget object = Engine::SceneObject::Find(path.substr(0, slash));
    if (object && slash < path.size()) object = object->FindChild(path.substr(slash + 1));
    if (!object || !object->ActiveInHierarchy()) throw std::out_of_range(std::string(path));
    return object;
  }

  static void Tap(std::string_view path) { Tap(Find(path)); }
  static void Tap(const Widget& widget) {
    const auto corners = widget->GetTransform().As<Engine::UiTransform>()->WorldCorners();
    const Engine::Vector2 middle = ((corners[0] + corners[2]) / 2).XY();
    Engine::Hands::Touch(0, middle);
    Frames(1);
    Engine::Hands::Lift(0);
    Frames();
  }
  static void Type(std::string_view path, const Text& text) {
    Tap(path);
    for (size_t i = 0; i < 20; ++i) {
      Engine::Hands::Press(Engine::Key::Backspace);
      Frames(1);
      Engine::Hands::Release(Engine::Key::Backspace);
      Frames(1);
    }
    Engine::Hands::Type(text);
    Frames(1);
  }

  /// All texts that are seen below an object, from its first to its last.
  static std::vector<std::string> Texts(std::string_view path) {
    std::vector<std::string> texts;
    for (const auto& label : Find(path)->GetComponentsInChildren<Engine::Label>())
      texts.push_back(label->GetText().String());
    return texts;
  }

  Engine::Ref<Lumora::Nimbra::Debugging::DebugPanel> panel;
};
