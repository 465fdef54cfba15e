#pragma once

#include "engine/gpu/texture.h"
#include "engine/scene/component.h"

namespace Engine {

enum class LightKind { Spot, Directional, Point, Area };
enum class LightShadows { None, Hard, Soft };
/// What a light leaves to pictures of baked light. With `Subtractive` they have all of its light, and it only casts the
/// shadows of what moves. `ShadowMask` leaves them the shadows of what stands still.
enum class LightBaking { None, Subtractive, ShadowMask };

/// Lights the things that are drawn with a shader for lit surfaces.
class Light : public Component {
  REFLECT()
 public:
  PROPERTY LightKind kind = LightKind::Directional;
  PROPERTY Engine::Color color = {1, 1, 1, 1};
  PROPERTY float intensity = 1;
  PROPERTY float range = 10;
  PROPERTY float spotAngle = 30;  ///< The full angle of a spotlight's cone, in degrees.
  /// The angle of the inner cone, in which the light has its full strength.
  PROPERTY float innerSpotAngle = 21;
  /// Lights cast shadows in games with the launch option "use_urp", and with the render kit. The built-in pipeline draws
  /// none.
  PROPERTY LightShadows shadows = LightShadows::None;
  PROPERTY float shadowStrength = 1;
  PROPERTY float shadowBias = 0.05f;
  PROPERTY float shadowNormalBias = 0.4f;
  PROPERTY float shadowNearPlane = 0.2f;
  PROPERTY std::shared_ptr<Texture> cookie;
  PROPERTY LightBaking baking = LightBaking::None;
  PROPERTY int32_t occlusionChannel = -1;  ///< The channel of baked shadow masks, from 0 to 3.
  /// Only things on these layers cast shadows in this light. It shines for the cameras that show one of them, and then on
  /// everything.
  PROPERTY int32_t layers = -1;
  PROPERTY uint32_t renderingLayers = 1;

  PROPERTY static std::vector<Ref<Light>> All();  ///< The enabled lights.

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Engine
