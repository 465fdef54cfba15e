/*
 * Keeps the heights of a square water surface and carries them into a mesh, step by step.
 * `BuildPlane` gives the vertices, and `GenerateMatrix` lays out as many sensors. `UpdatePosJobs`
 * then writes the last waves to the mesh, takes the waiting impacts, pushes the sensors with
 * `WaterSolver` and spreads the waves with `WaterSolver2`. Listeners run in the middle of a step
 * and may dispose the surface, so `Exists` is asked again after them.
 */
#include "host/gameplay/water/water_identity.h"

#include "engine/jobs/jobs.h"

namespace Lumora::GamePlay {

using namespace Engine;

void PWaterIdentity::BuildPlane() {
  _plane = {};
  // The plane counts vertices and `_width` counts cells, so 4 cells need 5 vertices a side. Adding
  // 1 to the largest width would overflow.
  _plane.SetWidth(_width < std::numeric_limits<int32_t>::max() ? _width + 1 : _width);
  _plane.Create();
  CurMesh = _plane.CurMesh();
}

void PWaterIdentity::Create() {
  _vertices.Dispose();
  _shown.reset();
  BuildPlane();
  if (_plane.IsCreate()) _vertices = NativeArray<StandardVertexAttributes>(_plane.Identity().Vertices().Span());
  _plane.Dispose();
}

void PWaterIdentity::PreCreate(Array<StandardVertexAttributes>& vertices, Array<uint16_t>& indices) {
  BuildPlane();
  vertices = _plane.Identity().Vertices();
  indices = _plane.Identity().Indices();
}

void PWaterIdentity::ApplyData(const Array<StandardVertexAttributes>& vertices, const std::shared_ptr<Mesh>& mesh) {
  if (!vertices) throw ArgumentNullException("vertices");
  _vertices = NativeArray<StandardVertexAttributes>(vertices.Span());
  _shown.reset();
  CurMesh = mesh;
}

bool PWaterIdentity::Exists() const {
  return _sensors.IsCreated() && _vertices.IsCreated() && _sensors.Length() == _vertices.Length();
}

void PWaterIdentity::GenerateMatrix() {
  _sensors.Dispose();
  if (!_vertices.IsCreated()) return;
  // With a width of 3 the side is 4, so there must be 16 vertices, and the pulls take 4 * 6
  // floats, with a spare column at both ends of a row. The old sensors are gone before this check,
  // so a surface that fails it doesn't exist.
  const int64_t side = int64_t{_width} + 1;
  if (side > _vertices.Length() || side * side != _vertices.Length())
    throw InvalidOperationException("The water's vertices are no square of its width.");
  _side = static_cast<int32_t>(side);
  _sensors = NativeArray<MotionSensor>(_vertices.Length());
  _copyrightSensors = NativeArray<float>(_side * (_side + 2));
  for (int32_t i = 0; i < _sensors.Length(); ++i) _sensors[i].index = i;
}

void PWaterIdentity::AddImpact(const ImpactInfo& impact) {
  if (Exists()) _impactBuffer->push_back(impact);
}

float PWaterIdentity::GetHeight(const Vector3& place) const {
  if (!Exists()) return 0;
  const auto last = static_cast<float>(_side - 1);
  // Brings -0.5 to 0.5 onto 0 to `last`, and holds places outside at the edge. With 5 vertices a
  // side, 0.25 becomes 3.
  const auto cells = [&](float part) { return std::fmin(std::fmax((part + 0.5f) * last, 0.f), last); };
  const float x = cells(place.x), z = cells(place.z);
  // At the far edge `x` equals `last`. Starting one vertex earlier, with a part of 1, keeps
  // `vertex[1]` and the row `near + 1` within the sensors.
  const int32_t left = std::min(static_cast<int32_t>(x), _side - 2),
                near = std::min(static_cast<int32_t>(z), _side - 2);
  const auto along = [&](int32_t row) {
    const MotionSensor* vertex = &_sensors[left + _side * row];
    return std::lerp(vertex[0].strength, vertex[1].strength, x - static_cast<float>(left));
  };
  return std::lerp(along(near), along(near + 1), z - static_cast<float>(near));
}

void PWaterIdentity::TakeImpacts() {
  auto count = static_cast<int32_t>(_impactBuffer->size());
  if (MaxImpactPerFrame >= 2) {
    count = std::min(count, MaxImpactPerFrame);
    OnUpdate(count, _vertices.Length());
    count = std::min(count, static_cast<int32_t>(_impactBuffer->size()));  // a listener may have disposed the surface
  }
  _nativeHitBuffer.assign(_impactBuffer->begin(), _impactBuffer->begin() + count);
  _impactBuffer->clear();
}

void PWaterIdentity::UpdatePosJobs() {
  if (!Exists()) return;
  ApplyVertex(CurMesh);
  TakeImpacts();
  if (!Exists()) return;

  if (!_nativeHitBuffer.empty()) WaterSolver{_nativeHitBuffer, _sensors.Span(), _vertices.Span(), _side}.Execute();
  _solver2.pulls = _copyrightSensors.Span();
  _solver2.target = _sensors.Span();
  _solver2.vertices = _vertices.Span();
  _solver2.width = _solver2.height = _side;
  // Has to follow the impacts, whose pushes change the strengths it reads, and to end before the
  // first row, which overwrites them.
  _solver2.CalculatePulls();
  constexpr int32_t kWorthJobs = 20'000, kVerticesInBatch = 1 << 12;
  if (_vertices.Length() >= kWorthJobs) {
    Jobs::ScheduleEach(_side, kVerticesInBatch / _side, [this](int32_t row) { _solver2.Execute(row); }).Complete();
  } else {
    for (int32_t row = 0; row < _side; ++row) _solver2.Execute(row);
  }
}

void PWaterIdentity::ApplyVertex(const std::shared_ptr<Mesh>& mesh) {
  if (!mesh || !_vertices.IsCreated()) return;
  OnUpdateVertices(mesh, Exists());
  if (!_vertices.IsCreated()) return;
  // A mesh that already got everything needs only new positions. `Create` and `ApplyData` reset
  // `_shown`, so that the next write is a whole one again.
  if (_shown.lock() == mesh && mesh->VertexCount() == _vertices.Length()) {
    // Steps change no more than this.
    std::ranges::transform(_vertices, mesh->ChangeVertices().begin(), &StandardVertexAttributes::pos);
  } else {
    mesh->SetVertexLayout(_vertices.Length(), VertexLayout::Standard());
    mesh->WriteVertices(std::as_bytes(_vertices.Span()), 0);
    mesh->MarkDynamic();
    _shown = mesh;
  }
  mesh->RecalculateBounds();
  mesh->RecalculateNormals();
}

void PWaterIdentity::Dispose() {
  _sensors.Dispose();
  _copyrightSensors.Dispose();
  _vertices.Dispose();
  _impactBuffer->clear();
}

}  // namespace Lumora::GamePlay
