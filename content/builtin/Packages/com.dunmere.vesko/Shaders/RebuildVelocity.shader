shader "Vesko/RebuildVelocity"
include "Vesko/Common"

pass velocity cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _CameraDepthTexture;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 world = vec4(WorldPosition(uv, EyeDepth(texture(_CameraDepthTexture, uv).r)), 1.0);
      vec4 now = vesko_NJMatrixVP * world, before = prev_vesko_NJMatrixVP * world;
      pixel = vec4((now.xy / now.w - before.xy / before.w) * vec2(0.5, 0.5 * _ProjectionParams.x), 0.0, 0.0);
    }
