shader "Vesko/AmbientOcclusion/GTAO"
include "Vesko/Common"
keywords _GTAO_LOW_QUALITY _GTAO_MEDIUM_QUALITY
common
  // intensity, radius, thickness, bias squared; exponent, fade start, fade step, pixels of a unit at distance 1; the faded values
  uniform vec4 _GTAOParams0, _GTAOParams1, _GTAOParams2;
  float Fade(float depth) { return clamp((depth - _GTAOParams1.y) * _GTAOParams1.z, 0.0, 1.0); }

pass mipmap cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _GTAODepthSource;
    in vec2 uv; out vec4 pixel;
    void main() {
      // One of the four, in turns, since a mean depth would lie where nothing is.
      ivec2 place = ivec2(gl_FragCoord.xy), turn = ivec2(place.y & 1, place.x & 1);
      pixel = vec4(texelFetch(_GTAODepthSource, min(place * 2 + turn, textureSize(_GTAODepthSource, 0) - 1), 0).r);
    }

pass occlusion cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _CameraDepthTexture, _GTAODepthTexture;
    uniform vec4 _FrameParams;
    in vec2 uv; out vec4 pixel;
    #if defined(_GTAO_LOW_QUALITY)
    const int kSlices = 1, kSteps = 4;
    #elif defined(_GTAO_MEDIUM_QUALITY)
    const int kSlices = 2, kSteps = 5;
    #else
    const int kSlices = 3, kSteps = 6;
    #endif

    void main() {
      vec3 place = CameraPosition(uv, EyeDepth(texture(_CameraDepthTexture, uv).r));
      vec3 normal = normalize(cross(dFdy(place), dFdx(place)));
      vec3 view = vesko_OrthoParams.w > 0.5 ? vec3(0, 0, -1) : -normalize(place);
      if (dot(normal, view) < 0.0) normal = -normal;
      float fade = Fade(place.z), radius = mix(_GTAOParams0.y, _GTAOParams2.y, fade), thickness = mix(_GTAOParams0.z, _GTAOParams2.z, fade);
      float pixels = min(radius * _GTAOParams1.w * mix(2.0 / place.z, 1.0, vesko_OrthoParams.w), 256.0);
      float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy + _FrameParams.x * vec2(2.083, 4.867), vec2(0.06711056, 0.00583715))));
      // What a slice sees, and what it would see if nothing rose around the place. The latter is 1 only on average.
      float open = 0.0001, all = 0.0001;
      ivec2 depths = textureSize(_GTAODepthTexture, 0);
      int last = findMSB(min(depths.x, depths.y));  // of the texture's levels
      for (int slice = 0; slice < kSlices; ++slice) {
        float angle = (float(slice) + noise) * 3.14159265 / float(kSlices);
        vec2 way = vec2(cos(angle), sin(angle));
        vec3 across = normalize(cross(vec3(way, 0.0), view)), tangent = cross(view, across);
        vec3 flatNormal = normal - across * dot(normal, across);
        float size = length(flatNormal), lean = acos(clamp(dot(flatNormal, view) / max(size, 0.0001), -1.0, 1.0)) * sign(dot(flatNormal, tangent));
        vec2 horizons = vec2(-1.0);
        for (int side = 0; side < 2; ++side) {
          for (int i = 0; i < kSteps; ++i) {
            float part = (float(i) + fract(noise + float(i) * 0.618)) / float(kSteps), reach = part * part * pixels + 1.0;
            vec2 at = uv + way * (side == 0 ? reach : -reach) / _ScreenParams.xy;
            if (any(notEqual(at, clamp(at, 0.0, 1.0)))) break;
            int level = clamp(int(log2(reach) - 3.5), 0, last);
            ivec2 texel = ivec2(at * vec2(textureSize(_GTAODepthTexture, level)));
            float depth = EyeDepth(texelFetch(_GTAODepthTexture, texel, level).r);
            // Each level has kept one depth of four, and this leads back to where it was taken.
            for (int j = 0; j <= level; ++j) texel = texel * 2 + ivec2(texel.y & 1, texel.x & 1);
            vec3 toSample = CameraPosition((vec2(texel) + 0.5) / vec2(textureSize(_CameraDepthTexture, 0)), depth) - place;
            float squared = dot(toSample, toSample), near = clamp(1.0 - squared / (radius * radius), 0.0, 1.0);
            float rise = dot(toSample, normal);
            if (rise <= 0.0 || rise * rise < _GTAOParams0.w * squared) continue;  // the surface itself
            float horizon = mix(-1.0, dot(toSample * inversesqrt(squared), view), near);
            horizons[side] = horizon > horizons[side] ? horizon : mix(horizon, horizons[side], thickness);
          }
        }
        // The angles to the horizons, kept within the half space over the surface.
        vec2 angles = acos(clamp(horizons, -1.0, 1.0)) * vec2(1.0, -1.0);
        angles.x = lean + min(angles.x - lean, 1.57079633);
        angles.y = lean + max(angles.y - lean, -1.57079633);
        vec2 arcs = -cos(2.0 * angles - lean) + cos(lean) + 2.0 * angles * sin(lean);
        open += size * 0.25 * (arcs.x + arcs.y);
        all += size * (cos(lean) + lean * sin(lean));
      }
      pixel = vec4(clamp(open / all, 0.0, 1.0));
    }

pass apply cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _GTAOTexture, _CameraDepthTexture;
    in vec2 uv; out vec4 pixel;
    void main() {
      float fade = Fade(EyeDepth(texture(_CameraDepthTexture, uv).r));
      float open = pow(texture(_GTAOTexture, uv).r, mix(_GTAOParams1.x, _GTAOParams2.w, fade));
      pixel = vec4(mix(1.0, open, mix(_GTAOParams0.x, _GTAOParams2.x, fade)));
    }
