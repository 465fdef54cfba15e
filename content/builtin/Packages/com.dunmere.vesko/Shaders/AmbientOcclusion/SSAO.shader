shader "Vesko/AmbientOcclusion/SSAO"
include "Vesko/Common"

pass occlusion cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _CameraDepthTexture, _OwenScrambledTexture, _RankingTileXSPP, _ScramblingTileXSPP;
    uniform vec4 _SSAOParams0, _SSAOParams1, _FrameParams;
    in vec2 uv; out vec4 pixel;
    vec3 PlaceAt(vec2 at) { return CameraPosition(at, EyeDepth(texture(_CameraDepthTexture, at).r)); }
    void main() {
      vec3 place = PlaceAt(uv);
      vec3 normal = normalize(cross(dFdy(place), dFdx(place)));
      if (dot(normal, mix(place, vec3(0.0, 0.0, 1.0), vesko_OrthoParams.w)) > 0.0) normal = -normal;
      float fade = clamp((place.z - _SSAOParams0.z) * _SSAOParams0.w, 0.0, 1.0);
      float radius = mix(_SSAOParams0.x, _SSAOParams1.x, fade), strength = mix(_SSAOParams0.y, _SSAOParams1.y, fade);
      ivec2 tile = ivec2(gl_FragCoord.xy) % textureSize(_ScramblingTileXSPP, 0);
      float turn = fract(texelFetch(_ScramblingTileXSPP, tile, 0).r + texelFetch(_RankingTileXSPP, tile, 0).r + _FrameParams.x * 0.61803399);
      // Only what rises above the surface hides light. A texel may lie half its width beside what it stands for.
      float least = max(0.005 * radius, 0.5 * abs(dFdx(place.x)));
      const int count = 12;
      float hidden = 0.0;
      for (int i = 0; i < count; ++i) {
        float height = (float(i) + 0.5) / float(count), angle = (float(i) * 0.38196601 + turn) * 6.2831853;
        vec3 way = vec3(vec2(cos(angle), sin(angle)) * sqrt(1.0 - height * height), height);
        float size = texelFetch(_OwenScrambledTexture, ivec2(i, int(_FrameParams.x) & 15) % textureSize(_OwenScrambledTexture, 0), 0).r;
        way *= mix(0.1, 1.0, size * size) * radius;
        vec3 side = normalize(abs(normal.x) > 0.5 ? cross(normal, vec3(0, 1, 0)) : cross(normal, vec3(1, 0, 0)));
        vec3 tried = place + side * way.x + cross(normal, side) * way.y + normal * (way.z + 0.02 * radius);
        vec2 at = tried.xy / mix(tried.z, 1.0, vesko_OrthoParams.w);
        at = (at - _RebuildParams.zw) / _RebuildParams.xy;
        vec3 found = PlaceAt(at);
        hidden += step(0.005 * radius, tried.z - found.z) * step(least, dot(found - place, normal)) *
                  smoothstep(0.0, 1.0, radius / max(abs(place.z - found.z), 0.0001));
      }
      pixel = vec4(1.0 - hidden / float(count) * strength);
    }
