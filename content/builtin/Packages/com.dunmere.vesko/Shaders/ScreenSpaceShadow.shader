shader "Vesko/ScreenSpaceShadow"
include "Vesko/Common"
include "Vesko/Shadows"
keywords _SOFT_SHADOW

pass shadow cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _CameraDepthTexture;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec3 world = WorldPosition(uv, EyeDepth(texture(_CameraDepthTexture, uv).r));
      vec3 up = normalize(cross(dFdx(world), dFdy(world)));
      if (dot(up, _WorldSpaceCameraPos.xyz - world) < 0.0) up = -up;
      pixel = vec4(MainShadow(world, up, _WorldSpaceCameraPos.xyz));
    }
