#include "host/gameplay/soft/rope_simulation.h"

#include <optional>

#include "engine/application/hardware.h"
#include "engine/jobs/jobs.h"

namespace Lumora::Nimbra::Rope {

using namespace Engine;

namespace {

void Advance(RopeSegment& point) {
  const Vector3 velocity = point.posNow - point.posOld;
  point.posOld = point.posNow;
  point.posNow += velocity;
}

void KeepDistance(Vector3& a, Vector3& b, float length, float error) {
  const Vector3 apart = a - b;
  const float square = apart.SquaredLength();
  if (!(square > error) || square == length * length) return;
  const float distance = std::sqrt(square);
  const Vector3 half = apart * ((distance - length) / distance * 0.5f);
  a -= half;
  b += half;
  // Points that stand on one another exactly would stay so for ever, and the rope would never unfold.
  if (distance < length && apart.x == 0 && apart.z == 0) b.x += 1e-6f * (1 + std::fabs(b.x));
}

}  // namespace

RopeSimulation::RopeSimulation(Ref<VerletRope> rope, RopeAttaches attaches, RopeForces forces)
    : _verletRope(std::move(rope)), _verletRopeAttaches(std::move(attaches)), _verletRopeForces(std::move(forces)) {
  if (!_verletRopeAttaches) throw ArgumentNullException("attaches");
  if (!_verletRopeForces) throw ArgumentNullException("forces");
}

Vector3 RopeSimulation::GetPosition(int32_t index) {
  const std::span<RopeSegment> points = Points();
  return index >= 0 && static_cast<size_t>(index) < points.size()
             ? points[static_cast<size_t>(index)].posNow
             : Vector3();
}

void RopeSimulation::CreateRope(int32_t length, const Vector3& startPosition) {
  if (length < 0) throw ArgumentOutOfRangeException("length");
  if (static_cast<size_t>(length) != Points().size()) SetLength(length);
  _verletRope->segmentLength = length;
  std::ranges::fill(Points(), RopeSegment(startPosition));
}

std::span<RopeSegment> RopeSimulation::UsedPoints() const {
  const std::span<RopeSegment> points = Points();
  return points.first(std::min(points.size(), static_cast<size_t>(std::max(0, _verletRope->segmentLength))));
}

void RopeSimulation::Simulate(float deltaTime) {
  if (Points().empty()) return;
  Coast(UsedPoints());
  Pull(deltaTime);
  Tighten();
}

void RopeSimulation::Coast(std::span<RopeSegment> points) {
  for (size_t i = 1; i < points.size(); ++i) Advance(points[i]);
}

void RopeSimulation::Pull(float deltaTime) {
  const float square = deltaTime * deltaTime;
  const Vector3 worldForces = _verletRope->worldForces;
  if (_verletRopeForces->empty()) {
    for (RopeSegment& point : UsedPoints()) point.posNow += worldForces * square;
    return;
  }
  // A force may be a game's code, which may change the list and the rope.
  for (size_t i = 0; i < UsedPoints().size(); ++i) {
    const RopeSegment point = Points()[i];
    Vector3 total = worldForces;
    for (size_t k = 0; k < _verletRopeForces->size(); ++k) {
      const std::shared_ptr<IVerletRopeForce> force = (*_verletRopeForces)[k];
      total = force->GetForce(point, total);
    }
    if (i < Points().size()) Points()[i].posNow += total * square;
  }
}

void RopeSimulation::Tighten() {
  const std::span<RopeSegment> all = Points(), points = UsedPoints();
  const int64_t passes = _verletRope->solverIterations, last = std::ssize(points) - 1;
  if (all.empty() || passes <= 0) return;
  std::optional<Vector3> start, end;
  for (const auto& attach : *_verletRopeAttaches) {
    if (!attach || !attach->controlPoint) continue;
    if (attach->attachMode == VerletRopeAttach::AttachMode::AttachStart) start = attach->controlPoint->Position();
    if (attach->attachMode == VerletRopeAttach::AttachMode::AttachEnd) end = attach->controlPoint->Position();
  }
  if (start) all.front().posNow = *start;
  if (end) all.back().posNow = *end;

  const float length = _verletRope->ropeSegLen, error = std::max(0.f, _verletRope->constraintErrorValue);
  const bool endIsUsed = points.size() == all.size();
  // Each pass goes from point to point, two points behind the pass before it. The result is that of one pass after
  // another, but the processor needn't wait for one point to begin with the next.
  for (int64_t step = 1; step <= last + 2 * (passes - 1); ++step) {
    int64_t pass = std::max<int64_t>(0, (step - last + 1) / 2);
    for (int64_t i = step - 2 * pass; i > 0 && pass < passes; i -= 2, ++pass) {
      Vector3 &a = points[static_cast<size_t>(i - 1)].posNow, &b = points[static_cast<size_t>(i)].posNow;
      if (i == 1 && start) a = *start;
      if (i == last && endIsUsed && end) b = *end;
      KeepDistance(a, b, length, error);
    }
  }
}

VerletRopeSimulationParallel::VerletRopeSimulationParallel(Ref<VerletRope> rope, RopeAttaches attaches,
                                                           RopeForces forces)
    : RopeSimulation(std::move(rope), std::move(attaches), std::move(forces)),
      _processCount(std::max(1, Hardware::ProcessorCount())) {}

void VerletRopeSimulationParallel::Coast(std::span<RopeSegment> points) {
  constexpr int32_t kWorthJobs = 100'000;  // fewer points take less time than to wake the threads
  const auto count = static_cast<int32_t>(points.size());
  if (count < kWorthJobs) return RopeSimulation::Coast(points);
  const int32_t batch = std::max(0, count - _processCount) / _processCount + 1;
  Jobs::ScheduleEach(count, batch, [points](int32_t i) {
    if (i > 0) Advance(points[static_cast<size_t>(i)]);
  }).Complete();
}

}  // namespace Lumora::Nimbra::Rope
