#pragma once

#include <vector>

#include "engine/scene/scene_object.h"

/// Ropes that hang, swing and can be pulled.
namespace Lumora::Nimbra::Rope {

/// One point of a rope. Its speed is the way from `posOld` to `posNow`.
struct RopeSegment {
  REFLECT(struct)
  Engine::Vector3 posNow;
  Engine::Vector3 posOld;  ///< Where the point was one step earlier.

  RopeSegment() = default;
  explicit RopeSegment(const Engine::Vector3& position) : posNow(position), posOld(position) {}
};

/// Changes the force on each point of a rope, as wind or water does.
class IVerletRopeForce {
  REFLECT(interface)
 public:
  virtual ~IVerletRopeForce() = default;
  /// Gets the acceleration of a point so far, and returns the new one. To add wind, return `force` plus the wind.
  virtual Engine::Vector3 GetForce(const RopeSegment& ropeSegment, const Engine::Vector3& force) = 0;
};

/// Holds one end of a rope at an object.
class VerletRopeAttach {
  REFLECT()
 public:
  enum class AttachMode { AttachStart, AttachEnd };

  Engine::Ref<Engine::Transform> controlPoint;
  AttachMode attachMode = AttachMode::AttachStart;
};

using RopeAttaches = std::shared_ptr<std::vector<std::shared_ptr<VerletRopeAttach>>>;
using RopeForces = std::shared_ptr<std::vector<std::shared_ptr<IVerletRopeForce>>>;

/// Has the points of a rope and moves them.
class IVerletRopeSimulation {
  REFLECT(interface)
 public:
  virtual ~IVerletRopeSimulation() = default;
  /// Where a point is. It is (0, 0, 0) when there is no such point.
  virtual Engine::Vector3 GetPosition(int32_t index) = 0;
  /// Puts that many points to one place, where they rest.
  virtual void CreateRope(int32_t length, const Engine::Vector3& startPosition) = 0;
  virtual void Simulate(float deltaTime) = 0;
  virtual void OnDispose() = 0;
};

/// A rope: a chain of points that gravity pulls, and that keep their distance from their neighbours.
///
///     {"type": "Lumora.Nimbra.Rope.VerletRope", "segmentLength": 20,
///      "_verletRopeAttaches": [{"controlPoint": "#Hook"}, {"controlPoint": "#Hand", "attachMode": "AttachEnd"}]}
///
/// A `VerletRopeLineDrawer` or a `VerletRopeMeshDrawer` shows it.
class VerletRope : public Engine::Component {
  REFLECT()
 public:
  enum class UpdateMode { PhysicsStep, Manual };

  float ropeSegLen = 0.12f;       ///< The distance between neighbouring points.
  int32_t segmentLength = 30;     ///< The number of points. Only `CreateRope` changes it.
  int32_t solverIterations = 50;  ///< More of them make the rope stiffer.
  /// Points whose squared distance is no larger than this are left where they are.
  float constraintErrorValue = 0.0001f;
  Engine::Vector3 worldForces = {0, -9.8f, 0};  ///< The acceleration of all points.

  /// Moves the rope on by so many seconds. In the mode `PhysicsStep`, the rope does this by itself.
  void Simulate(float deltaTime);
  void CreateRope(int32_t length) { CreateRope(length, {}); }
  /// Makes a rope of so many points, all at one place.
  void CreateRope(int32_t length, const Engine::Vector3& startPosition);

  /// The point at this part of the rope, from 0 to 1.
  int32_t GetIndex(float percent) const;
  Engine::Vector3 GetPosition(float percent) const { return GetPositionByIndex(GetIndex(percent)); }
  /// Where a point is. It is (0, 0, 0) when there is no such point.
  Engine::Vector3 GetPositionByIndex(int32_t index) const;

  // The objects that hold the rope, by their places in the list.
  Engine::Ref<Engine::Transform> GetAttachPoint(int32_t index) const { return AttachAt(index)->controlPoint; }
  void SetAttachPoint(int32_t index, std::shared_ptr<VerletRopeAttach> attach) { AttachAt(index) = std::move(attach); }
  void AddAttachPoint(std::shared_ptr<VerletRopeAttach> attach) { _verletRopeAttaches->push_back(std::move(attach)); }
  void RemoveAttachPoint(int32_t index);
  void RemoveAttachPoint(const std::shared_ptr<VerletRopeAttach>& attach);

  // Forces call these two themselves.
  HIDDEN void AddForce(std::shared_ptr<IVerletRopeForce> force);
  HIDDEN void RemoveForce(const std::shared_ptr<IVerletRopeForce>& force);

 protected:
  void OnCreate() override { Begin(); }
  void OnFixedUpdate() override;
  void OnDestroy() override;

 private:
  std::shared_ptr<VerletRopeAttach>& AttachAt(int32_t index) const;
  void Begin();  // unless it has begun

  MARK(Stored) UpdateMode _updateMode = UpdateMode::PhysicsStep;
  MARK(Stored) RopeAttaches _verletRopeAttaches = std::make_shared<RopeAttaches::element_type>();
  HIDDEN RopeForces _verletRopeForces = std::make_shared<RopeForces::element_type>();
  HIDDEN std::shared_ptr<IVerletRopeSimulation> _simulation;
};

/// Lets the rope on the same object float: below the surface, what pulls a point down pushes it up, the more so the deeper
/// it is.
class UnderwaterDampingForce : public Engine::Component, public IVerletRopeForce {
  REFLECT()
 public:
  float waterSurface = 0;  ///< The height of the surface in the world.

  Engine::Vector3 GetForce(const RopeSegment& ropeSegment, const Engine::Vector3& force) override;

 protected:
  void OnCreate() override;
  void OnDestroy() override;

 private:
  HIDDEN std::shared_ptr<IVerletRopeForce> Share() { return {shared_from_this(), this}; }
  HIDDEN Engine::Ref<VerletRope> _verletRope;
};

}  // namespace Lumora::Nimbra::Rope
