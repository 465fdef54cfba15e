#pragma once

#include "engine/gpu/material.h"
#include "engine/gpu/mesh.h"
#include "engine/gpu/render_texture.h"

/// Drawing at once, and what all shaders share. `CommandBuffer` records the same for later.
///
///     Graphics::Blit(photo, small);                       // scaled over the whole target
///     Graphics::SetGlobalVector(kWind, {1, 0, 0, 0.3f});
namespace Engine {

class Graphics {
  REFLECT()
 public:
  /// Draws `source` over all of `target`; no target is the screen. The material gets the source as "_MainTex". Leaves the
  /// target active.
  static void Blit(const std::shared_ptr<Texture>& source, const std::shared_ptr<RenderTexture>& target,
                   const std::shared_ptr<Material>& material = nullptr, int32_t pass = 0);
  /// Through a material that reads the source four times, moved by these offsets in pixels.
  static void BlitFourTaps(const std::shared_ptr<Texture>& source, const std::shared_ptr<RenderTexture>& target,
                           const std::shared_ptr<Material>& material, const Array<Vector2>& offsets);
  static void DrawMesh(const std::shared_ptr<Mesh>& mesh, const Matrix4x4& toWorld,
                       const std::shared_ptr<Material>& material, int32_t subMesh = 0, int32_t pass = 0);

  static void SetGlobalFloat(int32_t id, float value);
  static void SetGlobalInt(int32_t id, int32_t value);
  static void SetGlobalVector(int32_t id, const Vector4& value);
  static void SetGlobalColor(int32_t id, const Color& value);
  static void SetGlobalMatrix(int32_t id, const Matrix4x4& value);
  static void SetGlobalTexture(int32_t id, const std::shared_ptr<Texture>& value);
  static void SetGlobalBuffer(int32_t id, const std::shared_ptr<GpuBuffer>& value);  ///< Empty once disposed.
  static void SetGlobalConstants(int32_t id, const std::shared_ptr<GpuBuffer>& value, int32_t offset, int32_t size);
  static void SetKeyword(const Text& keyword, bool enabled);  ///< For every shader that declares it.
  static bool IsKeywordEnabled(std::string_view keyword);
  static Vector4 GetGlobalVector(int32_t id);
  static Matrix4x4 GetGlobalMatrix(int32_t id);
  static std::shared_ptr<Texture> GetGlobalTexture(int32_t id);

  /// Chooses among the passes of a shader; those of other pipelines are left out. None is the built-in path.
  PROPERTY static Text PipelineName();
  static void SetPipelineName(Text name);
  /// Faces turn over, for drawing a mirrored world.
  PROPERTY static bool InvertFaces();
  static void SetInvertFaces(bool invert);
  /// Depth is reversed and textures begin at the top, as on some devices. Chosen before anything is drawn.
  HIDDEN static bool IsTopLeft();
};

/// Shapes drawn one by one into the active target, with the first pass of a material.
///
///     DrawNow::Push();
///     DrawNow::LoadOrtho();                               // from 0 to 1 on both axes
///     DrawNow::SetPass(brush, 0);
///     DrawNow::Quad({0, 0, 1, 1}, {0.4f, 0.4f, 0.2f, 0.2f});
///     DrawNow::Pop();
class DrawNow {
  REFLECT()
 public:
  static void Push();  ///< Keeps the matrices until `Pop`.
  static void Pop();
  static void LoadOrtho();
  static void LoadPixels();  ///< The target's pixels, from the lower left corner.
  static void MultiplyMatrix(const Matrix4x4& matrix);
  static bool SetPass(const std::shared_ptr<Material>& material, int32_t pass);  ///< False when there is none.
  static void Quad(const Rect& uv, const Rect& place, float z = 0);
  /// Corners in order around it, with their texture coordinates.
  static void Quad(const Array<Vector2>& uv, const Array<Vector3>& corners);
  static void Clear(bool depth, bool colour, const Color& background, float depthValue = 1);
};

}  // namespace Engine
