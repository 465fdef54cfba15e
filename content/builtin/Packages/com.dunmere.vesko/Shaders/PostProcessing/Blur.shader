shader "Vesko/PostProcessing/Blur"
include "Vesko/Common"
common
  // `_BlurParams` has the step in texels, the round, and the number of rounds.
  uniform sampler2D _SourceTexture, _OtherTexture, _CameraDepthTexture;
  uniform vec4 _BlurParams, _BlurParams2, _CompositeParams;
  vec2 Texel() { return 1.0 / vec2(textureSize(_SourceTexture, 0)); }
  float Random(vec2 place) { return fract(sin(dot(place, vec2(17.13, 3.71))) * 43758.5453); }
  /// Keeps the sharp picture near the middle. `_CompositeParams` has 20 times the squared size of the sharp area, and how
  /// softly it ends.
  vec4 SharpUpTo(vec2 uv, float away) {
    float size = sqrt(_CompositeParams.y / 20.0);
    return mix(texture(_OtherTexture, uv), texture(_SourceTexture, uv), smoothstep(size, size + 0.1 * _CompositeParams.z, away));
  }

pass blit cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() { pixel = texture(_SourceTexture, uv); }
pass dof cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      float depth = EyeDepth(texture(_CameraDepthTexture, uv).r), soft = max(_CompositeParams.z, 0.0001);
      float near = smoothstep(_CompositeParams.x - soft, _CompositeParams.x + soft, depth);
      float far = smoothstep(_CompositeParams.y - soft, _CompositeParams.y + soft, depth);
      pixel = mix(texture(_SourceTexture, uv), texture(_OtherTexture, uv), near * (1.0 - far));
    }
pass tiltshift cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      pixel = SharpUpTo(uv, abs(uv.y * 2.0 - 1.0 - _CompositeParams.x));
    }
pass iris cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      pixel = SharpUpTo(uv, length(uv * 2.0 - 1.0 - _CompositeParams.x));
    }
pass gaussian cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      const float weights[4] = float[](0.324, 0.232, 0.0855, 0.0205);
      vec2 step = _BlurParams.xy * Texel();
      pixel = texture(_SourceTexture, uv) * weights[0];
      for (int i = 1; i < 4; ++i) {
        vec2 way = step * float(i);
        pixel += (texture(_SourceTexture, uv + way) + texture(_SourceTexture, uv - way)) * weights[i];
      }
    }
pass box cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 step = _BlurParams.xy * Texel();
      pixel = vec4(0.0);
      for (float i = -2.0; i <= 2.0; ++i) pixel += texture(_SourceTexture, uv + step * i) * 0.2;
    }
pass kawase cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 step = (_BlurParams.xy * 0.5 + _BlurParams.z) * Texel();
      pixel = (texture(_SourceTexture, uv + step) + texture(_SourceTexture, uv - step) +
               texture(_SourceTexture, uv + step * vec2(1.0, -1.0)) + texture(_SourceTexture, uv + step * vec2(-1.0, 1.0))) * 0.25;
    }
pass grainy cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      float random = Random(uv);
      pixel = vec4(0.0);
      for (float i = 0.0; i < _BlurParams.w; ++i) {
        random = fract(43758.5453 * random + 0.61432);
        float angle = random * 6.2831853;
        random = fract(43758.5453 * random + 0.61432);
        pixel += texture(_SourceTexture, uv + vec2(cos(angle), sin(angle)) * sqrt(random) * _BlurParams.xy * Texel() * 8.0);
      }
      pixel /= _BlurParams.w;
    }
pass bokeh cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      mat2 turn = mat2(-0.7373688, 0.6754903, -0.6754903, -0.7373688);  // by the golden angle
      vec2 way = vec2(0.0, 1.0);
      vec4 sum = vec4(0.0);
      float weights = 0.0;
      float radius = 1.0, count = _BlurParams.w * 16.0;
      for (float i = 0.0; i < count; ++i) {
        radius += 1.0 / radius;
        way = turn * way;
        vec4 color = texture(_SourceTexture, uv + way * (radius - 1.0) * _BlurParams.xy * Texel());
        float light = max(color.r, max(color.g, color.b)), weight = light * light + 0.01;  // bright points grow into discs
        sum += color * weight;
        weights += weight;
      }
      pixel = sum / weights;
    }
pass radial cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 step = (_BlurParams2.xy - uv) * _BlurParams.x * 0.02;
      float count = _BlurParams.w * 4.0;
      pixel = vec4(0.0);
      for (float i = 0.0; i < count; ++i) pixel += texture(_SourceTexture, uv + step * i);
      pixel /= count;
    }
pass direction cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      pixel = texture(_SourceTexture, uv);
      for (float i = 1.0; i <= _BlurParams.w; ++i) pixel += texture(_SourceTexture, uv + _BlurParams2.zw * i) + texture(_SourceTexture, uv - _BlurParams2.zw * i);
      pixel /= _BlurParams.w * 2.0 + 1.0;
    }
