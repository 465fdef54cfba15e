#pragma once

#include "engine/gpu/material.h"
#include "engine/gpu/mesh.h"
#include "engine/gpu/render_texture.h"

/// Draws at once, and sets values for all shaders. `CommandBuffer` records the same steps for later.
///
///     Graphics::Blit(photo, small);                       // scaled over the whole target
///     Graphics::SetGlobalVector(kWind, {1, 0, 0, 0.3f});
namespace Engine {

class Graphics {
  REFLECT()
 public:
  /// Draws `source` over all of `target`; without a target, over the screen. The material reads the source as
  /// "_MainTex". The target stays the active one afterwards.
  static void Blit(const std::shared_ptr<Texture>& source, const std::shared_ptr<RenderTexture>& target,
                   const std::shared_ptr<Material>& material = nullptr, int32_t pass = 0);
  /// Draws like `Blit`, with a material that reads the source four times, each time moved by one of these offsets in
  /// pixels.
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
  /// Shaders read an empty buffer once this one has been disposed.
  static void SetGlobalBuffer(int32_t id, const std::shared_ptr<GpuBuffer>& value);
  static void SetGlobalConstants(int32_t id, const std::shared_ptr<GpuBuffer>& value, int32_t offset, int32_t size);
  /// Switches a keyword on or off for every shader that declares it.
  static void SetKeyword(const Text& keyword, bool enabled);
  static bool IsKeywordEnabled(std::string_view keyword);
  static Vector4 GetGlobalVector(int32_t id);
  static Matrix4x4 GetGlobalMatrix(int32_t id);
  static std::shared_ptr<Texture> GetGlobalTexture(int32_t id);

  /// The name of the pipeline that draws. Shaders leave out the passes of other pipelines. None stands for the built-in
  /// path.
  PROPERTY static Text PipelineName();
  static void SetPipelineName(Text name);
  /// Swaps the front and the back of all faces, for drawing a mirrored world.
  PROPERTY static bool InvertFaces();
  static void SetInvertFaces(bool invert);
  /// Whether depth is reversed and textures begin with their top row, as on some devices. It is settled before anything
  /// is drawn.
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
  static void Push();  ///< Saves the matrices; `Pop` restores them.
  static void Pop();
  static void LoadOrtho();
  static void LoadPixels();  ///< Makes coordinates count the target's pixels, from the lower left corner.
  static void MultiplyMatrix(const Matrix4x4& matrix);
  /// Gets a pass of the material ready for drawing. Returns false when there is no such pass.
  static bool SetPass(const std::shared_ptr<Material>& material, int32_t pass);
  static void Quad(const Rect& uv, const Rect& place, float z = 0);
  /// Draws a quad. Its corners are given in order around it, with their texture coordinates.
  static void Quad(const Array<Vector2>& uv, const Array<Vector3>& corners);
  static void Clear(bool depth, bool colour, const Color& background, float depthValue = 1);
};

}  // namespace Engine
