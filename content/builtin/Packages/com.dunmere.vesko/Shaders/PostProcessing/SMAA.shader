shader "Vesko/PostProcessing/SMAA"
include "Vesko/Common"
keywords _SMAA_PRESET_LOW _SMAA_PRESET_MEDIUM
common
  uniform sampler2D _SourceTexture, _AreaTexture, _SearchTexture, _BlendTexture;

pass edges cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    vec3 At(ivec2 place) { return texelFetch(_SourceTexture, clamp(place, ivec2(0), textureSize(_SourceTexture, 0) - 1), 0).rgb; }
    float Change(vec3 a, vec3 b) {
      vec3 change = abs(a - b);  // colours of the same brightness have an edge between them, too
      return max(change.r, max(change.g, change.b));
    }
    void main() {
    #ifdef _SMAA_PRESET_LOW
      const float limit = 0.15;
    #else
      const float limit = 0.1;
    #endif
      ivec2 place = ivec2(gl_FragCoord.xy);
      vec3 middle = At(place), left = At(place - ivec2(1, 0)), below = At(place - ivec2(0, 1));
      vec2 change = vec2(Change(middle, left), Change(middle, below));
      vec2 edges = step(limit, change);  // towards the left, and towards below
      // A change that is weak beside its neighbours is no edge of its own.
      vec2 ahead = vec2(Change(middle, At(place + ivec2(1, 0))), Change(middle, At(place + ivec2(0, 1))));
      vec2 behind = vec2(Change(left, At(place - ivec2(2, 0))), Change(below, At(place - ivec2(0, 2))));
      vec2 beyond = max(change, max(ahead, behind));
      float most = max(beyond.x, beyond.y);
      pixel = vec4(edges * step(0.5 * most, change), 0.0, 0.0);
    }

pass weights cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    #if defined(_SMAA_PRESET_LOW)
    const int kSteps = 4;
    #elif defined(_SMAA_PRESET_MEDIUM)
    const int kSteps = 8;
    #else
    const int kSteps = 15;
    #endif

    /// How many pixels the edge goes on. Each step reads two of them at once, the nearer one with three times the weight.
    float Follow(ivec2 place, ivec2 way, int channel) {
      vec2 size = vec2(textureSize(_SourceTexture, 0)), start = vec2(place) + 0.5 + vec2(way) * 1.25;
      for (int i = 0; i < kSteps; ++i) {
        float both = textureLod(_SourceTexture, (start + vec2(way * (i * 2))) / size, 0.0)[channel];
        if (both < 0.99) return float(i * 2) + texelFetch(_SearchTexture, ivec2(both * 3.0 + 0.5, 0), 0).r * 2.0;
      }
      return float(kSteps * 2);
    }
    float EdgeAt(ivec2 place, int channel) { return texelFetch(_SourceTexture, place, 0)[channel]; }

    /// How much of the pixels on both sides of an edge lies beyond the line that the edge stands for.
    vec2 Area(ivec2 place, ivec2 along, ivec2 across, int channel) {
      float back = Follow(place, -along, channel), ahead = Follow(place, along, channel);
      ivec2 first = place - along * int(back), last = place + along * int(ahead + 1.0);
      int other = 1 - channel;
      int begin = int(EdgeAt(first, other) + 2.0 * EdgeAt(first - across, other) + 0.5);
      int end = int(EdgeAt(last, other) + 2.0 * EdgeAt(last - across, other) + 0.5);
      return texelFetch(_AreaTexture, ivec2(begin, end) * 32 + min(ivec2(back, ahead), ivec2(31)), 0).rg;
    }

    void main() {
      ivec2 place = ivec2(gl_FragCoord.xy);
      vec2 edges = texelFetch(_SourceTexture, place, 0).rg;
      pixel = vec4(0.0);
      if (edges.g > 0.5) pixel.rg = Area(place, ivec2(1, 0), ivec2(0, 1), 1);
      if (edges.r > 0.5) pixel.ba = Area(place, ivec2(0, 1), ivec2(1, 0), 0);
    }

pass blend cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    vec4 ColorAt(ivec2 place) { return texelFetch(_SourceTexture, clamp(place, ivec2(0), textureSize(_SourceTexture, 0) - 1), 0); }
    void main() {
      ivec2 last = textureSize(_BlendTexture, 0) - 1, place = ivec2(uv * vec2(last + 1));
      vec4 own = texelFetch(_BlendTexture, place, 0);
      float below = own.r, above = texelFetch(_BlendTexture, min(place + ivec2(0, 1), last), 0).g;
      float left = own.b, right = texelFetch(_BlendTexture, min(place + ivec2(1, 0), last), 0).a;
      vec4 color = ColorAt(place);
      pixel = max(left, right) > max(below, above)
                  ? color * (1.0 - left - right) + ColorAt(place - ivec2(1, 0)) * left + ColorAt(place + ivec2(1, 0)) * right
                  : color * (1.0 - below - above) + ColorAt(place - ivec2(0, 1)) * below + ColorAt(place + ivec2(0, 1)) * above;
    }
