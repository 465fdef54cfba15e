shader "Vesko/PostProcessing/EASU"
include "Vesko/Common"
keywords _HDR_OUTPUT _AMD_FSR_NEEDS_CONVERT_TO_SRGB

pass scale cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _EASUInputTexture;
    uniform vec4 _EASUParams0;
    in vec2 uv; out vec4 pixel;

    vec3 At(ivec2 place) { return texelFetch(_EASUInputTexture, clamp(place, ivec2(0), textureSize(_EASUInputTexture, 0) - 1), 0).rgb; }
    float Light(vec3 color) { return color.r * 0.5 + color.b * 0.5 + color.g; }

    /// Adds what the surroundings of one of the four nearest texels say about the edge's direction and its strength.
    void Analyse(inout vec2 direction, inout float strength, float weight, float above, float left, float middle, float right, float below) {
      vec2 change = vec2(right - left, below - above);
      vec2 steepest = vec2(max(abs(right - middle), abs(middle - left)), max(abs(below - middle), abs(middle - above)));
      direction += change * weight;
      vec2 part = clamp(abs(change) / max(steepest, 0.00001), 0.0, 1.0);
      strength += dot(part * part, vec2(weight));
    }

    void main() {
      vec2 place = floor(gl_FragCoord.xy) * _EASUParams0.xy + _EASUParams0.zw, whole = floor(place), part = place - whole;
      ivec2 first = ivec2(whole);
      vec3 colors[16];
      float light[16];
      for (int i = 0; i < 16; ++i) {
        colors[i] = At(first + ivec2(i % 4, i / 4) - 1);
        light[i] = Light(colors[i]);
      }
      vec2 direction = vec2(0.0);
      float strength = 0.0;
      for (int i = 0; i < 4; ++i) {
        int at = 5 + i % 2 + i / 2 * 4;
        vec2 near = mix(1.0 - part, part, vec2(i % 2, i / 2));
        Analyse(direction, strength, near.x * near.y, light[at - 4], light[at - 1], light[at], light[at + 1], light[at + 4]);
      }
      float size = dot(direction, direction);
      direction = size < 1.0 / 32768.0 ? vec2(1.0, 0.0) : direction * inversesqrt(size);
      strength = strength * strength * 0.25;
      float stretch = 1.0 / max(abs(direction.x), abs(direction.y));
      vec2 scale = vec2(1.0 + (stretch - 1.0) * strength, 1.0 - 0.5 * strength);
      float lobe = 0.5 - 0.29 * strength, limit = 1.0 / lobe;

      vec3 sum = vec3(0.0), least = min(min(colors[5], colors[6]), min(colors[9], colors[10]));
      vec3 most = max(max(colors[5], colors[6]), max(colors[9], colors[10]));
      float weights = 0.0;
      for (int i = 0; i < 16; ++i) {
        if ((i % 4 == 0 || i % 4 == 3) && (i / 4 == 0 || i / 4 == 3)) continue;  // the corners are too far away
        vec2 away = vec2(i % 4, i / 4) - 1.0 - part;
        vec2 turned = vec2(dot(away, direction), dot(away, vec2(-direction.y, direction.x))) * scale;
        float squared = min(dot(turned, turned), limit);
        float window = lobe * squared - 1.0, base = 0.4 * squared - 1.0;
        float weight = (1.5625 * base * base - 0.5625) * window * window;
        sum += colors[i] * weight;
        weights += weight;
      }
      pixel = vec4(clamp(sum / weights, least, most), 1.0);
    }
