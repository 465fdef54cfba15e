shader "Lumora/ScreenEffects/MaskBlurEffect"
include "Lumora/ScreenEffects/Common"
property _MaskTex texture white

pass down cull=off depth-test=always depth-write=off
  fragment
    uniform float _BlurSize;
    in vec2 uv; out vec4 pixel;
    void main() { pixel = BlurAlong(uv, vec2(0.0, _BlurSize)); }

pass across cull=off depth-test=always depth-write=off
  fragment
    uniform float _BlurSize;
    in vec2 uv; out vec4 pixel;
    void main() { pixel = BlurAlong(uv, vec2(_BlurSize, 0.0)); }

pass mask cull=off depth-test=always depth-write=off
  fragment
    uniform sampler2D _MaskTex, _BlurTex;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 mask = texture(_MaskTex, uv);
      pixel = mix(texture(_MainTex, uv), texture(_BlurTex, uv), mask.r * mask.a);
    }
