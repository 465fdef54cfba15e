shader "Vesko/TemporalWeights"
include "Vesko/Common"
keywords _PREV_DEPTH

pass weights cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _CameraDepthTexture, _CameraVelocityTexture, _PreviousDepthTexture;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 velocity = texture(_CameraVelocityTexture, uv).xy, before = uv - velocity;
      float weight = all(equal(before, clamp(before, 0.0, 1.0))) ? 1.0 : 0.0;
      weight *= exp(-length(velocity) * 20.0);
    #ifdef _PREV_DEPTH
      float now = EyeDepth(texture(_CameraDepthTexture, uv).r);
      float then = EyeDepth(texture(_PreviousDepthTexture, before).r);
      weight *= 1.0 - smoothstep(0.02, 0.1, abs(now - then) / now);  // something else was there
    #endif
      pixel = vec4(weight);
    }
