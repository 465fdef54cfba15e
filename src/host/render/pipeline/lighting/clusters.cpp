/*
 * Sorts lights into a grid of clusters that divides the camera's view, with a compute shader doing
 * the tests. `LightClusters::Setup` makes room in the buffers, writes the lights as spheres, has
 * `ClusterUtils` record the culling and then binds the results globally for the shaders that draw.
 * The order of the recorded commands matters, because the culling reads the spheres written before
 * it. Both kernels get the shape of the grid from the same `ClusterParamsBuffer`.
 */
#include "host/render/pipeline/lighting/clusters.h"

#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {

using Names = Shaders::ClusterCullingShaderConstants;

ClusterUtils::ClusterParamsBuffer ClusterUtils::ClusterParamsBuffer::Create(
    const CameraFrustum& frustum, const Matrix4x4& localToWorld, const Vector3Int& dimension) {
  // A dimension below 1 counts as 1, so the product in the fourth place, from which the number of
  // thread groups follows, is never 0. For 32, 16 and 16 it is 8192.
  const int32_t x = std::max(dimension.x, 1), y = std::max(dimension.y, 1), z = std::max(dimension.z, 1);
  return {frustum, {x, y, z, x * y * z}, localToWorld};
}
// A row of n clusters has n + 1 corners along its axis, as neighbours share theirs. The grid of
// 32, 16 and 16 has 33 * 17 * 17 = 9537 corners.
Vector3Int ClusterUtils::ClusterParamsBuffer::CornerDimension() const {
  return {clusterDimension[0] + 1, clusterDimension[1] + 1, clusterDimension[2] + 1};
}
int32_t ClusterUtils::ClusterParamsBuffer::CornerCount() const {
  const Vector3Int corners = CornerDimension();
  return corners.x * corners.y * corners.z;
}
// These values belong to the shader and not to one kernel, so both the culling and the corners
// take them from here. They have to be recorded before the dispatch that reads them.
void ClusterUtils::ClusterParamsBuffer::SetupShaderProperties(
    Engine::CommandBuffer& commands, const std::shared_ptr<Engine::ComputeShader>& shader) const {
  commands.SetComputeFloats(
      shader, Names::CameraFrustum, {cameraFrustum.x, cameraFrustum.y, cameraFrustum.z, cameraFrustum.w});
  commands.SetComputeInts(
      shader, Names::ClusterDimension, Engine::Array<int32_t>(std::span<const int32_t>(clusterDimension)));
  commands.SetComputeFloats(
      shader, Names::LocalToWorldMatrix, Engine::Array<float>(std::span(localToWorldMatrix.Data(), 16)));
}

void ClusterUtils::EnsureResultBuffers(const Vector3Int& dimension, int32_t countPerCluster,
                                       StructuredBuffer<int32_t>& indexMap, StructuredBuffer<int32_t>& validCounts,
                                       bool createMemory) {
  // The index map has `countPerCluster` places for each cluster, and the counts have one. With
  // 8192 clusters and 8 lights for each, that makes 65536 and 8192 elements.
  const int32_t clusters = dimension.x * dimension.y * dimension.z;
  indexMap.Ensure(createMemory, clusters * countPerCluster);
  validCounts.Ensure(createMemory, clusters);
}

void ClusterUtils::CullingDirectly(
    Engine::CommandBuffer& commands, const ClusterParamsBuffer& parameters,
    const std::shared_ptr<Engine::ComputeShader>& shader, const StructuredBuffer<Vector4>& spheres,
    int32_t validSpheresCount, int32_t maxCountPerCluster, const StructuredBuffer<int32_t>& indexMap,
    const StructuredBuffer<int32_t>& validCounts) {
  // With no place for a light or no room for spheres there is nothing to test. The shader is first
  // used after this, so it isn't needed in that case.
  if (maxCountPerCluster < 1 || spheres.Count() < 1) return;
  const int32_t kernel = shader->FindKernel(Names::ComputeCullingDirectly);
  parameters.SetupShaderProperties(commands, shader);
  spheres.Bind(commands, shader, kernel, Names::SRV_CullingSpheres);
  indexMap.Bind(commands, shader, kernel, Names::UAV_IndexMapping);
  validCounts.Bind(commands, shader, kernel, Names::UAV_ValidCounts);
  commands.SetComputeInts(shader, Names::ClusterParams, {maxCountPerCluster, validSpheresCount, 0, 0});
  // Rounds up, so that a last group that is only partly filled still runs: 8192 clusters need 256
  // groups of 32, and 8193 would need 257.
  commands.Dispatch(shader, kernel, (parameters.clusterDimension[3] + GroupSize - 1) / GroupSize, 1, 1);
}

// Unlike `CullingDirectly`, this throws when the shader or its kernel is absent. The buffer needs
// room for `CornerCount()` points; 9537 corners take 299 groups.
void ClusterUtils::GetClusterCorners(Engine::CommandBuffer& commands, const ClusterParamsBuffer& parameters,
                                     const std::shared_ptr<Engine::ComputeShader>& shader,
                                     const GpuBufferPtr& corners) {
  if (!shader) throw Engine::ArgumentNullException("shader");
  if (!shader->HasKernel(Names::ComputeCorners)) throw Engine::InvalidOperationException("There is no such kernel.");
  const int32_t kernel = shader->FindKernel(Names::ComputeCorners);
  commands.SetComputeBuffer(shader, kernel, Names::UAV_Corner, corners);
  parameters.SetupShaderProperties(commands, shader);
  commands.Dispatch(shader, kernel, (parameters.CornerCount() + GroupSize - 1) / GroupSize, 1, 1);
}

void LightClusters::Setup(Engine::CommandBuffer& commands, const RenderingData& renderingData) {
  const CameraData& camera = renderingData.cameraData;
  const LightData& lights = renderingData.lightData;
  const int32_t mostPerCluster = VeskoRenderPipeline::MaxVisibleLightsPerCluster();
  const int32_t clusters = Dimension.x * Dimension.y * Dimension.z;
  commands.SetKeyword(Shaders::LightConstants::Keywords::ClusterLight, true);
  ClusterUtils::EnsureResultBuffers(Dimension, mostPerCluster, _indexMap, _validCounts, false);
  _spheres.Ensure(false, lights.maxVisibleLightsCount);

  // The spheres are brought into the camera's space with the world-to-local matrix, while the
  // parameters below carry its counterpart, local-to-world.
  const std::vector<Vector4> found = RenderingUtils::GetLightSphere(
      lights.visibleLights, lights.mainLightIndex, camera.cameraDescriptor.worldToLocalMatrix);
  // There can be more spheres than the buffer was sized for. The smaller number limits both the
  // write and the test, so nothing goes past the end of the buffer.
  const int32_t count = std::min(lights.maxVisibleLightsCount, static_cast<int32_t>(found.size()));
  commands.WriteBytes(_spheres.Buffer(), std::as_bytes(std::span(found).first(static_cast<size_t>(count))));
  const auto parameters =
      ClusterUtils::ClusterParamsBuffer::Create(camera.frustum, camera.cameraDescriptor.localToWorldMatrix, Dimension);
  // The limit for a cluster never exceeds `mostPerCluster`, for which the index map was sized
  // above. With 3 lights and room for 8, it is 3.
  ClusterUtils::CullingDirectly(
      commands, parameters, VeskoRenderPipeline::Asset()->Find(&AdditionalRenderAssets::clusterCuller), _spheres, count,
      std::min(count, mostPerCluster), _indexMap, _validCounts);
  _indexMap.Bind(commands, Shaders::CameraCluster::SRV_IndexMapping);
  _validCounts.Bind(commands, Shaders::CameraCluster::SRV_ValidCounts);
  commands.SetGlobalVector(Shaders::CameraCluster::ClusterFrustum, camera.frustum);
  // The vector takes floats, so the integer dimensions are converted; the fourth is the number of
  // clusters, 8192.
  commands.SetGlobalVector(
      Shaders::CameraCluster::ClusterDimension, {static_cast<float>(Dimension.x), static_cast<float>(Dimension.y),
                                                 static_cast<float>(Dimension.z), static_cast<float>(clusters)});
}

void LightClusters::Dispose() {
  _spheres.Dispose();
  _indexMap.Dispose();
  _validCounts.Dispose();
}

}  // namespace Vesko
