shader "Lumora/PlaneFog"

pass reveal cull=off depth-test=always depth-write=off
  vertex fullscreen
  fragment
    uniform sampler2D _MainTex;
    uniform vec4 _PFCenters[4], _PFRadiuses[4];  // two circles in each
    in vec2 uv; out vec4 pixel;

    float Reveal(vec2 center, vec2 radii) {
      // The mask is two units wide in the measure of the radii.
      float beyond = distance(uv, center) * 2.0 - radii.x;
      return radii.y > 0.0 ? clamp(beyond / radii.y, 0.0, 1.0) : step(0.0, beyond);
    }
    void main() {
      float fog = texture(_MainTex, uv).r;
      for (int i = 0; i < 4; ++i) {
        fog = min(fog, Reveal(_PFCenters[i].xy, _PFRadiuses[i].xy));
        fog = min(fog, Reveal(_PFCenters[i].zw, _PFRadiuses[i].zw));
      }
      pixel = vec4(fog, fog, fog, 1.0);
    }
