#pragma once

#include "engine/drawing/renderer.h"

namespace Omber::Tools {

/// A flat ribbon along a row of objects, which can be shown little by little as if it were being drawn.
///
///     ribbon->pathPoints = {start, corner, end};
///     ribbon->InitWithRespectToXYPlane();
///     ribbon->DisplayLine(0.5f);                 // the first half
class LineRenderer : public Engine::Component {
  REFLECT()
 public:
  PROPERTY Engine::Array<Engine::Ref<Engine::Transform>> pathPoints;
  PROPERTY float lineWidth = 1;
  PROPERTY int32_t lineSegmentCount = 10;
  /// The ribbon's front faces this camera's side of the xy plane; none stands for the main camera.
  PROPERTY Engine::Ref<Engine::Transform> referenceCamera;

  /// Makes the ribbon from where the objects are now, and moves its own object to the origin. Nothing is shown before
  /// `DisplayLine`. With `initUV`, all of the ribbon between its ends has this horizontal texture coordinate.
  void InitWithRespectToXYPlane(float initUV = -1);
  void DisplayLine(float percentage);  ///< Shows this part of the ribbon, from 0 to 1.
  void Test();                         ///< Draws the line over the next hundred frames.

 protected:
  void OnCreate() override;

 private:
  std::shared_ptr<Engine::Mesh> _mesh;
  std::vector<int32_t> _triangles;
};

}  // namespace Omber::Tools
