#pragma once

#include "engine/drawing/renderer.h"
#include "engine/math/gradient.h"

/// Hair that can be combed, cut and dyed.
namespace Lumora::NonHotfix::Tovrenna {

/// One strand of hair: a curve through four points, drawn as a ribbon.
///
///     var strand = new TovrennaCalculate();
///     strand.InitData(10, new float[10][]);
///     strand.InitColors(false, root, colours);
///     strand.ResetControlPoints(1, 0.5f);                                  // it stands upright
///     strand.controlPoints[3] += wind;
///     strand.LimitLength(0.5f);
///     strand.UpdatePositions(vertices, uvs, 0.5f, 10, number * 10, 3, false, false, 0.01f);
///     strand.UpdateColors(colors, false, colours, root, 0, 10, number * 10, false);
///
/// All strands of a head share three arrays, which `HeadCalculate` gives to the head's mesh. A strand has `vertCount` items
/// in each of them, from `offset` on: pairs of vertices from the root to the tip. It has six vertices or more.
class TovrennaCalculate {
  REFLECT()
 public:
  Engine::Array<Engine::Array<float>> lagrange;  ///< For each vertex, the weights of the four points.
  Engine::Array<Engine::Vector2> controlPoints = Engine::Array<Engine::Vector2>(4);       ///< From the root to the tip.
  bool flipped = false;                                                                   ///< Mirrors the texture.
  std::shared_ptr<Engine::Gradient> lerpGradient = std::make_shared<Engine::Gradient>();  ///< The colours shown.

  /// Fills `newlagrange`, which has an item for each vertex.
  void InitData(int32_t vertCount, const Engine::Array<Engine::Array<float>>& newlagrange);
  void ResetControlPoints(int32_t multiplier, float length);  ///< Makes the strand straight.
  // The first moves neighbouring points apart until their distance is at least a quarter of `length`, the second moves
  // them together until it is at most that.
  void EnsureMinimumLength(float length);
  void LimitLength(float length);
  Engine::Vector3 LagrangeStep(int32_t index) const;  ///< The place on the curve for a vertex.

  void InitColors(bool isBeard, const Engine::Color& rootColor, const std::shared_ptr<Engine::Gradient>& colorGradient);
  /// Wet hair is darker. With `now`, the colours only come closer together.
  void UpdateColors(const Engine::Array<Engine::Color>& colors, bool isBeard,
                    const std::shared_ptr<Engine::Gradient>& colorGradient, const Engine::Color& rootColor,
                    float wetFactor, int32_t vertCount, int32_t offset, bool now);
  void UpdatePositions(const Engine::Array<Engine::Vector3>& vertices, const Engine::Array<Engine::Vector2>& newuvs,
                       float length, int32_t vertCount, int32_t offset, int32_t textureFrameIndex, bool shaved,
                       bool razored, float width);
  /// Takes a picture from a texture with 32 columns and 8 rows of them.
  void UpdateUVS(const Engine::Array<Engine::Vector2>& newuvs, int32_t textureFrameIndex, int32_t vertCount,
                 int32_t offset, bool shaved, bool razored);

 private:
  void SetNormalUVS(const Engine::Array<Engine::Vector2>& uvs, int32_t frame, int32_t vertCount, int32_t offset) const;
  void SetShavedUVS(const Engine::Array<Engine::Vector2>& uvs, int32_t vertCount, int32_t offset, bool razored) const;
};

/// The head on which the hair grows.
class HeadCalculate {
  REFLECT()
 public:
  /// Gives the strands' arrays to the renderer's mesh.
  void UpdateMeshValues(Engine::Ref<Engine::SkinnedMeshRenderer> meshRenderer,
                        const Engine::Array<Engine::Color>& colors, const Engine::Array<Engine::Vector3>& vertices,
                        const Engine::Array<Engine::Vector2>& uvs);
};

}  // namespace Lumora::NonHotfix::Tovrenna
