#pragma once

#include "engine/drawing/renderer.h"
#include "host/interaction/motion/tweens/omber_tween_base.h"

/// Tweens of what a renderer's own material says. Those of one number use the x of each value.
namespace Omber::Tween {

/// Fades the mesh beside it.
class OmberTweenMaterialColorAlpha : public OmberTweenBase {
  REFLECT()
 public:
  float alphaFromValue = 0;
  float alphaToValue = 0;
  void UpdateTweener() override;

 protected:
  void OnCreate() override;
  void PreStart() override;

 private:
  HIDDEN Engine::Ref<Engine::MeshRenderer> meshRenderer;
  HIDDEN Engine::Color materialColor;
};

class OmberTweenMaterialFloat : public OmberTweenBase {
  REFLECT()
 public:
  Engine::Ref<Engine::Renderer> rendererTarget;  ///< The target's renderer if it isn't set.
  Engine::Text shaderFloatKey = "";              ///< The name of the number in the material.

  using OmberTweenBase::Init;
  using OmberTweenBase::InitAutoDestroyComponent;
  using OmberTweenBase::InitAutoDestroyGO;
  Engine::Ref<OmberTweenBase> Init(const Engine::Vector3& start, const Engine::Vector3& end, float time, float delay,
                                   const Engine::Text& floatKey, bool autoPlay = false);
  Engine::Ref<OmberTweenBase> InitAutoDestroyGO(const Engine::Vector3& start, const Engine::Vector3& end, float time,
                                                float delay, const Engine::Text& floatKey, bool autoPlay = false);
  Engine::Ref<OmberTweenBase> InitAutoDestroyComponent(const Engine::Vector3& start, const Engine::Vector3& end,
                                                       float time, float delay, const Engine::Text& floatKey,
                                                       bool autoPlay = false);
  void UpdateTweener() override;

 protected:
  void OnCreate() override;
  void PreStart() override {}
  bool KnowsFrameBursts() const override { return true; }
};

/// Zooms a texture about its centre: the values say how often it fits into the surface.
class OmberTweenUV : public OmberTweenBase {
  REFLECT()
 public:
  bool useSameXValueToWidthAndHeight = false;
  void UpdateTweener() override;

 protected:
  void OnCreate() override;
  void PreStart() override;

 private:
  HIDDEN std::shared_ptr<Engine::Material> material;
};

}  // namespace Omber::Tween
