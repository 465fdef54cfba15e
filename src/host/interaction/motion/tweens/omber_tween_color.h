#pragma once

#include "engine/drawing/renderer.h"
#include "engine/ui/graphic.h"
#include "host/interaction/motion/tweens/omber_tween_base.h"

namespace Omber::Tween {

/// Changes the colour of a widget, or of a renderer's own material. Values run from 0 to 255: x, y and z are red, green
/// and blue, and the opacity has values and a curve of its own.
class OmberTweenColor : public OmberTweenBase {
  REFLECT()
 public:
  Engine::Ref<Engine::Graphic> uiImageTarget;    ///< The image beside the component if neither target is set.
  Engine::Ref<Engine::Renderer> rendererTarget;  ///< The renderer beside it if there is no widget.
  bool useUIImage = false;
  bool useRenderer = false;
  bool useShader = false;  ///< Whether `shaderColorKey` names the colour in the material.
  Engine::Text shaderColorKey = "";
  float alphaFromValue = 0;
  float alphaToValue = 0;
  std::shared_ptr<Engine::AnimationCurve> animationAlphaCurve = StraightLine();

  using OmberTweenBase::Init;
  using OmberTweenBase::InitAutoDestroyGO;
  /// With the opacity as w.
  Engine::Ref<OmberTweenBase> Init(const Engine::Vector4& start, const Engine::Vector4& end, float time, float delay,
                                   bool autoPlay = false);
  Engine::Ref<OmberTweenBase> InitAutoDestroyGO(const Engine::Vector4& start, const Engine::Vector4& end, float time,
                                                float delay, bool autoPlay = false);
  void UpdateTweener() override;

 protected:
  void OnCreate() override;
  void OnStart() override;
  void PreStart() override;
  void PostCurrentValueCalculation() override;
  bool KnowsFrameBursts() const override { return true; }

 private:
  /// The renderer's. None when a widget changes its colour.
  HIDDEN std::shared_ptr<Engine::Material> OwnMaterial() const;

  HIDDEN float alphaCurrentValue = 0;
  HIDDEN float alphaDiffValue = 0;
  HIDDEN Engine::Vector4 currentColorVector;
};

}  // namespace Omber::Tween
