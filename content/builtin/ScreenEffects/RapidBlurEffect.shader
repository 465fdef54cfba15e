shader "Lumora/ScreenEffects/RapidBlurEffect"
include "Lumora/ScreenEffects/Common"
property _MaskTex texture white

pass small cull=off depth-test=always depth-write=off
  fragment
    uniform float _DownSampleValue;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 texel = _DownSampleValue / vec2(textureSize(_MainTex, 0));
      pixel = (texture(_MainTex, uv + texel) + texture(_MainTex, uv - texel) +
               texture(_MainTex, uv + texel * vec2(1.0, -1.0)) + texture(_MainTex, uv + texel * vec2(-1.0, 1.0))) * 0.25;
    }

pass down cull=off depth-test=always depth-write=off
  fragment
    uniform float _DownSampleValue;
    in vec2 uv; out vec4 pixel;
    void main() { pixel = BlurAlong(uv, vec2(0.0, _DownSampleValue)); }

pass across cull=off depth-test=always depth-write=off
  fragment
    uniform float _DownSampleValue;
    in vec2 uv; out vec4 pixel;
    void main() { pixel = BlurAlong(uv, vec2(_DownSampleValue, 0.0)); }

pass mask cull=off depth-test=always depth-write=off
  fragment
    uniform sampler2D _MaskTex, _BlurTex;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 mask = texture(_MaskTex, uv);
      pixel = mix(texture(_MainTex, uv), texture(_BlurTex, uv), mask.r * mask.a);
    }
