#pragma once

#include "engine/animator/animator.h"
#include "host/components/lines/draw_line_controller.h"
#include "host/interaction/gestures/drag_event_3d.h"

namespace App::Main {

/// Lets a finger drag a bottle over plates and draw on them with what flows out.
///
///     {"type": "App.Main.DragToDrawLine", "_maincamera": "#Camera", "Saladbottle": "#Bottle", "Area": "#Table",
///      "LineTemplate": "sauce"}
///
/// The bottle has a collider, an animator with the parameter "Squeeze", and a child "瓶口" at its mouth. It tilts while the
/// camera sees the mouth before the `Area`. Plates are colliders on objects whose names contain "pz".
class DragToDrawLine : public Engine::Component {
  REFLECT()
 public:
  using Drag = Engine::Ref<Lumora::Nimbra::Interaction::DragEvent3D>;

  // Labels are the headings that designers read in an editor.
  MARK(Label("拖拽属性")) Engine::Ref<Engine::Camera> _maincamera;
  Engine::Ref<Engine::SceneObject> Saladbottle;
  std::shared_ptr<Engine::SceneObject> LineTemplate;  ///< Has a `LineRenderer`.
  Engine::Ref<Engine::SceneObject> Area;
  MARK(Label("线的属性")) float lineWidth = 0.03f;
  float drawStepDis = 0.02f;  ///< The distance between two points of a line.
  float BreakTime = 0.25f;    ///< After a pause of so many seconds a new line begins.
  int32_t FadeCount = 4;      ///< The newest points, over which a line becomes wider.
  int32_t lineSmoothness = 0;
  float MinWidth = 0.5f;   ///< Where a line begins, as a part of `lineWidth`.
  Engine::Vector3 Offset;  ///< Added to (0, -1, 0), the direction in which the bottle pours.
  float DropTime = 0.25f;  ///< The seconds until a drop lies on the plate.
  MARK(Label("保存网格")) Engine::Ref<Engine::MeshFilter> BakeMeshContainer;

  void OnDown(const Drag& drag);
  void OnDraw(const Drag& drag);
  void OnUp(const Drag& drag);
  void CheckEnterArea(bool isray);  ///< Tilts the bottle and draws, or puts it upright.
  void OnEnddrag();
  void TurnBack();  ///< Moves the bottle back to its place.
  void DrawSalad();
  void BakeMesh();  ///< Puts all lines into the mesh of `BakeMeshContainer`.

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  HIDDEN void Squeeze(bool isSqueezed);
  HIDDEN void PutUpright();

  HIDDEN Drag _dragEvent3D;
  HIDDEN Engine::Vector3 _originPos;
  HIDDEN float _originScale = 1;
  HIDDEN Engine::Ref<Engine::SceneObject> _bottleMouth;
  HIDDEN Engine::Ref<Engine::Animator> _SaladbottleAni;
  HIDDEN bool isrotate = false;
  HIDDEN bool _canDraw = false;
  HIDDEN DrawLineController _controller;
};

}  // namespace App::Main
