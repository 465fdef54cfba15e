/*
 * Grows lines point by point and keeps them for baking into meshes. `Draw` sets evenly spaced
 * targets up to the given place and gives the line's width curve a key for each one it adds to a
 * begun line. `Tick` lets the current `LineAnimation` move its points and hands their positions to
 * the renderer. `Setup` has to come before `Draw`, which reads the mouth's position and creates
 * lines from the template. Ended lines stay in `TotalLines`, from which the mesh methods read,
 * until `Clear`.
 */
#include "host/components/lines/draw_line_controller.h"

#include "host/gameplay/meshes/mesh_tool.h"

namespace App::Main {

using namespace Engine;
using Lumora::GamePlay::PMeshData;
using Lumora::GamePlay::PMeshTool;

void DrawLineController::Setup(const std::shared_ptr<SceneObject>& lineTemplate, const Ref<Transform>& spawnPos,
                               float lineWidth, float drawStep, int32_t lineSmoothness, int32_t fadeCount,
                               float minWidth, float breakTime) {
  _template = lineTemplate;
  _spawnPos = spawnPos;
  _lineWidth = lineWidth;
  _drawStep = drawStep;
  _lineSmoothness = lineSmoothness;
  _fadeCount = fadeCount;
  _minWidth = minWidth;
  _breakTime = breakTime;
}

void DrawLineController::Tick() {
  if (!_curLineAnimation || !CurLineRenderer) return;
  _curLineAnimation->UpdatePoints();
  CurLineRenderer->SetPoints(_curLineAnimation->GetPositions());
}

void DrawLineController::Draw(const Vector3& posWS, float lifeTime) {
  constexpr size_t kMostPoints = 1 << 16;
  if (IsBreak()) {
    // The old line has to be let go first, since `CreateLine` does nothing while there is a
    // `CurLineRenderer`.
    EndDrawLine();
    CreateLine();
  }
  const auto& points = *_curLineAnimation->Points;
  const Vector3 mouth = _spawnPos->Position();
  // The first point adds no width key, because `AddCurvePositions` puts one into an empty curve by
  // itself.
  if (points.empty()) return _curLineAnimation->AddPoint(mouth, posWS, lifeTime);

  // Measured from where the last point will land, not from where it is flying now, so the spacing
  // doesn't depend on the flight.
  const Vector3 last = points.back().TargetPositionWS;
  const float distance = Vector3::Distance(last, posWS);
  if (!(distance >= _drawStep)) return;
  // Only whole steps are drawn. With a step of 0.02 and a distance of 0.05 this gives 2 points, at
  // 0.02 and 0.04, and the remaining 0.01 counts towards the next call.
  const float steps = std::floor(distance / _drawStep);
  // This has to precede the cast to an integer: a step of 0 makes `steps` infinite or NaN, and
  // both fail here. A line holds at most 65536 points.
  if (!(steps >= 1 && steps <= static_cast<float>(kMostPoints - std::min(kMostPoints, points.size()))))
    throw InvalidOperationException("The points of the line lie too close together.");
  const Vector3 step = (posWS - last) / distance * _drawStep;
  const auto count = static_cast<int32_t>(steps);
  for (int32_t i = 1; i <= count; ++i)
    _curLineAnimation->AddPoint(mouth, last + step * static_cast<float>(i), lifeTime);
  AddCurvePositions(CurLineRenderer, count);
}

void DrawLineController::EndDrawLine() {
  CurLineRenderer = nullptr;
  _curLineAnimation = nullptr;
}

bool DrawLineController::IsBreak() const {
  if (!CurLineRenderer || !_curLineAnimation) return true;
  const auto& points = *_curLineAnimation->Points;
  // `Time` grows only in `Tick` and stops once it reaches the point's `LifeTime`, so a pause is
  // noticed only if `_breakTime` is below the value at which it stops. A line with a single point
  // isn't broken by a pause.
  return points.size() >= 2 && points.back().Time > _breakTime;
}

void DrawLineController::CreateLine() {
  if (CurLineRenderer) return;
  if (!_template || !_template->GetComponent<LineRenderer>())
    throw InvalidOperationException("The template of the lines has no LineRenderer.");
  const Ref<SceneObject> line = _template->Copy();
  CurLineRenderer = line->GetComponent<LineRenderer>();
  CurLineRenderer->widthMultiplier = _lineWidth;
  _curLineAnimation = std::make_shared<LineAnimation>();
  TotalLines->push_back(line);
  _totalLineAnimation.push_back(_curLineAnimation);
  // Comes after the line was added to `TotalLines`, whose size gives the sorting order: 0 for the
  // first line, 1 for the second.
  InitLine();
}

void DrawLineController::InitLine() {
  CurLineRenderer->capVertices = CurLineRenderer->cornerVertices = _lineSmoothness;
  // The points are positions in the world, so the place of the copied object must not shift them.
  CurLineRenderer->useWorldSpace = true;
  CurLineRenderer->sortingOrder = static_cast<int32_t>(TotalLines->size()) - 1;  // above the earlier ones
}

// Adds `count` keys, one pass for each, and lets the newest ones grow with every pass. With a
// `_fadeCount` of 4 and a `_minWidth` of 0.5 a step is 0.125. On a long line whose curve began
// empty, a new key copies the front's 0.5, leaves its own pass with 0.625, and has 0.75, 0.875 and
// 1 after the next three.
void DrawLineController::AddCurvePositions(const Ref<LineRenderer>& line, int32_t count) const {
  std::vector<Keyframe> keys;
  if (line->widthCurve) keys = line->widthCurve->Keys();
  if (keys.empty()) keys.push_back({0, 1});
  // At least 1, as it is a divisor below. The 64 bits keep `fading + 1` from overflowing.
  const int64_t fading = std::max(1, _fadeCount);
  const float step = (1 - _minWidth) / static_cast<float>(fading);
  for (; count > 0; --count) {
    keys.push_back(Keyframe(keys.front()));
    const auto length = static_cast<int64_t>(keys.size());
    for (int64_t i = std::max<int64_t>(0, length - fading - 1); i < length; ++i) {
      // The first keys are capped by their place, so the beginning of the line stays thin: in the
      // example 0.5, 0.625, 0.75 and 0.875, and 1 from the fifth on.
      const float most = i < fading + 1 ? std::min(1.f, step * static_cast<float>(i) + _minWidth) : 1;
      float& width = keys[static_cast<size_t>(i)].value;
      width = std::min(most, std::max(width, _minWidth) + step);
    }
  }
  const float part = 1 / static_cast<float>(keys.size());
  // All times are spread anew because the number of keys has changed. Four keys lie at 0.25, 0.5,
  // 0.75 and 1.
  for (size_t i = 0; i < keys.size(); ++i) keys[i].time = part + part * static_cast<float>(i);
  line->widthCurve = std::make_shared<AnimationCurve>(std::move(keys));  // the old one may belong to other lines, too
}

std::shared_ptr<Mesh> DrawLineController::GetMesh(int32_t index, bool useTransform) const {
  return GetMesh(nullptr, index, useTransform);
}
std::shared_ptr<Mesh> DrawLineController::GetMesh(const Ref<Camera>& camera, int32_t index, bool useTransform) const {
  if (index < 0) throw ArgumentOutOfRangeException("index");
  auto mesh = std::make_shared<Mesh>();
  const auto place = static_cast<size_t>(index);
  // An index past the last line isn't an error but gives an empty mesh, while a negative one
  // throws.
  if (place < TotalLines->size()) (*TotalLines)[place]->GetComponent<LineRenderer>()->Bake(mesh, camera, useTransform);
  return mesh;
}

Array<PMeshData> DrawLineController::GetTotalMeshList(bool useTransform) const {
  return GetTotalMeshList(nullptr, useTransform);
}
Array<PMeshData> DrawLineController::GetTotalMeshList(const Ref<Camera>& camera, bool useTransform) const {
  Array<PMeshData> meshes(TotalLines->size());
  for (size_t i = 0; i < meshes.Length(); ++i)
    meshes.Set(i, PMeshData::Of(GetMesh(camera, static_cast<int32_t>(i), useTransform)));
  return meshes;
}

std::shared_ptr<Mesh> DrawLineController::GetTotalMesh(bool useTransform) const {
  return GetTotalMesh(nullptr, useTransform);
}
std::shared_ptr<Mesh> DrawLineController::GetTotalMesh(const Ref<Camera>& camera, bool useTransform) const {
  return PMeshData::ToMesh(PMeshTool::Combine(GetTotalMeshList(camera, useTransform)));
}

void DrawLineController::Clear() {
  for (const Ref<SceneObject>& line : *TotalLines) Destroy(line);
  TotalLines->clear();
  _totalLineAnimation.clear();
  // Without this, the next `Draw` could go on with a renderer whose object was destroyed.
  EndDrawLine();
}

}  // namespace App::Main
