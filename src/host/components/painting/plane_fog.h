#pragma once

#include "engine/gpu/material.h"
#include "engine/gpu/render_texture.h"
#include "engine/scene/transform.h"

/// Fog that hides a map until somebody gets there.
namespace App::Main::TinyModule::PlaneFog {

/// Clears the fog around its object, on the ground that a `PlaneFogManager` covers.
class PlaneFogUnit : public Engine::Component {
  REFLECT(Single)
 public:
  PROPERTY float InnerRadius() const { return m_InnerRadius; }  ///< The fog hides nothing within this radius.
  void SetInnerRadius(float radius) { m_InnerRadius = std::max(0.f, radius); }
  /// The width of the ring outside that radius in which the fog becomes full.
  PROPERTY float FadeRadius() const { return m_FadeRadius; }
  void SetFadeRadius(float radius) { m_FadeRadius = std::max(0.f, radius); }

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  MARK(Stored) float m_InnerRadius = 1;
  MARK(Stored) float m_FadeRadius = 2;
};

/// Covers a square of the ground about its object with fog, but for the surroundings of each `PlaneFogUnit`.
///
/// It draws a mask and gives it to all shaders. Those of things that the fog hides ask whether "_PLANE_FOG" is defined:
///
///     uniform sampler2D _PlaneFogTexture;      // 1 where the fog is whole
///     uniform vec4 _PlaneFogColor, _PlaneFogParams;
///     vec2 place = (worldPosition.xz - _PlaneFogParams.yz) * _PlaneFogParams.x * 0.5 + 0.5;
///     pixel.rgb = mix(pixel.rgb, _PlaneFogColor.rgb, texture(_PlaneFogTexture, place).r);
class PlaneFogManager : public Engine::Component {
  REFLECT(Single)
 public:
  class Constants {
    REFLECT()
   public:
    static constexpr std::string_view PlaneFog = "_PLANE_FOG";
    PROPERTY static int32_t PlaneFogColor();
    PROPERTY static int32_t PlaneFogTexture();
    PROPERTY static int32_t PlaneFogCenters();
    PROPERTY static int32_t PlaneFogRadiuses();
    PROPERTY static int32_t PlaneFogParams();
  };

  PROPERTY static Engine::Ref<PlaneFogManager> Instance();  ///< The only one at a time, or none.
  static void Register(const Engine::Ref<PlaneFogUnit>& unit);
  static void Unregister(const Engine::Ref<PlaneFogUnit>& unit);

  void Show();
  void Hide();

  PROPERTY const Engine::Color& FogColor() const { return m_FogColor; }
  void SetFogColor(const Engine::Color& color) { m_FogColor = color; }
  // The size of the mask in pixels, at least 4.
  PROPERTY int32_t FogTextureWidth() const { return m_FogTextureWidth; }
  void SetFogTextureWidth(int32_t width) { m_FogTextureWidth = std::max(4, width); }
  PROPERTY int32_t FogTextureHeight() const { return m_FogTextureHeight; }
  void SetFogTextureHeight(int32_t height) { m_FogTextureHeight = std::max(4, height); }
  /// How far the fog goes to each side, at least 1.
  PROPERTY int32_t MapSize() const { return m_MapSize; }
  void SetMapSize(int32_t size) { m_MapSize = std::max(1, size); }

 protected:
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  void OnDestroy() override;

 private:
  HIDDEN void TakeTexture();
  HIDDEN void ReleaseTexture();
  HIDDEN void DrawUnits();
  HIDDEN void DrawBatch();

  MARK(Stored) bool m_ShowOnEnable = true;
  /// None stands for "Lumora/PlaneFog". It draws the mask "_MainTex" anew, with eight circles: "_PFCenters" has two in each
  /// vector, and so has "_PFRadiuses", whose radii are parts of the map's size.
  MARK(Stored) std::shared_ptr<Engine::Shader> m_FogShader;
  MARK(Stored) int32_t m_FogTextureWidth = 1024;
  MARK(Stored) int32_t m_FogTextureHeight = 1024;
  MARK(Stored) int32_t m_MapSize = 32;
  MARK(Stored) Engine::Color m_FogColor = { 0.4675f, 0.626875f, 0.85f, 1 };
  HIDDEN std::shared_ptr<Engine::RenderTexture> m_FogTexture;
  HIDDEN std::shared_ptr<Engine::Material> m_FogMaterial;
  HIDDEN Engine::Array<Engine::Vector4> m_Centers = Engine::Array<Engine::Vector4>(4);
  HIDDEN Engine::Array<Engine::Vector4> m_Radiuses = Engine::Array<Engine::Vector4>(4);
  HIDDEN bool m_IsShow = false;
};

}  // namespace App::Main::TinyModule::PlaneFog
