shader "Vesko/PostProcessing/RCAS"
include "Vesko/Common"
keywords _HDR_OUTPUT _AMD_FSR_NEEDS_CONVERT_TO_SRGB

pass sharpen cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _RCASInputTexture;
    uniform vec4 _RCASParams0;
    in vec2 uv; out vec4 pixel;
    vec3 At(ivec2 place) { return texelFetch(_RCASInputTexture, clamp(place, ivec2(0), textureSize(_RCASInputTexture, 0) - 1), 0).rgb; }
    void main() {
      ivec2 place = ivec2(gl_FragCoord.x, _RCASParams0.z + _RCASParams0.w * gl_FragCoord.y);
      vec3 middle = At(place), a = At(place + ivec2(0, 1)), b = At(place - ivec2(0, 1)), c = At(place + ivec2(1, 0)), d = At(place - ivec2(1, 0));
      float scale = 1.0;
    #ifdef _HDR_OUTPUT
      scale = max(1.0, max(max(middle.r, middle.g), middle.b));  // the limits below hold from 0 to 1
    #endif
      vec3 least = min(min(a, b), min(c, d)) / scale, most = max(max(a, b), max(c, d)) / scale;
      // As much as no channel can overshoot.
      vec3 lower = least / max(4.0 * most, 0.00001), upper = (1.0 - most) / min(4.0 * least - 4.0, -0.00001);
      vec3 lobes = max(-lower, upper);
      float lobe = max(-0.1875, min(max(lobes.r, max(lobes.g, lobes.b)), 0.0)) * _RCASParams0.x;
      pixel = vec4((lobe * (a + b + c + d) + middle) / (4.0 * lobe + 1.0), 1.0);
    }
