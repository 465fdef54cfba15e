#pragma once

#include "engine/physics/collider.h"
#include "host/render/foundation/native_utils.h"

namespace Vesko {

/// Lets grass grow, sway and bend. It grows on every mesh with a material of the shader "Vesko/Grass", in any render
/// pipeline. Balls in `Colliders` push it down.
class GrassManager : public Engine::Component {
  REFLECT(Single)
 public:
  Engine::Color BottomColor = {0.3f, 0.65f, 0.22f, 1};
  Engine::Color TopColor = {0.51f, 1, 0.44f, 1};
  std::shared_ptr<Engine::Texture> WindTexture;  ///< Its red and green say which way the wind blows there.
  Engine::Vector2 WindFrequency = {0.05f, 0.05f};
  float WindStrength = 0.1f;

  PROPERTY float RandomRotation() const { return _randomRotation; }
  void SetRandomRotation(float part) { _randomRotation = std::clamp(part, 0.f, 1.f); }
  PROPERTY float Width() const { return _width; }
  void SetWidth(float width) { _width = std::max(0.f, width); }
  PROPERTY float RandoemWidth() const { return _randomWidth; }
  void SetRandoemWidth(float width) { _randomWidth = std::max(0.f, width); }
  PROPERTY float Height() const { return _height; }
  void SetHeight(float height) { _height = std::max(0.f, height); }
  PROPERTY float RandomHeight() const { return _randomHeight; }
  void SetRandomHeight(float height) { _randomHeight = std::max(0.f, height); }
  PROPERTY float Forward() const { return _forward; }  ///< How far blades lean over.
  void SetForward(float distance) { _forward = std::max(0.f, distance); }
  PROPERTY float ForwardSmooth() const { return _forwardSmooth; }
  void SetForwardSmooth(float power) { _forwardSmooth = std::clamp(power, 1.f, 4.f); }
  PROPERTY float Density() const { return _density; }  ///< How many blades grow on a triangle.
  void SetDensity(float density) { _density = std::clamp(density, 0.f, 8.f); }
  PROPERTY float CullingSmooth() const { return _cullingSmooth; }
  void SetCullingSmooth(float part) { _cullingSmooth = std::clamp(part, 0.f, 0.5f); }
  PROPERTY float ShadowStrength() const { return _shadowStrength; }
  void SetShadowStrength(float strength) { _shadowStrength = std::clamp(strength, 0.f, 1.f); }
  PROPERTY float FadeStart() const { return _fadeStart; }  ///< The distance from which on the grass gets thinner.
  void SetFadeStart(float distance) { _fadeStart = std::max(0.f, distance); }
  PROPERTY float FadeRange() const { return _fadeRange; }
  void SetFadeRange(float distance) { _fadeRange = std::max(0.f, distance); }

  using Balls = std::vector<Engine::Ref<Engine::SphereCollider>>;
  PROPERTY const std::shared_ptr<Balls>& Colliders() const { return _colliders; }

  // For materials of grass: 0 gives pointed blades, 1 broad leaves, and any other number pictures on cards.
  static void SetType(const std::shared_ptr<Engine::Material>& material, int32_t type);
  /// Lets the material take the manager's colours in place of its own.
  static void SetGlobal(const std::shared_ptr<Engine::Material>& material, bool enable);
  static void SetLighting(const std::shared_ptr<Engine::Material>& material, bool enable);

 protected:
  void OnEnable() override;
  void OnUpdate() override;
  void OnDisable() override;

 private:
  using Vector4 = Engine::Vector4;
  struct GrassParams {
    Vector4 params0, params1, params2, params3;
  };
  int32_t UploadSpheres();

  MARK(Stored) float _randomRotation = 0.15f;
  MARK(Stored) float _width = 0.05f;
  MARK(Stored) float _randomWidth = 0.02f;
  MARK(Stored) float _height = 0.8f;
  MARK(Stored) float _randomHeight = 0.2f;
  MARK(Stored) float _forward = 0.1f;
  MARK(Stored) float _forwardSmooth = 2;
  MARK(Stored) float _density = 8;
  MARK(Stored) float _cullingSmooth = 0.2f;
  MARK(Stored) float _shadowStrength = 0.5f;
  MARK(Stored) float _fadeStart = 10;
  MARK(Stored) float _fadeRange = 5;
  MARK(Stored) std::shared_ptr<Balls> _colliders = std::make_shared<Balls>();
  ConstantBuffer<GrassParams> _paramsBuffer HIDDEN;
  StructuredBuffer<Vector4> _colliderBuffer HIDDEN;
  std::vector<Vector4> _validCollider HIDDEN;
};

}  // namespace Vesko
