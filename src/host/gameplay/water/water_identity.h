#pragma once

#include "engine/core/event.h"
#include "engine/jobs/native_array.h"
#include "host/gameplay/water/water_jobs.h"

namespace Lumora::GamePlay {

/// The waves of a water surface and its mesh. `PWaterSolver` owns one and steps it.
///
/// The order is: set `Width`, then `Create` or `ApplyData`, then `GenerateMatrix`. Before that, and after `Dispose`, the
/// surface doesn't exist: steps do nothing, and impacts are forgotten.
class PWaterIdentity {
  REFLECT()
 public:
  ~PWaterIdentity() { Dispose(); }

  PROPERTY int32_t Width() const { return _width; }  ///< In cells. Values below 1 are ignored.
  void SetWidth(int32_t value) {
    if (value >= 1) _width = value;
  }
  /// The most impacts that count in one step. The oldest ones count, and the others are dropped. With 0 or 1 there is
  /// no limit.
  int32_t MaxImpactPerFrame = 2;
  PROPERTY float Emissitity() const { return _solver2.emissitity; }  ///< See `PWaterSolver::Emissivity`.
  void SetEmissitity(float value) { _solver2.emissitity = value; }
  PROPERTY int32_t Damping() const { return _solver2.concentrated; }
  void SetDamping(int32_t value) { _solver2.concentrated = value; }
  std::shared_ptr<Engine::Mesh> CurMesh;  ///< Gets the waves.
  /// What has fallen in since the last step, the oldest first.
  const std::shared_ptr<std::vector<ImpactInfo>> _impactBuffer = std::make_shared<std::vector<ImpactInfo>>();

  /// Raised with the mesh before the waves are written to it, and with true when they are the ones that steps change.
  Engine::Event<std::shared_ptr<Engine::Mesh>, bool> OnUpdateVertices;
  /// Raised with the number of impacts of a step, and with that of the vertices. With `MaxImpactPerFrame` below 2 it isn't
  /// raised.
  Engine::Event<int32_t, int32_t> OnUpdate;

  void Create();  ///< Makes a flat surface and its mesh. One of 255 cells a side or more is an error in the log.
  void PreCreate(MARK(Out) Engine::Array<StandardVertexAttributes>& vertices,
                 MARK(Out) Engine::Array<uint16_t>& indices);
  /// Takes vertices that were made before, for a mesh that has them already.
  void ApplyData(const Engine::Array<StandardVertexAttributes>& vertices, const std::shared_ptr<Engine::Mesh>& mesh);
  /// Begins with still water. Throws `InvalidOperationException` when the vertices are no square of `Width` cells a side.
  void GenerateMatrix();
  void AddImpact(const ImpactInfo& impact);
  float GetHeight(const Engine::Vector3& place) const;  ///< See `PWaterSolver::GetHeight`.
  void UpdatePosJobs();                                 ///< One step. The mesh gets the waves of the step before.
  void Tick() { UpdatePosJobs(); }
  void ApplyVertex(const std::shared_ptr<Engine::Mesh>& mesh);  ///< Writes the waves into a mesh.
  void Dispose();

  HIDDEN bool Exists() const;
  HIDDEN std::span<const MotionSensor> Sensors() const { return _sensors.Span(); }

 private:
  HIDDEN void BuildPlane();
  HIDDEN void TakeImpacts();

  int32_t _width = 1;
  int32_t _side = 0;  // in vertices, since `GenerateMatrix`
  HIDDEN WaterSolver2 _solver2;
  HIDDEN Engine::NativeArray<MotionSensor> _sensors;
  HIDDEN Engine::NativeArray<float> _copyrightSensors;  // what neighbours see of them in a step
  HIDDEN Engine::NativeArray<StandardVertexAttributes> _vertices;
  HIDDEN std::vector<ImpactInfo> _nativeHitBuffer;  // of this step
  HIDDEN StandardPlane _plane;
  HIDDEN std::weak_ptr<Engine::Mesh> _shown;  // has all of the vertices, but for their last places
};

}  // namespace Lumora::GamePlay
