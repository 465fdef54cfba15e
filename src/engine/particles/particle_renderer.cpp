/*
 * Draws the particles of the ParticleSystem on the same scene object as squares that face the
 * current camera. DrawPart builds the corners anew in world space each time, because they depend
 * on the camera, and sends them off in one go. Bounds encloses the same squares without knowing
 * the camera. Both sample the curves over lifetime into a table first and skip the work when there
 * are no particles.
 */
#include <algorithm>

#include "engine/drawing/camera.h"
#include "engine/drawing/stock.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/property_block.h"
#include "engine/gpu/quad_stream.h"
#include "engine/math/angles.h"
#include "engine/math/bounds_in_world.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

/// What curves say for each part of a lifetime, looked up once a drawing and not once a particle.
class Looks {
 public:
  explicit Looks(const ParticleSystem& system) {
    for (size_t i = 0; i < kSteps; ++i) {
      // Dividing by kSteps - 1 puts the first sample at 0 and the last at exactly 1.
      const float time = static_cast<float>(i) / (kSteps - 1);
      sizes[i] = system.sizeOverLifetime ? system.sizeOverLifetime->Evaluate(time) : 1;
      colors[i] =
          ToColor32(system.colorOverLifetime ? system.color * system.colorOverLifetime->Evaluate(time) : system.color);
    }
  }
  static size_t At(float age, float lifetime) {
    const float part = age / lifetime;
    // Rounds to the nearest sample: age 1 of 4 gives 0.25 * 64 + 0.5 = 16.5, so 16. Ages past the
    // lifetime stay at the last one, and the comparison also sends 0 / 0, which isn't a number, to
    // 0.
    return part > 0 ? static_cast<size_t>(std::min(part, 1.f) * (kSteps - 1) + 0.5f) : 0;
  }

  static constexpr size_t kSteps = 65;
  std::array<float, kSteps> sizes;
  std::array<Color32, kSteps> colors;
};

// Squares grow by a single factor, so just the x scale counts. Mirroring doesn't make it negative.
float ScaleOf(const Transform& transform) { return std::fabs(transform.WorldScale().x); }

}  // namespace

struct ParticleRenderer::Quads : Gpu::QuadStream {};

ParticleRenderer::ParticleRenderer() : _quads(std::make_unique<Quads>()) {}
// Defined here because the unique pointer needs the complete Quads to delete it.
ParticleRenderer::~ParticleRenderer() = default;

void ParticleRenderer::OnDisable() {
  Renderer::OnDisable();
  // A fresh stream releases the old one, and the pointer is never null for DrawPart.
  _quads = std::make_unique<Quads>();
}

const std::shared_ptr<Material>& ParticleRenderer::DefaultMaterial() const { return Stock::Sprites(); }

Bounds ParticleRenderer::Bounds() const {
  const Ref<ParticleSystem> system = Owner()->GetComponent<ParticleSystem>();
  const Ref<Transform> place = GetTransform();
  if (!system || system->_particles.empty()) return {place->Position(), {}};
  Vector3 min = system->_particles.front().position, max = min;
  float largest = 0;
  for (const auto& particle : system->_particles) {
    min = Vector3::Min(min, particle.position);
    max = Vector3::Max(max, particle.position);
    largest = std::max(largest, particle.size);
  }
  // Inside this class the plain name means the method, so the type needs its namespace.
  Engine::Bounds bounds = Engine::Bounds::FromCorners(min, max);
  if (!system->inWorldSpace) bounds = BoundsInWorld(bounds, place->ToWorld());
  const Looks looks(*system);
  // A turned square reaches out by its diagonal, about 1.414 times its side; 1.5 leaves a little
  // over.
  constexpr float kDiagonal = 1.5f;
  // Pairs the largest particle with the highest point of the curve. They needn't occur together,
  // so this can be too large but not too small.
  bounds.Expand(largest * *std::ranges::max_element(looks.sizes) * ScaleOf(*place) * kDiagonal);
  return bounds;
}

void ParticleRenderer::DrawPart(int32_t, const Material& material, int32_t pass) {
  static const int32_t kMainTexture = Shader::PropertyId("_MainTex");
  const Ref<ParticleSystem> system = Owner()->GetComponent<ParticleSystem>();
  const Ref<Camera> camera = Camera::Current();
  if (!system || !camera || system->_particles.empty()) return;
  const Vector3 right = camera->GetTransform()->Right(), up = camera->GetTransform()->Up();
  const Rect uv = sprite ? sprite->UvRect() : Rect{0, 0, 1, 1};
  const Matrix4x4& toWorld = GetTransform()->ToWorld();
  // Halved, since corners lie half a side from the center.
  const float scale = ScaleOf(*GetTransform()) / 2;
  const Looks looks(*system);

  _quads->Clear();
  _quads->Vertices().reserve(system->_particles.size() * 4);
  for (const auto& particle : system->_particles) {
    const size_t look = Looks::At(particle.age, particle.lifetime);
    const Vector3 center = system->inWorldSpace ? particle.position : toWorld.TransformPoint(particle.position);
    const float half = particle.size * looks.sizes[look] * scale;
    Vector3 x = right * half, y = up * half;
    // Spares unturned particles the sine and cosine.
    if (particle.rotation != 0) {
      const float angle = particle.rotation * Angles::kToRadians;
      // Both new axes need both old ones, so x is kept until y is done. At 90 degrees x becomes
      // the old y, and y the opposite of the old x.
      const Vector3 turned = x * std::cos(angle) + y * std::sin(angle);
      y = y * std::cos(angle) - x * std::sin(angle);
      x = turned;
    }
    const Color32 color = looks.colors[look];
    // Goes round from the lower left over the upper left; texture coordinates must keep the same
    // order.
    _quads->Add({{center - x - y, {uv.x, uv.y}, color},
                 {center - x + y, {uv.x, uv.y + uv.height}, color},
                 {center + x + y, {uv.x + uv.width, uv.y + uv.height}, color},
                 {center + x - y, {uv.x + uv.width, uv.y}, color}});
  }
  Gpu::PropertyBlock own;
  if (sprite) own.SetTexture(kMainTexture, sprite->GetTexture());
  // The identity, because the corners are in world space already. The sprite's texture is set for
  // this drawing alone, not in the material.
  if (Gpu::UsePass(material, pass, {Matrix4x4::Identity(), &own})) _quads->Draw();
}

}  // namespace Engine
