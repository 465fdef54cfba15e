shader "Lumora/Water2D"
property _MainTex texture black
property _BackgroundTex texture white

# "_MainTex" shows the particles. Where they are dense enough, there is water, which bends what is behind it.
pass water cull=off
  fragment
    uniform sampler2D _MainTex, _BackgroundTex;
    uniform vec4 _fresnels[10];
    uniform float _cutoffs[10], _multipliers[10];
    in vec2 uv; out vec4 pixel;

    float Density(vec2 offset) { return texture(_MainTex, uv + offset / vec2(textureSize(_MainTex, 0))).a; }
    void main() {
      vec4 water = texture(_MainTex, uv);
      if (water.a <= 0.0 || water.a < _cutoffs[0]) {
        pixel = texture(_BackgroundTex, uv);
        return;
      }
      vec2 slope = vec2(Density(vec2(2.0, 0.0)) - Density(vec2(-2.0, 0.0)),
                        Density(vec2(0.0, 2.0)) - Density(vec2(0.0, -2.0)));
      vec3 behind = texture(_BackgroundTex, uv + slope * _multipliers[0] * 0.1).rgb;
      vec3 color = mix(behind, water.rgb / water.a, 0.6);
      float edge = 1.0 - smoothstep(_cutoffs[0], min(_cutoffs[0] + 0.3, 1.0), water.a);
      pixel = vec4(mix(color, _fresnels[0].rgb, edge * _fresnels[0].a), 1.0);
    }
