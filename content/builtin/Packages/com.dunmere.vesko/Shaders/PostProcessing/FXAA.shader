shader "Vesko/PostProcessing/FXAA"
include "Vesko/Common"
keywords _FXAA_LUMA FXAA_QUALITY_LOW FXAA_QUALITY_MEDIUM

pass smooth cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture;
    uniform vec4 _FXAAParams;
    in vec2 uv; out vec4 pixel;
    #if defined(FXAA_QUALITY_LOW)
    const int kSteps = 4;
    #elif defined(FXAA_QUALITY_MEDIUM)
    const int kSteps = 8;
    #else
    const int kSteps = 14;
    #endif

    float Light(vec2 place) {
      vec3 color = textureLod(_SourceTexture, place, 0.0).rgb;
    #ifdef _FXAA_LUMA
      return dot(clamp(color, 0.0, 1.0), vec3(0.299, 0.587, 0.114));
    #else
      return color.g;
    #endif
    }

    void main() {
      vec2 texel = 1.0 / vec2(textureSize(_SourceTexture, 0));
      vec4 color = textureLod(_SourceTexture, uv, 0.0);
      float m = Light(uv), n = Light(uv + texel * vec2(0, 1)), s = Light(uv - texel * vec2(0, 1));
      float e = Light(uv + texel * vec2(1, 0)), w = Light(uv - texel * vec2(1, 0));
      float most = max(m, max(max(n, s), max(e, w))), least = min(m, min(min(n, s), min(e, w))), range = most - least;
      if (range < max(_FXAAParams.x, most * _FXAAParams.y)) {
        pixel = color;
        return;
      }
      float ne = Light(uv + texel), nw = Light(uv + texel * vec2(-1, 1)), se = Light(uv + texel * vec2(1, -1)), sw = Light(uv - texel);
      float blur = abs((2.0 * (n + s + e + w) + ne + nw + se + sw) / 12.0 - m) / range;
      blur = smoothstep(0.0, 1.0, clamp(blur, 0.0, 1.0));
      blur = blur * blur * _FXAAParams.z;

      float across = abs(n + s - 2.0 * m) * 2.0 + abs(ne + se - 2.0 * e) + abs(nw + sw - 2.0 * w);
      float down = abs(e + w - 2.0 * m) * 2.0 + abs(ne + nw - 2.0 * n) + abs(se + sw - 2.0 * s);
      bool isHorizontal = across >= down;
      float plus = isHorizontal ? n : e, minus = isHorizontal ? s : w;
      vec2 toSide = isHorizontal ? vec2(0, texel.y) : vec2(texel.x, 0);
      float slope = abs(plus - m), other = abs(minus - m), side = plus;
      if (slope < other) {
        toSide = -toSide;
        slope = other;
        side = minus;
      }
      // Follows the edge both ways, to the place where it ends.
      vec2 along = isHorizontal ? vec2(texel.x, 0) : vec2(0, texel.y), start = uv + toSide * 0.5;
      float level = (m + side) * 0.5, limit = slope * 0.25;
      float ends[2] = float[](float(kSteps), float(kSteps)), last[2] = float[](0.0, 0.0);
      for (int way = 0; way < 2; ++way) {
        for (int i = 1; i <= kSteps; ++i) {
          last[way] = Light(start + along * float(way == 0 ? i : -i)) - level;
          if (abs(last[way]) < limit) continue;
          ends[way] = float(i);
          break;
        }
      }
      bool isFirst = ends[0] <= ends[1];
      float nearest = isFirst ? ends[0] : ends[1], change = isFirst ? last[0] : last[1];
      float shift = (change >= 0.0) == (m - level >= 0.0) ? 0.0 : 0.5 - nearest / (ends[0] + ends[1]);
      pixel = textureLod(_SourceTexture, uv + toSide * max(shift, blur), 0.0);
    }
