#pragma once

#include "engine/ui/canvas.h"
#include "host/interaction/gestures/drag_event.h"

namespace Lumora::Nimbra::Interaction {

/// Lets a finger drag a rectangle on a canvas. Only the locks `X` and `Y` count.
///
///     card->OnDrag2D(canvas, null, null, drag => Drop(drag.Owner));
class DragEvent2D : public DragEventBase<DragEvent2D> {
  REFLECT()
 public:
  Engine::Ref<DragEvent2D> SetCanvas(Engine::Ref<Engine::Canvas> canvas);

 protected:
  Engine::Vector3 WorldPointToScreen(const Engine::Vector3& world) const override;
  Engine::Vector3 ScreenPointToWorld(const Engine::Vector3& screen) const override;
  bool FindPoint(const Engine::Vector2& screen, Engine::Vector3& point) override;
  Engine::Vector3 Locked(const Engine::Vector3& own, const Engine::Vector3& wanted) const override;

 private:
  Engine::Ref<Engine::Canvas> _canvas;
};

}  // namespace Lumora::Nimbra::Interaction
