# The skin of an orange, which is white inside. It is darker where it turns away.
shader "Wardrobe/Peel"
property _MainTex texture white
pass skin cull=off
  fragment
    uniform sampler2D _MainTex;
    in vec2 uv; in vec3 normal; out vec4 pixel;
    void main() {
      vec3 color = gl_FrontFacing ? texture(_MainTex, uv).rgb : vec3(1.0, 0.91, 0.72);
      pixel = vec4(color * (0.8 + 0.2 * abs(normalize(normal).z)), 1.0);
    }
