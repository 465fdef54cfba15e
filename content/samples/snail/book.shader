# A page that turns about its left edge. At an angle of 1 it is seen from the side, and so no more.
shader "Snail/Book"
property _MainPage1 texture white
property _MainPage2 texture white
property _PageAngle float 0
queue transparent
pass page cull=off depth-write=off blend=alpha
  fragment
    uniform sampler2D _MainPage1; uniform sampler2D _MainPage2; uniform float _PageAngle;
    in vec2 uv; in vec4 color; out vec4 pixel;
    void main() {
      float width = max(cos(_PageAngle * 1.5708), 0.0001);
      bool isPage = uv.x < width;
      vec4 page = texture(_MainPage1, vec2(uv.x / width, uv.y));
      vec4 behind = texture(_MainPage2, uv);
      float shade = isPage ? 1.0 - 0.4 * _PageAngle : 1.0 - 0.5 * _PageAngle * exp(-8.0 * (uv.x - width));
      pixel = vec4((isPage ? page.rgb : behind.rgb) * shade, 1.0);
    }
