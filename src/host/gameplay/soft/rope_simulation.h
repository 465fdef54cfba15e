#pragma once

#include <optional>
#include <span>

#include "engine/jobs/native_array.h"
#include "host/gameplay/soft/verlet_rope.h"

namespace Lumora::Nimbra::Rope {

/// The rules by which ropes move. Derived classes have the points.
class RopeSimulation : public IVerletRopeSimulation {
 public:
  RopeSimulation(Engine::Ref<VerletRope> rope, RopeAttaches attaches, RopeForces forces);
  Engine::Vector3 GetPosition(int32_t index) override;
  void CreateRope(int32_t length, const Engine::Vector3& startPosition) override;
  void Simulate(float deltaTime) override;

 protected:
  virtual std::span<RopeSegment> Points() const = 0;
  virtual void SetLength(int32_t length) = 0;
  /// Moves all but the first point on, each at its speed.
  virtual void Coast(std::span<RopeSegment> points);

  /// What holds a rope together during one step.
  struct Ties {
    std::span<RopeSegment> points;
    float length, error;
    std::optional<Engine::Vector3> start, end;  // where the first and the last point are held

    /// Each of several passes goes from point to point, two points behind the pass before it. The result is that of one
    /// pass after another, but the processor needn't wait for one point to begin with the next.
    void Tighten(int64_t passes, int64_t firstStep, int64_t lastStep) const;
    int64_t StepsOf(int64_t passes) const { return std::ssize(points) - 1 + 2 * (passes - 1); }
  };
  virtual void Tighten(const Ties& ties, int64_t passes) const { ties.Tighten(passes, 1, ties.StepsOf(passes)); }

 private:
  std::span<RopeSegment> UsedPoints() const;  // `segmentLength` may have been set to another number
  void Pull(float deltaTime);
  void Tighten();

  Engine::Ref<VerletRope> _verletRope;
  RopeAttaches _verletRopeAttaches;
  RopeForces _verletRopeForces;
};

/// Moves a rope on the main thread. Every `VerletRope` has one of these.
class VerletRopeSimulationSerial : public RopeSimulation {
  REFLECT()
 public:
  VerletRopeSimulationSerial(Engine::Ref<VerletRope> rope, RopeAttaches attaches, RopeForces forces)
      : RopeSimulation(rope, std::move(attaches), std::move(forces)) {}
  void OnDispose() override {}

 private:
  HIDDEN std::span<RopeSegment> Points() const override { return _ropeSegments; }
  HIDDEN void SetLength(int32_t length) override { _ropeSegments.resize(static_cast<size_t>(length)); }

  HIDDEN mutable std::vector<RopeSegment> _ropeSegments;
};

/// Moves a rope with the help of all processors, which pays for very long ones. Its points go exactly where those of a
/// `VerletRopeSimulationSerial` do. Both lists are shared with the caller.
///
///     var rope = new VerletRopeSimulationParallel(settings, attaches, forces);
///     rope.CreateRope(5000, hook.Position);
///     rope.Simulate(Time.FixedDelta);
///     rope.OnDispose();
class VerletRopeSimulationParallel : public RopeSimulation {
  REFLECT()
 public:
  VerletRopeSimulationParallel(Engine::Ref<VerletRope> rope, RopeAttaches attaches, RopeForces forces);
  void OnDispose() override { _ropeSegments.Dispose(); }

 private:
  HIDDEN std::span<RopeSegment> Points() const override { return _ropeSegments.Span(); }
  HIDDEN void SetLength(int32_t length) override { _ropeSegments = Engine::NativeArray<RopeSegment>(length); }
  HIDDEN void Coast(std::span<RopeSegment> points) override;
  HIDDEN void Tighten(const Ties& ties, int64_t passes) const override;

  HIDDEN Engine::NativeArray<RopeSegment> _ropeSegments;
  HIDDEN const int32_t _processCount;
};

}  // namespace Lumora::Nimbra::Rope
