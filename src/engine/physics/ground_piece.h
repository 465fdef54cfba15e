#pragma once

#include <algorithm>
#include <limits>
#include <vector>

namespace Engine {

/// A convex piece of ground in the world: a tile, or a triangle of a mesh.
///
/// Physics libraries look at each piece alone. Where one ends and the next begins, they take the hidden side of the next one
/// for a wall, or its edge for a bump, so that a body stops, hops or turns aside there. `TouchedSide` tells which side such
/// a body really touches, and the contact is moved to that.
template <class Vector>
struct GroundPiece {
  static constexpr float kNear = 0.05f;  // pieces that are closer to each other are joined

  struct Side {
    Vector normal;
    float height;        // along the normal
    bool isFace = true;  // triangles have others, too, on which nothing lies
    float Distance(const Vector& point) const { return Vector::Dot(normal, point) - height; }
  };
  std::vector<Vector> corners;
  std::vector<Side> sides;

  /// How far it reaches in this direction.
  float Reach(const Vector& direction) const {
    float reach = std::numeric_limits<float>::lowest();
    for (const Vector& corner : corners) reach = std::max(reach, Vector::Dot(corner, direction));
    return reach;
  }
  /// Below 0 inside.
  float Distance(const Vector& point) const {
    float distance = std::numeric_limits<float>::lowest();
    for (const Side& side : sides) distance = std::max(distance, side.Distance(point));
    return distance;
  }

  /// Whether a point on its surface is away from all edges.
  bool IsAmid(const Vector& point) const {
    return std::ranges::count_if(sides, [&](const Side& side) { return side.Distance(point) > -kNear; }) <= 1;
  }

  /// The side that a body touches at `point`, when the contact has a `normal` that is only due to the seam between this
  /// piece and those `beside` it, or to rounding. None when the contact is right as it is. `center` is the body's.
  const Side* TouchedSide(const Vector& point, const Vector& normal, const Vector& center,
                          const std::vector<GroundPiece>& beside) const {
    constexpr float kHair = 0.005f, kSame = 0.99999f;
    const float reach = Reach(normal) + kHair;
    const auto rises = [&](const GroundPiece& piece) { return piece.Reach(normal) > reach; };
    const bool isFarthest = Vector::Dot(normal, point) > reach - kNear;  // or else no body can touch it there so
    if (!IsAmid(point) && isFarthest && std::ranges::none_of(beside, rises)) return nullptr;
    const Side* best = nullptr;
    for (const Side& side : sides) {
      if (!side.isFace || side.Distance(point) < -kNear || side.Distance(center) <= 0) continue;
      if (best && Vector::Dot(side.normal, normal) <= Vector::Dot(best->normal, normal)) continue;
      if (!IsCovered(side, point, beside)) best = &side;
    }
    return best && Vector::Dot(best->normal, normal) < kSame ? best : nullptr;
  }

 private:
  /// Whether another piece lies against this side next to `point`.
  bool IsCovered(const Side& side, Vector point, const std::vector<GroundPiece>& beside) const {
    // The other piece may end where this one does, so look a little further inside.
    for (const Side& other : sides) {
      const Vector along = other.normal - side.normal * Vector::Dot(other.normal, side.normal);
      const float steepness = along.SquaredLength(), excess = other.Distance(point) + kNear;
      if (steepness > 0.1f && excess > 0) point -= along * (excess / steepness);
    }
    point += side.normal * (kNear - side.Distance(point));
    return std::ranges::any_of(beside, [&](const GroundPiece& piece) { return piece.Distance(point) < -kNear / 2; });
  }
};

}  // namespace Engine
