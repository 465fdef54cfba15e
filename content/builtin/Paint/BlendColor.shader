shader "Lumora/BlendColor"
property _MainTex texture black
property _MainTex2 texture white
property _ColorTex texture black

pass blend cull=off depth-test=always depth-write=off
  vertex fullscreen
  fragment
    uniform sampler2D _MainTex, _MainTex2, _ColorTex;
    uniform vec4 _MainTex2_ST;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 before = texture(_MainTex, uv);
      float painted = texture(_ColorTex, uv).r;
      if (painted == 0.0 && before.a == 0.0) discard;  // the background stays
      pixel = mix(before, texture(_MainTex2, uv * _MainTex2_ST.xy + _MainTex2_ST.zw), painted);
    }
