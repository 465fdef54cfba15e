/*
 * Finds what a view can see and which shadows fall into it. CullingParameters::Of turns a camera
 * into a matrix and six planes, and the CullingResults constructor tests the renderers' boxes
 * against them, tells the receivers and then gathers the lights. The other methods read that
 * stored state: LightsOf picks lights for a box, and the three shadow methods build a view from a
 * light, which CastersIn then uses to list what to draw into the shadow map. Shadow casters are
 * searched anew among the enabled renderers, since they may stand outside the camera's view.
 * Results without a state answer with nothing.
 */
#include "engine/drawing/culling.h"

#include <algorithm>
#include <cmath>

#include "engine/core/guarded.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

// LightsOf stops here. As the lights are sorted, the first ones to reach a box are also the most
// important.
constexpr size_t kMostLightsOfRenderer = 8;

Matrix4x4 ViewFrom(const Vector3& position, const Quaternion& rotation) {
  return Matrix4x4::Scale({1, 1, -1}) * Matrix4x4::Place(position, rotation, {1, 1, 1}).Inverse();
}

// A spot light counts as a whole sphere here, its cone is not looked at. A light with range 5
// reaches a box whose nearest point is 4 away, even if the box's center lies beyond 5.
bool Reaches(const VisibleLight& light, const Bounds& box) {
  if (light.kind == LightKind::Directional) return true;
  return (box.ClosestPoint(light.toWorld.GetColumn(3).XYZ()) - light.toWorld.GetColumn(3).XYZ()).Length() <=
         light.range;
}

/// How much a light adds to the picture: its strength, which falls with the distance when the camera is out of its range.
float ImportanceOf(const VisibleLight& light, const Vector3& eye) {
  const float strength = std::max({light.finalColor.r, light.finalColor.g, light.finalColor.b});
  const float distance = (light.toWorld.GetColumn(3).XYZ() - eye).Length();
  // Is 1 within the range and falls outside it: a range of 10 seen from 20 away gives 0.5, so a
  // quarter of the strength. The small number prevents 0 / 0.
  const float part = light.range / std::max({distance, light.range, 1e-6f});
  return strength * part * part;
}

/// The directional light that counts as the sun: the chosen one, or else the brightest.
size_t FindSun(const std::vector<VisibleLight>& lights) {
  const Ref<Light> chosen = Rendering::Sun();
  // The count of lights stands for "no sun", which the caller checks.
  size_t sun = lights.size();
  float brightest = 0;
  for (size_t i = 0; i < lights.size(); ++i) {
    if (lights[i].kind != LightKind::Directional) continue;
    if (chosen && lights[i].light == chosen) return i;
    // Strictly brighter, so the first of two equals wins and a light without intensity becomes the
    // sun only when chosen.
    if (lights[i].light->intensity > brightest) {
      brightest = lights[i].light->intensity;
      sun = i;
    }
  }
  return sun;
}

/// The camera's view between two distances from it, as a sphere.
Vector4 SphereAround(const CullingParameters& parameters, float begin, float end) {
  const Matrix4x4 back = parameters.matrix.Inverse();
  // Plane 4 is the near side. Its normal points into the view, which makes it the direction of
  // looking; this depends on the order in SidesOf.
  const Vector3& forward = parameters.planes[4].normal;
  std::array<Vector3, 8> corners;
  for (size_t i = 0; i < 4; ++i) {
    const float x = i % 2 == 0 ? -1.f : 1.f, y = i < 2 ? -1.f : 1.f;
    const Vector3 near = back.ProjectPoint({x, y, -1}), far = back.ProjectPoint({x, y, 1});
    const float first = Vector3::Dot(forward, near - parameters.origin);
    const float depth = Vector3::Dot(forward, far - near);
    // Moves along the edge from the near to the far corner. If these lie at distances 1 and 101, a
    // begin of 26 is (26 - 1) / 100 = 0.25 of the way.
    corners[i] = near + (far - near) * ((begin - first) / depth);
    corners[i + 4] = near + (far - near) * ((end - first) / depth);
  }
  // A sphere, unlike a box along the light's axes, keeps its size when the camera turns.
  Vector3 center;
  for (const Vector3& corner : corners) center += corner / 8;
  float radius = 0;
  for (const Vector3& corner : corners) radius = std::max(radius, (corner - center).Length());
  // Rounded, so that small errors don't change the size of the shadow map's pixels from frame to frame.
  return {center.x, center.y, center.z, std::ceil(radius * 16) / 16};
}

}  // namespace

// Returns the sun first, then the other directional lights, then the rest by falling importance.
// The cut to the allowed number comes last, so it drops the least important.
std::vector<VisibleLight> FindLights(const CullingParameters& parameters) {
  std::vector<VisibleLight> lights;
  if ((parameters.options & CullingParameters::kLighting) == 0 || parameters.mostVisibleLights < 1) return lights;
  for (const Ref<Light>& light : Light::All()) {
    if (light->kind == LightKind::Area || (light->layers & parameters.layers) == 0) continue;
    const Ref<Transform> place = light->GetTransform();
    // The range becomes a box around the light: 5 gives one that is 10 wide. Directional lights
    // skip the test, as they shine everywhere.
    const float width = light->range * 2;
    if (light->kind != LightKind::Directional &&
        !IsInside(parameters.planes, {place->Position(), {width, width, width}})) {
      continue;
    }
    lights.push_back(
        {light, light->kind, light->color * light->intensity,
         Matrix4x4::Place(place->Position(), place->Rotation(), {1, 1, 1}), light->range, light->spotAngle});
  }
  if (const size_t sun = FindSun(lights); sun < lights.size()) {
    // Brings the sun to the front and keeps the others in order: A, B, S, C becomes S, A, B, C.
    // The stable partition below leaves it there.
    std::rotate(
        lights.begin(), lights.begin() + static_cast<ptrdiff_t>(sun), lights.begin() + static_cast<ptrdiff_t>(sun) + 1);
  }
  const auto others = std::stable_partition(
      lights.begin(), lights.end(), [](const VisibleLight& light) { return light.kind == LightKind::Directional; });
  std::stable_sort(others, lights.end(), [&](const VisibleLight& a, const VisibleLight& b) {
    return ImportanceOf(a, parameters.origin) > ImportanceOf(b, parameters.origin);
  });
  if (lights.size() > static_cast<size_t>(parameters.mostVisibleLights)) {
    lights.resize(static_cast<size_t>(parameters.mostVisibleLights));
  }
  return lights;
}

// A point is in view if each of its projected x, y and z lies between -w and w. Every such limit
// is a sum or difference of two matrix rows, which gives the planes left, right, bottom, top, near
// and far, with normals pointing inwards.
std::array<Plane, 6> SidesOf(const Matrix4x4& viewProjection) {
  std::array<Plane, 6> sides;
  const Vector4 last = viewProjection.GetRow(3);
  for (int32_t i = 0; i < 6; ++i) {
    const Vector4 row = viewProjection.GetRow(i / 2);
    const Vector4 side = i % 2 == 0 ? last + row : last - row;
    const float length = side.XYZ().Length();
    // Unit normals make the distances true lengths, which IsInside needs when it adds a box's
    // reach. A side without a direction is not divided.
    sides[static_cast<size_t>(i)] = length > 0 ? Plane{side.XYZ() / length, side.w / length} : Plane{{}, side.w};
  }
  return sides;
}

// Rejects a box only when it lies wholly behind one plane, so a box near a corner of the view may
// pass though none of it shows. With its center 1.5 behind a plane and a reach of 2, it still
// sticks out by 0.5 and is kept.
bool IsInside(std::span<const Plane> sides, const Bounds& box) {
  const Vector3 half = box.size / 2;
  return std::ranges::all_of(sides, [&](const Plane& side) {
    const Vector3& normal = side.normal;
    const float reach = std::fabs(normal.x) * half.x + std::fabs(normal.y) * half.y + std::fabs(normal.z) * half.z;
    return side.DistanceTo(box.center) + reach >= 0;
  });
}

Matrix4x4 CubeSideView(int32_t side, const Vector3& position) {
  struct Axes {
    Vector3 right, up, back;
  };
  // In the order +x, -x, +y, -y, +z, -z. The view looks along -z, so `back` is the opposite of the
  // side's direction.
  static constexpr Axes kSides[] = {
      {{0, 0, -1}, {0, 1, 0}, {-1, 0, 0}}, {{0, 0, 1}, {0, 1, 0}, {1, 0, 0}},  {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}},
      {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}},   {{1, 0, 0}, {0, 1, 0}, {0, 0, -1}}, {{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
  if (side < 0 || side >= 6) throw ArgumentOutOfRangeException("side");
  const Axes& axes = kSides[side];
  Matrix4x4 view = Matrix4x4::Identity();
  // The fourth number moves the position to the view's origin.
  auto row = [&](const Vector3& axis) { return Vector4{axis.x, axis.y, axis.z, -Vector3::Dot(axis, position)}; };
  view.SetRow(0, row(axes.right));
  view.SetRow(1, row(axes.up));
  view.SetRow(2, row(axes.back));
  return view;
}

std::optional<CullingParameters> CullingParameters::Of(const Camera& camera) {
  if (camera.target && camera.target->IsDestroyed()) return std::nullopt;
  const Rect pixels = camera.PixelRect();
  const Matrix4x4 projection = camera.ProjectionMatrix();
  // A picture of less than a pixel shows nothing, and a projection without an inverse can't be
  // taken back into the world, as SphereAround does.
  if (pixels.width < 1 || pixels.height < 1 || projection.Determinant() == 0) return std::nullopt;
  CullingParameters parameters;
  parameters.shadowDistance = camera.farPlane;
  parameters.layers = camera.layers;
  parameters.matrix = projection * camera.ViewMatrix();
  parameters.origin = camera.GetTransform()->Position();
  // Read from the matrix, not from the camera's flag, so that a projection set by hand is judged
  // by what it does.
  parameters.isOrthographic = projection.m32 == 0;
  parameters.planes = SidesOf(parameters.matrix);
  return parameters;
}

struct CullingResults::State {
  CullingParameters parameters;
  std::vector<Seen> renderers;
  std::vector<VisibleLight> lights;
  // What LightsOf reports for the light at the same place in `lights`. A negative number hides
  // that light from it.
  std::vector<int32_t> lightIndices;

  // Null for a number outside the list, so callers can pass on what they were given.
  const VisibleLight* LightAt(int32_t light) const {
    return light >= 0 && static_cast<size_t>(light) < lights.size() ? &lights[static_cast<size_t>(light)] : nullptr;
  }
  /// Calls `take` with all that casts a shadow in this light, in the camera's view or not.
  template <class F>
  void EachCaster(const VisibleLight& light, F take) const {
    if ((parameters.options & CullingParameters::kShadowCasters) == 0 || !light.light) return;
    for (Renderer* renderer : Renderer::Enabled()) {
      if (renderer->IsDestroyed()) continue;
      // The layer must be both shown by the camera and lit by the light: masks 0110 and 0011 leave
      // 0010.
      const bool isShown = HasLayer(parameters.layers & light.light->layers, renderer->Owner()->layer);
      if (!isShown || !renderer->DrawsShadow()) continue;
      const Bounds box = renderer->Bounds();
      // Measured to the box's nearest point, so a large caster counts as soon as a part of it is
      // close enough.
      const float distance = (box.ClosestPoint(parameters.origin) - parameters.origin).Length();
      if (distance <= parameters.shadowDistance && Reaches(light, box)) take(*renderer, box);
    }
  }
};

CullingResults::CullingResults(const CullingParameters& parameters) : _state(std::make_shared<State>()) {
  State& state = *_state;
  state.parameters = parameters;
  // The receivers are called after the loop, from copies, because their code may enable, disable
  // or destroy renderers and so change the list that the loop walks.
  std::vector<std::pair<Ref<Renderer>, std::vector<IVisibilityReceiver*>>> told;
  state.renderers.reserve(Renderer::Enabled().size());
  for (Renderer* renderer : Renderer::Enabled()) {
    if (renderer->IsDestroyed() || !HasLayer(parameters.layers, renderer->Owner()->layer)) continue;
    const Bounds box = renderer->Bounds();
    if (!IsInside(parameters.planes, box)) continue;
    state.renderers.push_back({renderer, renderer, box});
    // Culling for a light must not make a renderer count as seen, nor wake its receivers.
    if (parameters.options & CullingParameters::kForLight) continue;
    renderer->_isSeen = true;
    const auto receivers = renderer->Receivers();
    if (!receivers.empty()) told.emplace_back(renderer, std::vector(receivers.begin(), receivers.end()));
  }
  for (const auto& [renderer, receivers] : told) {
    for (IVisibilityReceiver* receiver : receivers) {
      // A receiver may have destroyed the renderer, and the remaining receivers are then left
      // alone. The same can happen between the two calls below.
      if (!renderer) break;
      if (!renderer->_isVisible) Guarded([&] { receiver->OnBecameVisible(); });
      if (renderer) Guarded([&] { receiver->OnWillBeDrawn(); });
    }
    // Set after the inner loop, so that all receivers of a newly visible renderer hear of it, not
    // just the first.
    if (renderer) renderer->_isVisible = true;
  }
  // Follows the receivers, so that what they change in OnWillBeDrawn is there when the renderers
  // get ready.
  for (const Seen& seen : state.renderers) {
    if (seen.watch) Guarded([&] { seen.renderer->GetReady(); });
  }
  state.lights = FindLights(parameters);
  state.lightIndices.resize(state.lights.size());
  // At first, each light is reported under its own number.
  for (size_t i = 0; i < state.lightIndices.size(); ++i) state.lightIndices[i] = static_cast<int32_t>(i);
}

const std::vector<CullingResults::Seen>& CullingResults::Renderers() const {
  // Static, since the method returns a reference that must outlive the call.
  static const std::vector<Seen> none;
  return _state ? _state->renderers : none;
}
const std::vector<VisibleLight>& CullingResults::Lights() const {
  static const std::vector<VisibleLight> none;
  return _state ? _state->lights : none;
}

const std::vector<int32_t>& CullingResults::LightIndices() const {
  static const std::vector<int32_t> none;
  return _state ? _state->lightIndices : none;
}
void CullingResults::SetLightIndices(std::span<const int32_t> indices) {
  if (indices.size() != LightIndices().size()) throw ArgumentException("There is one index for each light.", "indices");
  if (_state) _state->lightIndices.assign(indices.begin(), indices.end());
}

std::vector<int32_t> CullingResults::LightsOf(const Bounds& box) const {
  std::vector<int32_t> found;
  if (!_state || (_state->parameters.options & CullingParameters::kNoPerObjectLights) != 0) return found;
  for (size_t i = 0; i < _state->lights.size() && found.size() < kMostLightsOfRenderer; ++i) {
    // With indices {0, -1, 1}, the second light is left out and the third is reported as 1.
    if (_state->lightIndices[i] >= 0 && Reaches(_state->lights[i], box)) found.push_back(_state->lightIndices[i]);
  }
  return found;
}

// Yields none for an unknown light as well as for one without casters, so the shadow methods can
// skip both with one test.
std::optional<Bounds> CullingResults::ShadowCasters(int32_t light) const {
  std::optional<Bounds> all;
  const VisibleLight* found = _state ? _state->LightAt(light) : nullptr;
  if (!found) return all;
  _state->EachCaster(*found, [&](Renderer&, const Bounds& box) {
    if (all) all->Include(box);
    else all = box;
  });
  return all;
}

std::optional<ShadowView> CullingResults::SpotShadow(int32_t light) const {
  const VisibleLight* found = _state ? _state->LightAt(light) : nullptr;
  if (!found || found->kind != LightKind::Spot || !found->light || !ShadowCasters(light)) return std::nullopt;
  const Vector3 place = found->toWorld.GetColumn(3).XYZ();
  // The near plane must stay above zero for a perspective, and the far one is kept at least twice
  // as far away: a near plane of 0.1 with a range of 0.05 ends at 0.2.
  const float near = std::max(found->light->shadowNearPlane, 0.01f);
  return ShadowView{ViewFrom(place, found->toWorld.Rotation()),
                    Matrix4x4::Perspective(found->spotAngle, 1, near, std::max(found->range, near * 2)),
                    {place.x, place.y, place.z, found->range}};
}

// Each face spans 90 degrees, so six of them just meet. The extra angle makes neighbours overlap.
std::optional<ShadowView> CullingResults::PointShadow(int32_t light, int32_t face, float extraAngle) const {
  if (face < 0 || face >= 6) throw ArgumentOutOfRangeException("face");
  const VisibleLight* found = _state ? _state->LightAt(light) : nullptr;
  if (!found || found->kind != LightKind::Point || !found->light || !ShadowCasters(light)) return std::nullopt;
  const Vector3 place = found->toWorld.GetColumn(3).XYZ();
  Matrix4x4 view = CubeSideView(face, place);
  // Turns the picture upside down, which also reverses the winding of its triangles.
  view.SetRow(1, view.GetRow(1) * -1);
  const float near = std::max(found->light->shadowNearPlane, 0.01f);
  return ShadowView{view,
                    Matrix4x4::Perspective(90 + extraAngle, 1, near, std::max(found->range, near * 2)),
                    {place.x, place.y, place.z, found->range}};
}

std::optional<ShadowView> CullingResults::DirectionalShadow(
    int32_t light, int32_t slice, int32_t count, const Vector3& ends, int32_t resolution, float nearPlane) const {
  if (count < 1 || count > 4) throw ArgumentOutOfRangeException("count");
  if (slice < 0 || slice >= count) throw ArgumentOutOfRangeException("slice");
  const VisibleLight* found = _state ? _state->LightAt(light) : nullptr;
  const std::optional<Bounds> casters = ShadowCasters(light);
  if (!found || found->kind != LightKind::Directional || !casters) return std::nullopt;

  const CullingParameters& parameters = _state->parameters;
  // Where each slice begins, as a part of the shadow distance; the four entries are why `count`
  // ends at 4. With ends of {0.1, 0.25, 0.5} and a distance of 100, slice 1 of 4 runs from 10 to
  // 25. The last slice runs to the full distance, whatever `ends` says.
  const float parts[] = {0, ends.x, ends.y, ends.z};
  const float begin = parts[slice] * parameters.shadowDistance;
  const float end = slice + 1 == count ? parameters.shadowDistance : parts[slice + 1] * parameters.shadowDistance;
  const Vector4 sphere = SphereAround(parameters, begin, end);
  const float radius = sphere.w;

  // The view moves by whole pixels of the shadow map, so that the edges of shadows stand still while the camera moves.
  const Quaternion rotation = found->toWorld.Rotation();
  const Vector3 right = rotation * Vector3{1, 0, 0}, up = rotation * Vector3{0, 1, 0};
  const Vector3 forward = rotation * Vector3{0, 0, 1};
  // The sphere's width spread over the map: a radius of 8 at 1024 pixels gives 0.015625 units.
  const float pixel = 2 * radius / static_cast<float>(std::max(resolution, 1));
  Vector3 center = sphere.XYZ();
  for (const Vector3& axis : {right, up}) {
    const float along = Vector3::Dot(axis, center);
    // With pixels of 0.5, a center at 3.3 goes to 7 pixels, which is 3.5.
    center += axis * (std::round(along / pixel) * pixel - along);
  }
  // What stands between the light and the sphere casts its shadow into it, too.
  const Vector3 half = casters->size / 2;
  const float reach = std::fabs(forward.x) * half.x + std::fabs(forward.y) * half.y + std::fabs(forward.z) * half.z;
  // Steps back to the edge of the casters nearest the light, but at least by the radius. Casters
  // centered 30 before the sphere's center with a reach of 5 need 35. The depth then runs from
  // there to the sphere's far side.
  const float back = std::max(radius, Vector3::Dot(forward, center - casters->center) + reach) + nearPlane;
  return ShadowView{ViewFrom(center - forward * back, rotation),
                    Matrix4x4::Orthographic(-radius, radius, -radius, radius, 0, back + radius), sphere};
}

std::vector<CullingResults::Seen> CullingResults::CastersIn(int32_t light, const ShadowView& view) const {
  std::vector<Seen> casters;
  const VisibleLight* found = _state ? _state->LightAt(light) : nullptr;
  if (!found) return casters;
  // Uses the shadow view's own planes, so it serves spot, point and directional views alike.
  const auto sides = SidesOf(view.projection * view.view);
  _state->EachCaster(*found, [&](Renderer& renderer, const Bounds& box) {
    if (IsInside(sides, box)) casters.push_back({&renderer, &renderer, box});
  });
  return casters;
}

}  // namespace Engine
