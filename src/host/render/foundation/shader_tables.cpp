/*
 * Builds the triangle and the matrices for drawing over a whole target, each at its first use. The
 * matrices stay as they were first worked out, so the device's capabilities have to be known by
 * then. The meshes are checked at each call and made again once they have been destroyed.
 */
#include "host/render/foundation/shader_tables.h"

#include "host/render/foundation/global_utils.h"
#include "host/render/foundation/rendering_matrices.h"

namespace Vesko::Shaders {
namespace {

using Engine::Matrix4x4;
using Engine::Mesh;

Matrix4x4 OnDevice(const Matrix4x4& projection, bool intoTexture) {
  const DeviceCapabilities& device = GlobalUtils::Device();
  // The flip is only asked for when drawing into a texture on a device whose uv starts at the top.
  return RenderingUtils::GetGPUProjectionMatrix(projection, intoTexture && device.UVStartAsTop, device.ReversedZBuffer);
}

std::shared_ptr<Mesh> CreateBaseFullScreen(bool reverse) {
  using Vertex = FullScreenShaderProperties::FullScreenVertex;
  // The fourth number counts the vertices.
  static constexpr Vertex kVertices[] = {{{-1, -1, 1, 0}, {0, 0}}, {{-1, 3, 1, 1}, {0, 2}}, {{3, -1, 1, 2}, {2, 0}}};
  // The long edge runs through (1, 1), so the triangle covers the square from -1 to 1, and uv goes
  // from 0 to 1 within it.
  auto mesh = std::make_shared<Mesh>();
  mesh->SetName(reverse ? "Inv FullScreen" : "FullScreen");
  mesh->SetVertexLayout(3, {{Engine::VertexAttribute::Position, Engine::VertexFormat::Float32, 4},
                            {Engine::VertexAttribute::Uv0, Engine::VertexFormat::Float32, 2}});
  mesh->WriteVertices(std::as_bytes(std::span(kVertices)), 0);
  mesh->SetTriangles(reverse ? Engine::Array<int32_t>{0, 2, 1} : Engine::Array<int32_t>{0, 1, 2});
  mesh->Apply(true);
  return mesh;
}

const std::shared_ptr<Mesh>& Kept(std::shared_ptr<Mesh>& mesh, bool reverse) {
  if (!mesh || mesh->IsDestroyed()) mesh = CreateBaseFullScreen(reverse);
  return mesh;
}

}  // namespace

const Matrix4x4& FullScreenShaderProperties::FSMatrix() {
  // With reversed depth the identity gets m22 = -0.5 and m23 = 0.5, so the triangle's z of 1
  // becomes 0, the far end.
  static const Matrix4x4 matrix = OnDevice(Matrix4x4::Identity(), false);
  return matrix;
}
const Matrix4x4& FullScreenShaderProperties::FSMatrixRT() {
  static const Matrix4x4 matrix = OnDevice(Matrix4x4::Identity(), true);
  return matrix;
}
const Matrix4x4& FullScreenShaderProperties::FSMatrixRotate() {
  static const Matrix4x4 matrix = OnDevice(GlobalUtils::VulkanRotate, false);
  return matrix;
}

const std::shared_ptr<Mesh>& FullScreenShaderProperties::FullScreen() {
  // The pointer stays on the heap for good, so its destructor doesn't run during exit.
  static auto& mesh = *new std::shared_ptr<Mesh>();
  return Kept(mesh, false);
}
const std::shared_ptr<Mesh>& FullScreenShaderProperties::InvFullScreen() {
  static auto& mesh = *new std::shared_ptr<Mesh>();
  return Kept(mesh, true);
}

}  // namespace Vesko::Shaders
