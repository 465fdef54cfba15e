shader "Vesko/PostProcessing/EdgeEffect"
include "Vesko/Common"

pass edges cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture, _CameraDepthTexture;
    uniform vec4 _EdgeEffectParams, _EdgeColor;
    in vec2 uv; out vec4 pixel;
    float DepthAt(vec2 offset) {
      return EyeDepth(texture(_CameraDepthTexture, uv + offset * _EdgeEffectParams.x / _ScreenParams.xy).r);
    }
    void main() {
      float middle = DepthAt(vec2(0.0));
      float a = DepthAt(vec2(1.0, 1.0)) - DepthAt(vec2(-1.0, -1.0)), b = DepthAt(vec2(1.0, -1.0)) - DepthAt(vec2(-1.0, 1.0));
      float edge = pow(clamp(sqrt(a * a + b * b) / middle * 4.0 - 0.4, 0.0, 1.0), _EdgeEffectParams.y);
      vec4 color = texture(_SourceTexture, uv);
      pixel = vec4(mix(color.rgb, _EdgeColor.rgb, edge * _EdgeColor.a), color.a);
    }
