shader "Vesko/PostProcessing/FilmGrain"
include "Vesko/Common"

pass grain cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture, _FlimEffectTexture;
    uniform vec4 _GrainParams0, _GrainParams1;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 color = texture(_SourceTexture, uv);
      float grain = (texture(_FlimEffectTexture, fract(uv * _GrainParams1.xy + _GrainParams1.zw)).r - 0.5) * 2.0;
      float light = 1.0 - sqrt(dot(clamp(color.rgb, 0.0, 1.0), vec3(0.2126, 0.7152, 0.0722)));
      pixel = vec4(color.rgb + color.rgb * grain * _GrainParams0.x * mix(1.0, light, _GrainParams0.y), color.a);
    }
