shader "Vesko/PostProcessing/Glitch"
include "Vesko/Common"
keywords _COLOR_OFFSET
common
  // `_GlitchParams` has the strength, a number that changes with time, the part of the undisturbed picture, and a detail.
  uniform sampler2D _SourceTexture;
  uniform vec4 _GlitchOffset, _GlitchParams;
  float Random(vec2 place) { return fract(sin(dot(place, vec2(12.9898, 78.233))) * 43758.5453); }
  vec4 Moved(vec2 uv, vec2 first, vec2 second) {
    vec4 color = texture(_SourceTexture, uv);
    vec4 glitch = texture(_SourceTexture, uv + first);
  #ifdef _COLOR_OFFSET
    glitch = vec4(texture(_SourceTexture, uv + first).r, color.g, texture(_SourceTexture, uv + second).b, color.a);
  #endif
    return mix(glitch, color, _GlitchParams.z);
  }

pass split cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 color = texture(_SourceTexture, uv);
      vec4 split = vec4(texture(_SourceTexture, uv + _GlitchOffset.xy).r, color.g, texture(_SourceTexture, uv + _GlitchOffset.zw).b, color.a);
      pixel = mix(split, color, _GlitchParams.z);
    }
pass block cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 block = floor(uv * max(_GlitchParams.w, 1.0));
      float hit = pow(Random(block + _GlitchParams.y), 3.0);
      pixel = Moved(uv, _GlitchOffset.xy * hit * 4.0, _GlitchOffset.zw * hit * 4.0);
    }
pass lines cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      float line = floor(uv.y * mix(8.0, 80.0, 1.0 - _GlitchParams.w));
      float hit = step(_GlitchParams.x, Random(vec2(line, _GlitchParams.y)));
      float moved = (Random(vec2(line, _GlitchParams.y + 7.0)) - 0.5) * 0.3 * hit;
      pixel = Moved(uv, vec2(moved, 0.0), vec2(-moved, 0.0));
    }
pass jitter cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 noise = vec2(Random(vec2(uv.y, _GlitchParams.y)), Random(vec2(uv.x, _GlitchParams.y))) * 2.0 - 1.0;
      noise *= step(_GlitchParams.x, abs(noise)) * _GlitchParams.w * 8.0;
      pixel = Moved(uv, noise * _GlitchOffset.xy, noise * _GlitchOffset.zw);
    }
pass analog cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 color = texture(_SourceTexture, uv);
      float noise = Random(floor(uv * _ScreenParams.xy / (1.0 + _GlitchParams.w * 4.0)) + _GlitchParams.y);
      vec4 glitch = vec4(color.rgb + (noise - 0.5) * _GlitchParams.x, color.a);
      pixel = mix(glitch, color, _GlitchParams.z);
    }
