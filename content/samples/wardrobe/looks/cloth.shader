# Paper and cloth. Paint lies under the folds that are drawn in the picture.
shader "Wardrobe/Cloth"
property _MainTex texture white
property _Paint texture white
queue transparent
pass colour cull=off depth-write=off blend=alpha
  fragment
    uniform sampler2D _MainTex, _Paint;
    in vec2 uv; out vec4 pixel;
    void main() { pixel = texture(_MainTex, uv) * vec4(texture(_Paint, uv).rgb, 1.0); }
