shader "Lumora/Quelmarch/TextureBrush"
include "Lumora/Paint/Stamp"
property _MainTex texture white
property _Brush texture white

pass stamp cull=off depth-test=always depth-write=off blend=alpha
  vertex
    void main() { PlaceStamp(); }
  fragment
    out vec4 pixel;
    void main() {
      vec4 paint = texture(_MainTex, uv);
      pixel = vec4(paint.rgb, paint.a * texture(_Brush, stampUv).a);
    }
