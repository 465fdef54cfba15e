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
      pixel = vec4(MainShadow(world, _WorldSpaceCameraPos.xyz));
    }
