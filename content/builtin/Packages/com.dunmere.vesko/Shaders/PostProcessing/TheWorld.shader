shader "Vesko/PostProcessing/TheWorld"
include "Vesko/Common"
keywords _COLOR_GRAY

pass stop cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture, _TheWorldNoise;
    uniform vec4 _TheWorldParams, _TheWorldParams2, _TheWorldSins, _TheWorldRimColor;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 color = texture(_SourceTexture, uv);
      vec2 away = (uv - 0.5 - _TheWorldParams.xy) * vec2(_ScreenParams.x / _ScreenParams.y, 1.0);
      vec2 flow = away * _TheWorldParams2.z * 10.0 + _Time.y * _TheWorldParams2.y;
      float noise = (texture(_TheWorldNoise, fract(flow)).r - 0.5) * _TheWorldParams2.w * 0.1;
      float place = length(away) + noise;
      vec3 shown = color.rgb;
    #ifdef _COLOR_GRAY
      shown = vec3(dot(shown, vec3(0.2126, 0.7152, 0.0722)));
    #endif
      if (place < _TheWorldParams.z) {
        // Inside the bubble the colours are turned, and change slowly.
        shown = mix(1.0 - color.rgb, (1.0 - color.rgb).gbr, _TheWorldSins.x);
      }
      float rim = pow(clamp(1.0 - abs(place - _TheWorldParams2.x), 0.0, 1.0), _TheWorldParams.w * 4.0);
      if (_TheWorldParams2.x > 0.0) shown += _TheWorldRimColor.rgb * rim;
      pixel = vec4(shown, color.a);
    }
