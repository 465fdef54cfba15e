/*
 * Builds a curve from seven control points and sets 31 new child objects along it at even steps of
 * t. The cache has one segment, so it holds two samples, and the markers lie on the straight line
 * between them.
 */
#include "host/interaction/math/omber/bezier_demo.h"

#include "engine/scene/scene_object.h"

namespace Omber::Tween {

using namespace Engine;

void BezierDemo::OnStart() {
  curve = std::make_shared<BezierCurve>();
  for (const Vector3& point : {Vector3{0, 0, 0}, Vector3{1, 1, 1}, Vector3{5, 1, 1}, Vector3{3, 5, 1},
                               Vector3{-1.8f, 5, 1}, Vector3{-5.3f, 3.3f, 1}, Vector3{-6.8f, 0.24f, 1}}) {
    curve->AddPoint(point);
  }
  curve->GenerateCache(1);
  constexpr int kLast = 30;
  for (int i = 0; i <= kLast; ++i) {
    Ref<SceneObject> marker = SceneObject::Create(fmt::format("temp{}", i));
    marker->SetParent(Owner());
    marker->GetTransform()->SetPosition(*curve->Evaluate(static_cast<float>(i) / kLast));
  }
}

}  // namespace Omber::Tween
