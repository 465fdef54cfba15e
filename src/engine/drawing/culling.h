#pragma once

#include <array>
#include <optional>

#include "engine/drawing/light.h"
#include "engine/drawing/rendering.h"
#include "engine/math/matrix.h"

namespace Engine {

class Camera;
class Renderer;

/// What a camera looks for. A pipeline may change it before it culls.
struct CullingParameters {
  /// Bits of `options`.
  enum Option : int32_t {
    kOcclusion = 1,  ///< Kept for pipelines: nothing is left out because something else covers it.
    kLighting = 2,
    kReflectionProbes = 4,   ///< Kept for pipelines: there are no reflection probes.
    kNoPerObjectLights = 8,  ///< Leaves out the lights of single renderers, see `CullingResults::LightsOf`.
    kShadowCasters = 16,
    kForLight = 32,  ///< It is a light that looks, so components aren't told that a camera sees them.
  };

  /// What this camera sees. None when its picture has no pixel or its projection can't be inverted.
  static std::optional<CullingParameters> Of(const Camera& camera);

  int32_t options = kOcclusion | kLighting | kReflectionProbes | kShadowCasters;
  float shadowDistance = 0;  ///< How far from the camera things cast shadows.
  int32_t mostVisibleLights = 8;
  int32_t portalJobs = 1;  ///< Kept for pipelines.
  int32_t layers = -1;
  Matrix4x4 matrix = Matrix4x4::Identity();  ///< Leads from the world to the picture's space, from -1 to 1.
  Vector3 origin;                            ///< Where the camera stands.
  bool isOrthographic = false;
  std::array<Plane, 6> planes;  ///< The sides of the view. Their normals point inwards.
};

/// Whether any of the box lies inside all of these sides.
bool IsInside(std::span<const Plane> sides, const Bounds& box);
/// The six sides of what a projection shows, with normals that point inwards.
std::array<Plane, 6> SidesOf(const Matrix4x4& viewProjection);

/// How a point sees one side of a cube around it, as cube textures need it: +x, -x, +y, -y, +z, -z.
Matrix4x4 CubeSideView(int32_t side, const Vector3& position);

/// A light that may shine on something in the picture.
struct VisibleLight {
  Ref<Light> light;
  LightKind kind = LightKind::Directional;
  Color finalColor;  ///< The colour times the intensity.
  Matrix4x4 toWorld = Matrix4x4::Identity();
  float range = 0;
  float spotAngle = 0;
};

/// The lights that reach what a camera sees, at most `mostVisibleLights`. The one that counts as the sun comes first:
/// `Rendering::Sun` when that is visible, or else the brightest directional one. The other directional lights follow, then
/// the spotlights and point lights, the most important ones first.
std::vector<VisibleLight> FindLights(const CullingParameters& parameters);

/// How a light sees one part of what it lights, to draw a shadow map of it.
struct ShadowView {
  Matrix4x4 view;
  Matrix4x4 projection;  ///< As GL has it, whatever the device.
  Vector4 sphere;        ///< The part as a sphere: its centre in the world, and its radius.
};

/// What a camera sees. All copies share it. It is for this frame only.
class CullingResults {
 public:
  CullingResults() = default;  ///< Nothing is visible.
  /// Looks for everything, and tells the components of what it sees (`IVisibilityReceiver`), unless it looks for a light.
  /// Make the camera the current one before, since they ask for it. They may draw other cameras in there.
  explicit CullingResults(const CullingParameters& parameters);

  struct Seen {
    Renderer* renderer;
    Ref<Renderer> watch;  // somebody may destroy it meanwhile
    Bounds bounds;
  };
  const std::vector<Seen>& Renderers() const;
  const std::vector<VisibleLight>& Lights() const;  ///< In the order of `FindLights`.

  /// The number that each visible light has in the lists of single renderers; -1 leaves it out of them.
  const std::vector<int32_t>& LightIndices() const;
  void SetLightIndices(std::span<const int32_t> indices);
  /// The numbers of the lights that reach a box: at most eight, the most important ones first.
  std::vector<int32_t> LightsOf(const Bounds& box) const;

  /// The box around all that casts a shadow in the light number `light`, or none.
  std::optional<Bounds> ShadowCasters(int32_t light) const;
  std::optional<ShadowView> SpotShadow(int32_t light) const;
  /// Looks towards one side of a cube around the light: +x, -x, +y, -y, +z, -z. The view's angle is wider than 90 degrees
  /// by `extraAngle`, and its second row has the opposite sign of what a cube texture needs.
  std::optional<ShadowView> PointShadow(int32_t light, int32_t face, float extraAngle) const;
  /// Covers one of `count` slices of the camera's view, whose far ends are these parts of the shadow distance.
  std::optional<ShadowView> DirectionalShadow(int32_t light, int32_t slice, int32_t count, const Vector3& ends,
                                              int32_t resolution, float nearPlane) const;
  /// Everything that casts a shadow into a view of this light.
  std::vector<Seen> CastersIn(int32_t light, const ShadowView& view) const;

 private:
  struct State;
  std::shared_ptr<State> _state;
};

}  // namespace Engine
