shader "Vesko/PostProcessing/ToneMapping"
include "Vesko/Common"
keywords _REINHARD _NEUTRAL _ACES
common
  uniform vec4 _LUTParameter;

pass apply cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture, _LUTTexture;
    in vec2 uv; out vec4 pixel;

    vec3 LookUp(vec3 color) {
      float slice = color.b * _LUTParameter.z, first = floor(slice);
      vec2 place = (color.rg * _LUTParameter.z + 0.5) * _LUTParameter.xy;
      place.x += first * _LUTParameter.y;
      vec3 below = textureLod(_LUTTexture, place, 0.0).rgb;
      vec3 above = textureLod(_LUTTexture, place + vec2(first < _LUTParameter.z ? _LUTParameter.y : 0.0, 0.0), 0.0).rgb;
      return mix(below, above, slice - first);
    }
    vec3 Neutral(vec3 x) { return (x * (0.2 * x + 0.0696) + 0.00176) / (x * (0.2 * x + 0.29) + 0.0528) - 0.03333; }

    // The curves are made for amounts of light. Pictures hold those for the eye, which sees dark tones more finely.
    #if defined(_REINHARD) || defined(_NEUTRAL) || defined(_ACES)
    vec3 ToLight(vec3 color) { return pow(color, vec3(2.2)); }
    vec3 FromLight(vec3 light) { return pow(max(light, 0.0), vec3(1.0 / 2.2)); }
    #else
    vec3 ToLight(vec3 color) { return color; }
    vec3 FromLight(vec3 light) { return light; }
    #endif

    void main() {
      vec4 source = texture(_SourceTexture, uv);
      // The table holds colours up to 1. Brighter ones are graded by their hue, and keep their brightness.
      float scale = max(1.0, max(source.r, max(source.g, source.b)));
      vec3 color = LookUp(clamp(source.rgb / scale, 0.0, 1.0)) * scale;
      color = ToLight(color);
    #if defined(_REINHARD)
      color = color / (1.0 + color);
    #elif defined(_NEUTRAL)
      color = Neutral(color * 1.31338) / Neutral(vec3(5.3 * 1.31338));
    #elif defined(_ACES)
      color = color * (2.51 * color + 0.03) / (color * (2.43 * color + 0.59) + 0.14);
    #endif
      pixel = vec4(FromLight(color), source.a);
    }

pass bake cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform vec4 _ColorParams, _ColorFilter, _WhiteBalanceParams, _SplitShadows, _SplitHighLights;
    uniform vec4 _ChannelMixerRed, _ChannelMixerGreen, _ChannelMixerBlue;
    uniform vec4 _SMHShadows, _SMHMidtones, _SMHHighLights, _SMHRange;
    in vec2 uv; out vec4 pixel;

    const mat3 kToXyz = mat3(0.4124564, 0.2126729, 0.0193339, 0.3575761, 0.7151522, 0.1191920, 0.1804375, 0.0721750, 0.9503041);
    const mat3 kToCones = mat3(0.7328, -0.7036, 0.0030, 0.4296, 1.6975, 0.0136, -0.1624, 0.0061, 0.9834);
    float Luminance(vec3 color) { return dot(color, vec3(0.2126729, 0.7151522, 0.0721750)); }
    vec3 SoftLight(vec3 base, vec3 blend) {
      return mix(2.0 * base * blend + base * base * (1.0 - 2.0 * blend),
                 sqrt(max(base, 0.0)) * (2.0 * blend - 1.0) + 2.0 * base * (1.0 - blend), step(0.5, blend));
    }
    vec3 TurnHue(vec3 color, float turns) {
      const vec3 grey = vec3(0.57735027);
      float angle = turns * 6.2831853, c = cos(angle);
      return color * c + cross(grey, color) * sin(angle) + grey * dot(grey, color) * (1.0 - c);
    }

    void main() {
      vec2 place = uv - _LUTParameter.yz;
      float red = fract(place.x * _LUTParameter.x);
      vec3 color = vec3(red, place.y, place.x - red / _LUTParameter.x) * _LUTParameter.w;
      color *= _ColorParams.x;
      mat3 toCones = kToCones * kToXyz;
      color = inverse(toCones) * (toCones * color * _WhiteBalanceParams.xyz);
      color = max((color - 0.4135884) * _ColorParams.y + 0.4135884, 0.0) * _ColorFilter.rgb;  // around middle grey
      float light = clamp(Luminance(clamp(color, 0.0, 1.0)) + _SplitShadows.w, 0.0, 1.0);
      color = SoftLight(color, mix(vec3(0.5), _SplitShadows.rgb, 1.0 - light));
      color = SoftLight(color, mix(vec3(0.5), _SplitHighLights.rgb, light));
      color = vec3(dot(color, _ChannelMixerRed.rgb), dot(color, _ChannelMixerGreen.rgb), dot(color, _ChannelMixerBlue.rgb));
      float value = Luminance(color);
      float shadows = 1.0 - smoothstep(_SMHRange.x, _SMHRange.y, value), high = smoothstep(_SMHRange.z, _SMHRange.w, value);
      color *= _SMHShadows.rgb * shadows + _SMHMidtones.rgb * (1.0 - shadows - high) + _SMHHighLights.rgb * high;
      color = TurnHue(color, _ColorParams.z);
      pixel = vec4(max(mix(vec3(Luminance(color)), color, _ColorParams.w), 0.0), 1.0);
    }
