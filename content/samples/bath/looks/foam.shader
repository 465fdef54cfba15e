# A line with an uneven border, like a row of small clouds.
shader "Bath/Foam"
property _Color color 1 1 1 1
queue transparent
pass foam cull=off depth-write=off blend=alpha
  fragment
    uniform vec4 _Color;
    in vec2 uv; in vec3 worldPosition; out vec4 pixel;

    void main() {
      vec2 place = worldPosition.xy * 13.0;
      float puff = 0.5 + 0.25 * (sin(place.x + 2.0 * sin(place.y * 0.4)) + sin(place.y + 2.0 * sin(place.x * 0.45)));
      float border = 0.6 + 0.4 * puff;
      float alpha = smoothstep(border, border - 0.12, abs(uv.y * 2.0 - 1.0));
      pixel = vec4(_Color.rgb, _Color.a * alpha);
    }
