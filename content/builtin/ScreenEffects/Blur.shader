shader "Lumora/ScreenEffects/Blur"

pass taps cull=off depth-test=always depth-write=off
  fragment
    uniform sampler2D _MainTex;
    uniform vec4 _TapOffsets[4];
    in vec2 uv; out vec4 pixel;
    void main() {
      pixel = vec4(0.0);
      for (int i = 0; i < 4; ++i) pixel += texture(_MainTex, uv + _TapOffsets[i].xy) * 0.25;
    }
