#pragma once

#include "engine/drawing/camera.h"
#include "engine/physics/collider.h"
#include "host/gameplay/book/flipped_paper.h"

namespace Lumora::GamePlay {

/// Lets a finger curl a page by its corner. It stands on a widget with a `BoxCollider`, which follows the finger and lies
/// beside the page's widgets, below the page itself.
class SimpleInput : public Engine::Component {
  REFLECT(Requires(Engine.BoxCollider))
 public:
  Engine::Ref<Engine::Camera> InputCamera;
  bool ShowGizmos = false;  ///< Whether an editor shows its place.

 protected:
  void OnStart() override { _onhitted = false; }
  void OnDisable() override { _onhitted = false; }
  void OnPause(bool) override { _onhitted = false; }
  void OnUpdate() override;

 private:
  MARK(Stored) Engine::Ref<FlippedPaper> _paper;
  HIDDEN Engine::Ref<Engine::UiTransform> _rect;
  HIDDEN Engine::Ref<Engine::BoxCollider> _collider;
  HIDDEN bool _onhitted = false;
};

}  // namespace Lumora::GamePlay
