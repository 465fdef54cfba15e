shader "Vesko/PostProcessing/Fog"
include "Vesko/Common"

pass fog cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture, _CameraDepthTexture, _FogNoise;
    uniform vec4 _FogParams, _FogColor, _FogParams2, _FogParams3;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 color = texture(_SourceTexture, uv);
      float depth = EyeDepth(texture(_CameraDepthTexture, uv).r);
      vec3 world = WorldPosition(uv, depth);
      float noise = texture(_FogNoise, fract(world.xz * 0.05 + _FogParams2.xy * _Time.y)).r * _FogParams2.z;
      float above = max(world.y - _FogParams.z - noise * _FogParams2.w, 0.0);
      float thick = _FogParams.x * exp(-above * max(_FogParams.y, 0.0));
      float far = max(depth - _FogParams3.x, 0.0);
      float fog = 1.0 - exp(-far * (thick * 0.1 + _FogParams3.y * 0.01));
      pixel = vec4(mix(color.rgb, _FogColor.rgb, clamp(fog * _FogColor.a, 0.0, 1.0)), color.a);
    }
