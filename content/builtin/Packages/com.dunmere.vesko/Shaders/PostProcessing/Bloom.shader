shader "Vesko/PostProcessing/Bloom"
include "Vesko/Common"
keywords _FIREFLIES
common
  uniform sampler2D _SourceTexture, _AddTexture;
  uniform vec4 _BloomThreshold;
  uniform float _BloomIntensity;

  vec3 Bright(vec3 color) {
    float brightness = max(color.r, max(color.g, color.b));
    float soft = clamp(brightness + _BloomThreshold.y, 0.0, _BloomThreshold.z);
    soft = soft * soft * _BloomThreshold.w;
    return color * max(soft, brightness - _BloomThreshold.x) / max(brightness, 0.00001);
  }
  vec3 Blurred(vec2 uv, vec2 way) {
    vec2 step = way / vec2(textureSize(_SourceTexture, 0));
    vec3 sum = texture(_SourceTexture, uv).rgb * 0.22702703;
    sum += (texture(_SourceTexture, uv + step * 1.38461538).rgb + texture(_SourceTexture, uv - step * 1.38461538).rgb) * 0.31621622;
    return sum + (texture(_SourceTexture, uv + step * 3.23076923).rgb + texture(_SourceTexture, uv - step * 3.23076923).rgb) * 0.07027027;
  }

pass prefilter cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
    #ifdef _FIREFLIES
      // Single bright pixels count less than their neighbours.
      vec2 step = 1.0 / vec2(textureSize(_SourceTexture, 0));
      vec4 sum = vec4(0.0);
      for (int i = 0; i < 5; ++i) {
        vec2 place = i == 4 ? vec2(0.0) : vec2(i % 2, i / 2) * 2.0 - 1.0;
        vec3 color = Bright(texture(_SourceTexture, uv + place * step).rgb);
        float weight = 1.0 / (1.0 + dot(color, vec3(0.2126, 0.7152, 0.0722)));
        sum += vec4(color, 1.0) * weight;
      }
      pixel = vec4(sum.rgb / sum.a, 1.0);
    #else
      pixel = vec4(Bright(texture(_SourceTexture, uv).rgb), 1.0);
    #endif
    }
pass horizontal cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() { pixel = vec4(Blurred(uv, vec2(1.0, 0.0)), 1.0); }
pass vertical cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() { pixel = vec4(Blurred(uv, vec2(0.0, 1.0)), 1.0); }
pass combine cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 large = texture(_AddTexture, uv);
      pixel = vec4(texture(_SourceTexture, uv).rgb * _BloomIntensity + large.rgb, large.a);
    }
pass scatter cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() { pixel = vec4(mix(texture(_AddTexture, uv).rgb, texture(_SourceTexture, uv).rgb, _BloomIntensity), 1.0); }
pass final cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 sharp = texture(_AddTexture, uv);
      vec3 glow = texture(_SourceTexture, uv).rgb;
      // Up to 1, only places that are darker than the glow get lighter, so an even picture stays even.
      vec3 scattered = max(glow - Bright(sharp.rgb), 0.0) * min(_BloomIntensity, 1.0);
      pixel = vec4(sharp.rgb + scattered + glow * max(_BloomIntensity - 1.0, 0.0), sharp.a);
    }
