/*
 * Shapes hair strands as ribbons along a cubic curve and writes their positions, texture places
 * and colours into arrays shared by a whole head. `InitData` must come first, as `LagrangeStep`
 * reads its weights to find places on the curve. The caller then sets and moves the control
 * points, and `UpdatePositions` turns them into pairs of vertices and calls `UpdateUVS`.
 * `UpdateColors` needs only the gradient and the lean of the second control point.
 */
#include "host/gameplay/clothes/tovrenna_calculate.h"

#include "engine/math/random.h"

namespace Lumora::NonHotfix::Tovrenna {

using namespace Engine;

namespace {

constexpr float kNodes[] = {0, 0.33f, 0.66f, 1};  // where the control points lie on the curve
constexpr float kColumn = 1 / 32.f, kRow = 1 / 8.f;

/// A strand's part of an array that all strands share. Places outside the array are an error.
template <class T>
class Part {
 public:
  Part(const Array<T>& all, int32_t offset) : _all(all), _offset(offset) {}
  // The array's limits count here, not the strand's. With 10 vertices to a strand, index 10 is the
  // next strand's first vertex.
  T& operator[](int32_t index) const { return _all[static_cast<size_t>(int64_t{_offset} + index)]; }

 private:
  const Array<T>& _all;
  const int32_t _offset;
};

}  // namespace

void TovrennaCalculate::InitData(int32_t vertCount, const Array<Array<float>>& newlagrange) {
  flipped = Random::Value() > 0.5f;
  lagrange = newlagrange;
  float t = 0;
  for (int32_t index = 0; index < vertCount; ++index, t += 1.f / static_cast<float>(vertCount)) {
    Array<float> weights(4);
    for (size_t i = 0; i < 4; ++i) {
      // A point's weight is 1 at its own node and 0 at the other three, so the curve passes
      // through all four points. For `t` = 0 the weights are 1, 0, 0, 0. With 10 vertices `t` ends
      // at about 0.9.
      float weight = 1;
      for (size_t j = 0; j < 4; ++j) {
        if (j != i) weight = weight * (t - kNodes[j]) / (kNodes[i] - kNodes[j]);
      }
      weights[i] = weight;
    }
    lagrange.Set(static_cast<size_t>(index), weights);
  }
}

void TovrennaCalculate::ResetControlPoints(int32_t multiplier, float length) {
  // With length 0.5 and multiplier 1, the heights are 0, 0.165, 0.33 and 0.5.
  for (size_t i = 0; i < 4; ++i) controlPoints[i] = Vector2::Up() * kNodes[i] * length * static_cast<float>(multiplier);
}

void TovrennaCalculate::EnsureMinimumLength(float length) {
  // Runs from the tip to the root, with `k` as 2, 1, 0. Points in the same place have no direction
  // between them and are left alone, which also avoids a division by zero.
  for (size_t k = 3; k-- > 0;) {
    const Vector2 way = controlPoints[k + 1] - controlPoints[k];
    const float distance = way.Length();
    if (distance > 0 && distance < 0.25f * length)
      controlPoints[k + 1] = controlPoints[k] + way * 0.25f * length / distance;
  }
}

void TovrennaCalculate::LimitLength(float length) {
  // Runs from the root to the tip, so that a point is measured from one already corrected. With
  // length 1, heights of 0, 0.33, 0.66 and 1 become 0, 0.25, 0.5 and 0.75.
  for (size_t k = 0; k < 3; ++k) {
    const Vector2 way = controlPoints[k + 1] - controlPoints[k];
    const float distance = way.Length();
    if (distance > 0 && distance > 0.25f * length)
      controlPoints[k + 1] = controlPoints[k] + way * 0.25f * length / distance;
  }
}

Vector3 TovrennaCalculate::LagrangeStep(int32_t index) const {
  const Array<float>& weights = lagrange[static_cast<size_t>(index)];
  Vector2 sum;
  for (size_t i = 0; i < 4; ++i) sum += controlPoints[i] * weights[i];
  return {sum.x, sum.y, 0};
}

void TovrennaCalculate::InitColors(bool isBeard, const Color& rootColor,
                                   const std::shared_ptr<Gradient>& colorGradient) {
  std::vector<GradientColorKey> colorKeys;
  std::vector<GradientAlphaKey> alphaKeys;
  for (int k = 0; k < 5; ++k) {
    // The times are about -0.27, 0.05, 0.37, 0.68 and 1. Unless it is a beard, the first colour
    // key gives way to the root colour at 0.
    const float time = static_cast<float>(k - 1) * 0.31666666f + 0.05f;
    colorKeys.push_back({{0, 1, 0, 1}, time});
    alphaKeys.push_back({1, time});
  }
  if (!isBeard) colorKeys[0] = {rootColor, 0};
  for (Gradient* gradient : {&*colorGradient, &*lerpGradient}) {
    gradient->SetColorKeys(colorKeys);
    gradient->SetAlphaKeys(alphaKeys);
  }
}

void TovrennaCalculate::UpdateColors(const Array<Color>& colors, bool isBeard,
                                     const std::shared_ptr<Gradient>& colorGradient, const Color& rootColor,
                                     float wetFactor, int32_t vertCount, int32_t offset, bool now) {
  // An upright point gives 0 and a level one gives 1. The root colour stays unmixed until `y`
  // falls below about 0.77.
  const float bend = std::max(0.f, (1 - controlPoints[1].Normalized().y) * 1.3f - 0.3f);
  // These keys are a copy, so the darkening doesn't add up in `colorGradient` from call to call.
  std::vector<GradientColorKey> keys = colorGradient->ColorKeys();
  if (!isBeard) {
    if (keys.size() < 2) throw ArgumentException("The gradient needs two colours or more.", "colorGradient");
    keys[0].color = Color::Lerp(rootColor, keys[1].color, bend);
  }
  if (wetFactor > 0 && !now) {
    for (GradientColorKey& key : keys) key.color = Color::Lerp(key.color, Color::Black(), wetFactor * 0.35f);
  }
  lerpGradient->SetColorKeys(std::move(keys));

  const Part strand(colors, offset);
  for (int32_t i = 0; i + 1 < vertCount; i += 2) {
    if (!now) strand[i + 1] = lerpGradient->Evaluate(static_cast<float>(i) / static_cast<float>(vertCount));
    strand[i] = strand[i + 1];
  }
}

void TovrennaCalculate::UpdatePositions(const Array<Vector3>& vertices, const Array<Vector2>& newuvs, float length,
                                        int32_t vertCount, int32_t offset, int32_t textureFrameIndex, bool shaved,
                                        bool razored, float width) {
  const Part strand(vertices, offset);
  const int32_t first = shaved ? 0 : 2;
  const float step = shaved ? 0 : length * 0.1f / static_cast<float>(vertCount);
  float depth = 0;
  // For now the even places hold the middle of the ribbon. Unless shaved, they begin at place 2,
  // which leaves place 0 for a point made from the direction of the first piece.
  for (int32_t index = 0; first + index < vertCount; index += 2) {
    depth += step;
    strand[first + index] = Vector3{0, 0, depth} + LagrangeStep(index);
  }
  if (!shaved) strand[0] = (strand[2] - strand[4]).Normalized() * width;

  // The ribbon's side is the mean of those of the parts before and after, which makes it smooth.
  Vector3 previous, side;
  // The next middle, at `i + 1`, is still untouched when it is read, as a round writes only `i -
  // 1` and `i`. The last pair has no middle after it, so the loop stops before it: with 10
  // vertices, `i` is 1, 3, 5, 7.
  for (int32_t i = 1; i < vertCount - 1; i += 2) {
    const Vector3 centre = strand[i - 1];
    const Vector3 across = Vector3::Cross(strand[i + 1] - centre, Vector3::Forward());
    side = (previous + across).Normalized() * width;
    strand[i] = centre + side;
    strand[i - 1] = centre - side;
    previous = across;
  }
  const Vector3 tip = strand[vertCount - 3];
  strand[vertCount - 2] = tip + side;
  strand[vertCount - 1] = tip;
  UpdateUVS(newuvs, textureFrameIndex, vertCount, offset, shaved, razored);
}

void TovrennaCalculate::UpdateUVS(const Array<Vector2>& newuvs, int32_t textureFrameIndex, int32_t vertCount,
                                  int32_t offset, bool shaved, bool razored) {
  if (shaved) SetShavedUVS(newuvs, vertCount, offset, razored);
  else SetNormalUVS(newuvs, textureFrameIndex, vertCount, offset);
}

void TovrennaCalculate::SetNormalUVS(const Array<Vector2>& uvs, int32_t frame, int32_t vertCount,
                                     int32_t offset) const {
  const Part strand(uvs, offset);
  const float u = static_cast<float>(frame % 32) * kColumn;
  // Rows count from the top. Frame 35 is column 3 of row 1, so `u` is 0.09375 and `bottom` is
  // 0.75. Frame 256 begins again at the first picture.
  const float bottom = static_cast<float>(frame / 32 % 8) * -kRow + 1 - kRow;
  // With four vertices the divisor would be zero.
  const float step = 0.124f / static_cast<float>((vertCount - 2) / 2 - 1);
  for (int32_t i = 0; i + 1 < vertCount; i += 2) {
    strand[i] = strand[i + 1] = {u, bottom + step * static_cast<float>(i / 2)};
    strand[flipped ? i + 1 : i].x = u + kColumn;
  }
}

void TovrennaCalculate::SetShavedUVS(const Array<Vector2>& uvs, int32_t vertCount, int32_t offset, bool razored) const {
  const Part strand(uvs, offset);
  for (int32_t i = 0; i + 1 < vertCount; i += 2) {
    const float v = static_cast<float>(i / 2) * kColumn / static_cast<float>(vertCount) * 2;
    // Shaved hair uses only a corner of the texture, less than 1/32 high. If razored, all vertices
    // share the point 0, 0.
    strand[i] = strand[i + 1] = razored ? Vector2() : Vector2{kColumn, v};
    strand[flipped ? i : i + 1].x = 0;
  }
}

void HeadCalculate::UpdateMeshValues(Ref<SkinnedMeshRenderer> meshRenderer, const Array<Color>& colors,
                                     const Array<Vector3>& vertices, const Array<Vector2>& uvs) {
  // The arrays hold all strands, so this belongs after the last strand has been written.
  const std::shared_ptr<Mesh> mesh = meshRenderer->SharedMesh();
  mesh->SetVertices(vertices);  // first, since the other two must have as many items
  mesh->SetColors(colors);
  mesh->SetUv(uvs);
  meshRenderer->SetSharedMesh(mesh);
}

}  // namespace Lumora::NonHotfix::Tovrenna
