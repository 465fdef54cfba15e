#pragma once

#include "host/render/pipeline/rendering_data.h"

namespace Vesko {

/// Finds on the device which lights reach which part of the view.
struct ClusterUtils {
  static constexpr int32_t GroupSize = 32;  ///< The threads of one group.

  struct ClusterParamsBuffer {
    static ClusterParamsBuffer Create(const CameraFrustum& frustum, const Matrix4x4& localToWorld,
                                      const Vector3Int& dimension);
    Vector3Int CornerDimension() const;
    int32_t CornerCount() const;
    void SetupShaderProperties(Engine::CommandBuffer& commands,
                               const std::shared_ptr<Engine::ComputeShader>& shader) const;

    Vector4 cameraFrustum;
    std::array<int32_t, 4> clusterDimension;  ///< x, y, z, and their product.
    Matrix4x4 localToWorldMatrix;
  };

  /// Makes room for the results of `CullingDirectly`.
  static void EnsureResultBuffers(const Vector3Int& dimension, int32_t countPerCluster,
                                  StructuredBuffer<int32_t>& indexMap, StructuredBuffer<int32_t>& validCounts,
                                  bool createMemory);
  /// Tests the first `validSpheresCount` spheres, given in the camera's space, against each cluster.
  static void CullingDirectly(Engine::CommandBuffer& commands, const ClusterParamsBuffer& parameters,
                              const std::shared_ptr<Engine::ComputeShader>& shader,
                              const StructuredBuffer<Vector4>& spheres, int32_t validSpheresCount,
                              int32_t maxCountPerCluster, const StructuredBuffer<int32_t>& indexMap,
                              const StructuredBuffer<int32_t>& validCounts);
  /// Writes the corners of all clusters, as points of the world.
  static void GetClusterCorners(Engine::CommandBuffer& commands, const ClusterParamsBuffer& parameters,
                                const std::shared_ptr<Engine::ComputeShader>& shader, const GpuBufferPtr& corners);
};

/// The lists of lights for the parts of a camera's view.
class LightClusters {
 public:
  static constexpr Vector3Int Dimension{32, 16, 16};
  void Setup(Engine::CommandBuffer& commands, const RenderingData& renderingData);
  void Dispose();

 private:
  StructuredBuffer<Vector4> _spheres;
  StructuredBuffer<int32_t> _indexMap;
  StructuredBuffer<int32_t> _validCounts;
};

}  // namespace Vesko
