# A mirror with steam on it, but for what the mask covers.
shader "Wardrobe/Mirror"
property _MainTex texture white
property _MaskTexture texture black
queue transparent
pass glass cull=off depth-write=off
  fragment
    uniform sampler2D _MainTex, _MaskTexture;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec3 seen = texture(_MainTex, vec2(1.0 - uv.x, uv.y)).rgb * vec3(0.93, 0.98, 1.0);
      float shine = 0.1 * smoothstep(0.1, 0.07, abs(uv.x + uv.y * 0.4 - 0.4));
      float wiped = texture(_MaskTexture, uv).r;
      vec3 steam = vec3(0.80, 0.88, 0.92) + 0.05 * sin(uv.y * 9.0 + 2.0 * sin(uv.x * 7.0));
      pixel = vec4(mix(steam, seen + shine, wiped), 1.0);
    }
