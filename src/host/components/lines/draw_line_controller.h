#pragma once

#include "engine/drawing/camera.h"
#include "engine/drawing/lines.h"
#include "engine/scene/scene_object.h"
#include "host/components/lines/line_animation.h"
#include "host/gameplay/meshes/mesh_data.h"

namespace App::Main {

/// Draws lines that grow point by point, as sauce does that is squeezed out of a bottle. Each point flies from the mouth
/// to its place, and the newest part of a line is thin.
///
///     controller.Setup(sauce, mouth);       // `sauce` is an object with a LineRenderer
///     controller.Draw(plate.point);         // whenever the mouth is over the plate
///     controller.Tick();                    // in every frame
///     controller.EndDrawLine();
class DrawLineController {
  REFLECT()
 public:
  Engine::Ref<Engine::LineRenderer> CurLineRenderer;  ///< None between two lines.
  const std::shared_ptr<std::vector<Engine::Ref<Engine::SceneObject>>> TotalLines =
      std::make_shared<std::vector<Engine::Ref<Engine::SceneObject>>>();

  /// `drawStep` is the distance between two points. The line reaches its full width after `fadeCount` points, from
  /// `minWidth` on, a part of `lineWidth`. After a pause of `breakTime` seconds a new line begins.
  void Setup(const std::shared_ptr<Engine::SceneObject>& lineTemplate, const Engine::Ref<Engine::Transform>& spawnPos,
             float lineWidth = 0.02f, float drawStep = 0.005f, int32_t lineSmoothness = 8, int32_t fadeCount = 8,
             float minWidth = 0.5f, float breakTime = 0.25f);
  void Tick();
  /// Draws on to a point of the world. Throws `InvalidOperationException` when the line would get too many points.
  void Draw(const Engine::Vector3& posWS, float lifeTime = 0.5f);
  void EndDrawLine();
  bool IsBreak() const;  ///< Whether the next `Draw` begins a new line.
  void CreateLine();
  void InitLine();
  /// Adds a point to the width of a line.
  void AddCurvePos(const Engine::Ref<Engine::LineRenderer>& line) const { AddCurvePositions(line, 1); }

  // Lines as meshes, as a camera sees them, or else the main one. With `useTransform` they are in the space of the line's
  // object, otherwise in that of the world.
  std::shared_ptr<Engine::Mesh> GetMesh(int32_t index = 0, bool useTransform = false) const;
  std::shared_ptr<Engine::Mesh> GetMesh(const Engine::Ref<Engine::Camera>& camera, int32_t index = 0,
                                        bool useTransform = false) const;
  Engine::Array<Lumora::GamePlay::PMeshData> GetTotalMeshList(bool useTransform = false) const;
  Engine::Array<Lumora::GamePlay::PMeshData> GetTotalMeshList(const Engine::Ref<Engine::Camera>& camera,
                                                              bool useTransform = false) const;
  std::shared_ptr<Engine::Mesh> GetTotalMesh(bool useTransform = false) const;
  std::shared_ptr<Engine::Mesh> GetTotalMesh(const Engine::Ref<Engine::Camera>& camera,
                                             bool useTransform = false) const;

  void Clear();  ///< Destroys all lines.

 private:
  HIDDEN void AddCurvePositions(const Engine::Ref<Engine::LineRenderer>& line, int32_t count) const;

  std::shared_ptr<Engine::SceneObject> _template;
  Engine::Ref<Engine::Transform> _spawnPos;
  std::vector<std::shared_ptr<LineAnimation>> _totalLineAnimation;
  std::shared_ptr<LineAnimation> _curLineAnimation;
  float _lineWidth = 0.02f;
  int32_t _fadeCount = 8;
  int32_t _lineSmoothness = 8;
  float _drawStep = 0.005f;
  float _minWidth = 0.5f;
  float _breakTime = 0.25f;
};

}  // namespace App::Main
