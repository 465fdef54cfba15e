shader "Lumora/ScreenEffects/RadialBlurEffect"
common
  uniform sampler2D _MainTex;
  uniform vec4 _BlurCenter;

pass blur cull=off depth-test=always depth-write=off
  fragment
    uniform float _BlurIteration, _BlurFactor;
    in vec2 uv; out vec4 pixel;
    void main() {
      int count = clamp(int(_BlurIteration), 1, 32);
      vec2 way = (uv - _BlurCenter.xy) * _BlurFactor;
      pixel = vec4(0.0);
      for (int i = 0; i < count; ++i) pixel += texture(_MainTex, uv - way * float(i)) / float(count);
    }

pass mix cull=off depth-test=always depth-write=off
  fragment
    uniform sampler2D _BlurTex;
    uniform float _LerpFactor;
    in vec2 uv; out vec4 pixel;
    void main() {
      float away = clamp(distance(uv, _BlurCenter.xy) * _LerpFactor, 0.0, 1.0);
      pixel = mix(texture(_MainTex, uv), texture(_BlurTex, uv), away);
    }
