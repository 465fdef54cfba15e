shader "Vesko/PostProcessing/EdgeEffect"
include "Vesko/Common"

pass edges cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture, _CameraDepthTexture;
    uniform vec4 _EdgeEffectParams, _EdgeColor;
    in vec2 uv; out vec4 pixel;
    float DepthAt(vec2 pixels) { return EyeDepth(texture(_CameraDepthTexture, uv + pixels / _ScreenParams.xy).r); }
    /// How far the surface is from being flat between two neighbours on opposite sides. Across a flat one the reciprocal of
    /// the depth changes evenly, or the depth itself where there is no perspective.
    float Bend(float middle, vec2 way) {
      // With half a pixel in the size, one neighbour is further away.
      vec2 steps = max(vec2(ceil(_EdgeEffectParams.x), floor(_EdgeEffectParams.x)), 1.0);
      vec2 depths = vec2(DepthAt(way * steps.x), DepthAt(-way * steps.y));
      vec2 parts = mix(middle / depths, depths / middle, vesko_OrthoParams.w);
      return 2.0 * dot(parts, steps.yx) / (steps.x + steps.y) - 2.0;
    }
    void main() {
      float middle = DepthAt(vec2(0.0));
      vec2 bends = vec2(Bend(middle, vec2(1.0, 1.0)), Bend(middle, vec2(1.0, -1.0)));
      float edge = pow(clamp(length(bends) * 4.0 - 0.4, 0.0, 1.0), _EdgeEffectParams.y);
      vec4 color = texture(_SourceTexture, uv);
      pixel = vec4(mix(color.rgb, _EdgeColor.rgb, edge * _EdgeColor.a), color.a);
    }
