shader "Vesko/Unlit/Unlit"
include "Vesko/Common"
property _MainTex texture white
property _Color color 1 1 1 1

pass color
  fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Color;
    in vec2 uv; in vec4 color; out vec4 pixel;
    void main() { pixel = texture(_MainTex, uv) * color * _Color; }

pass prepass tag=Prepass
  fragment
    in vec3 normal; out vec4 pixel;
    void main() { pixel = vec4(normalize(mat3(vesko_MatrixV) * normal).xy, 0.0, 0.0); }

pass shadow tag=ShadowCaster
  fragment
    void main() {}
