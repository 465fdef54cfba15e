shader "Custom/Painting"
include "Lumora/Paint/Stamp"
property _MainTex texture white
property _Color color 1 1 1 1

pass stamp cull=off depth-test=always depth-write=off blend=alpha
  vertex
    void main() { PlaceStamp(); }
  fragment
    uniform vec4 _Color;
    out vec4 pixel;
    void main() {
      pixel = texture(_MainTex, uv) * _Color;
    }
