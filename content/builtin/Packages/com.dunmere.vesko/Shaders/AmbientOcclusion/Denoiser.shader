shader "Vesko/AmbientOcclusion/Denoiser"
include "Vesko/Common"
common
  // width, height, whether the filter goes across, and how much depth counts
  uniform vec4 _DenoiserParams0;
  uniform sampler2D _NoiseTexture, _CameraDepthTexture;
  vec2 Step() { return mix(vec2(0.0, 1.0), vec2(1.0, 0.0), _DenoiserParams0.z) / _DenoiserParams0.xy; }
  float DepthAt(vec2 uv) { return EyeDepth(texture(_CameraDepthTexture, uv).r); }
  float Near(float distance) { return exp(-distance * distance * 0.08); }

pass temporal cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _PreviousDenoiseTexture, _CameraVelocityTexture, _TemporalWeightsTexture;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 before = uv - texture(_CameraVelocityTexture, uv).xy;
      float trust = texture(_TemporalWeightsTexture, uv).r * 0.9;
      // What was there before counts only as far as the surroundings allow it, or moving things would leave a trail.
      float now = texture(_NoiseTexture, uv).r, least = now, most = now;
      for (int i = 0; i < 9; ++i) {
        float beside = texture(_NoiseTexture, uv + (vec2(i % 3, i / 3) - 1.0) * 2.0 / _DenoiserParams0.xy).r;
        least = min(least, beside);
        most = max(most, beside);
      }
      pixel = vec4(mix(now, clamp(texture(_PreviousDenoiseTexture, before).r, least, most), trust));
    }
pass joint cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      float middle = DepthAt(uv), sum = 0.0, weights = 0.0;
      for (float i = -4.0; i <= 4.0; ++i) {
        vec2 at = uv + Step() * i;
        float weight = Near(i) * exp(-abs(DepthAt(at) - middle) / middle * 40.0);
        sum += texture(_NoiseTexture, at).r * weight;
        weights += weight;
      }
      pixel = vec4(sum / weights);
    }
pass gaussian cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      float sum = 0.0, weights = 0.0;
      for (float i = -4.0; i <= 4.0; ++i) {
        sum += texture(_NoiseTexture, uv + Step() * i).r * Near(i);
        weights += Near(i);
      }
      pixel = vec4(sum / weights);
    }
pass cross cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      // The depth may change as it does beside the pixel, so that slopes are smoothed, too.
      float middle = DepthAt(uv), slope = (DepthAt(uv + Step()) - DepthAt(uv - Step())) * 0.5, sum = 0.0, weights = 0.0;
      if (abs(slope) > _DenoiserParams0.w * middle) slope = 0.0;
      for (float i = -4.0; i <= 4.0; ++i) {
        vec2 at = uv + Step() * i;
        float off = abs(DepthAt(at) - middle - slope * i) / max(_DenoiserParams0.w * middle, 0.0001);
        float weight = Near(i) * exp(-off * off);
        sum += texture(_NoiseTexture, at).r * weight;
        weights += weight;
      }
      pixel = vec4(sum / weights);
    }
