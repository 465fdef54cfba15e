/*
 * Moves a rope by one time step: points carry on at their speed, are accelerated by the world and
 * the listed forces, and are then drawn back to the right distance from their neighbours. Speed is
 * only the difference of two positions, so corrections in one step shape the next. The base class
 * keeps this order and works on what `Points` returns, while derived classes own the memory. For
 * long ropes, the parallel class spreads coasting and the correcting passes over jobs; forces stay
 * on the calling thread.
 */
#include "host/gameplay/soft/rope_simulation.h"

#include <atomic>
#include <thread>

#include "engine/application/hardware.h"
#include "engine/jobs/jobs.h"

namespace Lumora::Nimbra::Rope {

using namespace Engine;

namespace {

// `Pull` and `Tighten` change `posNow` later in the step but leave `posOld` alone, so what they do
// becomes speed in the next step.
void Advance(RopeSegment& point) {
  const Vector3 velocity = point.posNow - point.posOld;
  point.posOld = point.posNow;
  point.posNow += velocity;
}

// Each point takes half of the correction. At a distance of 3 and a `length` of 1, `half` is a
// third of `apart`, so both move by 1 and end 1 apart. Points that are too near get a negative
// factor, which pushes them away from each other.
void KeepDistance(Vector3& a, Vector3& b, float length, float error) {
  const Vector3 apart = a - b;
  const float square = apart.SquaredLength();
  // `error` is at least 0, so a distance of 0 stops here and is never divided by. Written with
  // `!`, the test stops on NaN too.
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
  constexpr int32_t kMostPoints = 1 << 20;
  if (length < 0 || length > kMostPoints) throw ArgumentOutOfRangeException("length");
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
  // `Coast` has to be first: it takes the speed from `posNow`, so a pull made before it would
  // count twice. `Tighten` is last, to correct what both have moved.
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
    // A copy, since a force that calls `CreateRope` may replace the memory of the points. That is
    // also why the index is tested again before the result is written.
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
  constexpr int32_t kMostPasses = 10'000;  // long before that, nothing moves any more
  const int32_t passes = std::min(_verletRope->solverIterations, kMostPasses);
  const std::span<RopeSegment> all = Points();
  if (all.empty() || passes <= 0) return;
  Ties ties = {UsedPoints(), _verletRope->ropeSegLen, std::max(0.f, _verletRope->constraintErrorValue), {}, {}};
  for (const auto& attach : *_verletRopeAttaches) {
    if (!attach || !attach->controlPoint) continue;
    const Vector3 place = attach->controlPoint->Position();
    if (attach->attachMode == VerletRopeAttach::AttachMode::AttachStart) ties.start = place;
    if (attach->attachMode == VerletRopeAttach::AttachMode::AttachEnd) ties.end = place;
  }
  if (ties.start) all.front().posNow = *ties.start;
  if (ties.end) all.back().posNow = *ties.end;
  // The end is tied to the last of all points. When `segmentLength` leaves that one out, the last
  // used point is another one and hangs free.
  if (ties.points.size() < all.size()) ties.end = std::nullopt;
  if (ties.points.size() > 1) Tighten(ties, passes);
}

// In each step, a pass corrects the pair that ends at point `step - 2 * pass`, so the pairs of one
// step share no point. 5 points and 3 passes take 8 steps: in step 5, pass 0 is already off the
// rope, pass 1 has points 2 and 3, and pass 2 has points 0 and 1.
void RopeSimulation::Ties::Tighten(int64_t passes, int64_t firstStep, int64_t lastStep) const {
  const int64_t last = std::ssize(points) - 1;
  for (int64_t step = firstStep; step <= lastStep; ++step) {
    int64_t pass = std::max<int64_t>(0, (step - last + 1) / 2);
    for (int64_t i = step - 2 * pass; i > 0 && pass < passes; i -= 2, ++pass) {
      Vector3 &a = points[static_cast<size_t>(i - 1)].posNow, &b = points[static_cast<size_t>(i)].posNow;
      if (i == 1 && start) a = *start;
      if (i == last && end) b = *end;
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

/// Each processor does some of the passes, and stays so far behind the one with the passes before that they never touch
/// the same points.
void VerletRopeSimulationParallel::Tighten(const Ties& ties, int64_t passes) const {
  constexpr int64_t kWorthJobs = 4000, kStepsAtOnce = 256, kLeastTogether = 4;
  // The passes are divided into groups, rounded up. 50 passes on 8 processors give groups of 7, so
  // there are 8 jobs, the last with a single pass, and `behind` is 12.
  const int64_t together = std::max(kLeastTogether, (passes + _processCount - 1) / _processCount);
  if (std::ssize(ties.points) < kWorthJobs || passes <= together) return RopeSimulation::Tighten(ties, passes);
  const int64_t count = (passes + together - 1) / together, behind = 2 * (together - 1);
  struct alignas(64) Progress {
    std::atomic<int64_t> step = 0;
  };
  // Each counter has a cache line to itself, so that storing one doesn't slow down the jobs that
  // read another.
  std::vector<Progress> done(static_cast<size_t>(count));
  // Jobs are begun in the order of their indices, so the one that another waits for is always under way.
  Jobs::ScheduleEach(static_cast<int32_t>(count), 1, [&](int32_t index) {
    const auto place = static_cast<size_t>(index);
    const int64_t own = std::min(together, passes - index * together), steps = ties.StepsOf(own);
    for (int64_t first = 1; first <= steps; first += kStepsAtOnce) {
      const int64_t last = std::min(first + kStepsAtOnce - 1, steps);
      // The last pass of the group before is `behind` steps later than its first. It must have
      // corrected the pair that ends at `last + 1`, as that pair still moves point `last`. For
      // steps 1 to 256 and a `behind` of 12, that is step 269. At the end of the rope, the minimum
      // keeps the number within the steps that the other job really does, or this one would wait
      // for ever.
      const int64_t needed = std::min<int64_t>(last + 1, std::ssize(ties.points) - 1) + behind;
      while (index > 0 && done[place - 1].step.load(std::memory_order_acquire) < needed) std::this_thread::yield();
      // All of them come from the other's cache, at the same time rather than one after another.
      for (int64_t i = first; i <= std::min<int64_t>(last, std::ssize(ties.points) - 1); i += 2)
        __builtin_prefetch(&ties.points[static_cast<size_t>(i)], 1);
      ties.Tighten(own, first, last);
      done[place].step.store(last, std::memory_order_release);
    }
  }).Complete();
}

}  // namespace Lumora::Nimbra::Rope
