#pragma once

#include "engine/core/delegate.h"
#include "engine/gpu/compute_shader.h"
#include "engine/gpu/material.h"
#include "engine/gpu/mesh.h"
#include "engine/gpu/target_name.h"

namespace Engine {

/// A list of drawing commands that can run again and again.
///
///     CommandBuffer commands("Glow");
///     commands.GetTemporary(kBlur, {.width = 128, .height = 128});
///     commands.Blit(TargetName::Camera(), TargetName(kBlur), blur);
///     commands.Blit(TargetName(kBlur), TargetName::Camera(), add);
///     commands.ReleaseTemporary(kBlur);
///     commands.Run();
///
/// Rules that callers may rely on:
/// - Arrays are copied when they are recorded; textures, meshes and materials are kept and read when the command runs.
/// - `GetTemporary` also publishes the texture as the global one of its id; taking a name that is still in use replaces
///   it. What is never released is freed after the frame's drawing.
/// - Setting a target resets the viewport to all of it; for the camera's target, to the camera's part of it.
/// - A texture given as colour and depth binds what it has: a depth texture depth alone, a colour texture its colour and,
///   where it has one, its depth buffer.
class CommandBuffer : public Object {
  REFLECT()
 public:
  explicit CommandBuffer(Text name = "");
  ~CommandBuffer() override;

  void Run() const;  ///< Runs all commands now.
  void Clear();
  PROPERTY int32_t Count() const;

  HIDDEN void GetTemporary(int32_t id, const RenderTextureSettings& settings, FilterMode filter = FilterMode::Point);
  HIDDEN void ReleaseTemporary(int32_t id);
  HIDDEN void SetTarget(const TargetName& colour, LoadAction load = LoadAction::Load,
                        StoreAction store = StoreAction::Store);
  HIDDEN void SetTarget(const TargetName& colour, const TargetName& depth, LoadAction colourLoad = LoadAction::Load,
                        LoadAction depthLoad = LoadAction::Load);
  void SetViewport(const Rect& pixels);
  void ClearTarget(bool depth, bool colour, const Color& background = {}, float depthValue = 1);
  void SetDepthBias(float bias, float slopeBias);
  /// Pass the projection as cameras have it: the device's own form is found for the target that is bound.
  void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection);

  void SetGlobalFloat(int32_t id, float value);
  void SetGlobalInt(int32_t id, int32_t value);
  void SetGlobalVector(int32_t id, const Vector4& value);
  void SetGlobalColor(int32_t id, const Color& value);
  void SetGlobalMatrix(int32_t id, const Matrix4x4& value);
  void SetGlobalVectors(int32_t id, const Array<Vector4>& values);
  void SetGlobalMatrices(int32_t id, const Array<Matrix4x4>& values);
  void SetGlobalFloats(int32_t id, const Array<float>& values);
  HIDDEN void SetGlobalTexture(int32_t id, const TargetName& texture);
  void SetGlobalBuffer(int32_t id, const std::shared_ptr<GpuBuffer>& buffer);
  void SetGlobalConstants(int32_t id, const std::shared_ptr<GpuBuffer>& buffer, int32_t offset, int32_t size);
  void SetKeyword(const Text& keyword, bool enabled);

  void DrawMesh(const std::shared_ptr<Mesh>& mesh, const Matrix4x4& toWorld, const std::shared_ptr<Material>& material,
                int32_t subMesh = 0, int32_t pass = 0);
  /// Shaders know the number of each copy as "_Instance", and the keyword INSTANCED is on.
  void DrawMeshInstanced(const std::shared_ptr<Mesh>& mesh, const Array<Matrix4x4>& toWorld, int32_t count,
                         const std::shared_ptr<Material>& material, int32_t subMesh = 0, int32_t pass = 0);
  /// Records a call to any other function that draws, such as one for the renderers that a camera sees.
  HIDDEN void Draw(Action<> draw);
  /// Draws `source` over all of `target`. The material reads the source as "_MainTex"; without one it is a plain copy.
  HIDDEN void Blit(const TargetName& source, const TargetName& target,
                   const std::shared_ptr<Material>& material = nullptr, int32_t pass = 0);
  /// Copies all pixels into the target or one of its smaller versions, which has the same format and size.
  HIDDEN void CopyTexture(const TargetName& source, const TargetName& target, int32_t targetMip = 0);

  void WriteBuffer(const std::shared_ptr<GpuBuffer>& buffer, const Array<float>& values, int32_t sourceStart = 0,
                   int32_t start = 0, int32_t count = -1);
  HIDDEN void WriteBytes(const std::shared_ptr<GpuBuffer>& buffer, std::span<const std::byte> bytes, size_t offset = 0);

  void SetComputeFloats(const std::shared_ptr<ComputeShader>& shader, int32_t id, const Array<float>& values);
  void SetComputeInts(const std::shared_ptr<ComputeShader>& shader, int32_t id, const Array<int32_t>& values);
  HIDDEN void SetComputeTexture(const std::shared_ptr<ComputeShader>& shader, int32_t kernel, int32_t id,
                                const TargetName& texture, int32_t mip = 0);
  void SetComputeBuffer(const std::shared_ptr<ComputeShader>& shader, int32_t kernel, int32_t id,
                        const std::shared_ptr<GpuBuffer>& buffer);
  void Dispatch(const std::shared_ptr<ComputeShader>& shader, int32_t kernel, int32_t groupsX, int32_t groupsY,
                int32_t groupsZ);

  void BeginSample(const Text& name);  ///< Begins a named group of lines in the drawing trace.
  void EndSample(const Text& name);

 private:
  struct Recording;
  void Add(std::function<void()> command);
  void AddRows(int32_t id, std::span<const float> rows);
  std::unique_ptr<Recording> _recording;
};

}  // namespace Engine
