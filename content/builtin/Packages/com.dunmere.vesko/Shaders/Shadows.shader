shader "Vesko/Shadows"
common
  // Of the lights other than the main one, so many can have a cookie, and their shadows have so many parts.
  #ifdef TOP_LEFT
  const int kMostLights = 64, kMostTiles = 16;
  #else
  const int kMostLights = 32, kMostTiles = 4;
  #endif

  // How much of a light reaches a point. The shadow maps compare depths themselves.
  uniform sampler2DShadow _CascadeShadowmap, _OtherShadowmap;
  uniform mat4 _WorldToShadowMatrices[4], _OtherShadowMatrices[kMostTiles];
  uniform vec4 _ShadowSpheres[4], _ShadowParams, _CascadeTexelSize, _OtherShadowmapTexelSize, _OtherShadowmapIndexmap[kMostLights / 4];

  float ReadShadow(sampler2DShadow map, vec3 place, vec2 texel) {
  #ifdef _SOFT_SHADOW
    float sum = 0.0;
    for (int y = -1; y <= 1; ++y)
      for (int x = -1; x <= 1; ++x) sum += texture(map, vec3(place.xy + vec2(x, y) * texel, place.z));
    return sum / 9.0;
  #else
    return texture(map, place);
  #endif
  }

  /// For a surface that looks `up`.
  float MainShadow(vec3 world, vec3 up, vec3 camera) {
    vec3 away = world - camera;
    float fade = clamp(dot(away, away) * _ShadowParams.z + _ShadowParams.w, 0.0, 1.0);
    for (int i = 0; i < int(_ShadowParams.y); ++i) {
      vec3 offset = world - _ShadowSpheres[i].xyz;
      if (dot(offset, offset) > _ShadowSpheres[i].w * _ShadowSpheres[i].w) continue;
      // Texels up to one and a half away are read. Seen from so far off the surface, it casts no shadow on itself there.
      mat4 rows = transpose(_WorldToShadowMatrices[i]);
      float away = 1.5 / (length(rows[0].xyz) * float(textureSize(_CascadeShadowmap, 0).x));
      vec3 place = (_WorldToShadowMatrices[i] * vec4(world + up * away, 1.0)).xyz;
      vec2 texel = _CascadeTexelSize.xy / vec2(textureSize(_CascadeShadowmap, 0)) * _CascadeTexelSize.zw;
      float lit = ReadShadow(_CascadeShadowmap, place, texel);
      return mix(1.0, lit, _ShadowParams.x * (1.0 - fade));
    }
    return 1.0;
  }

  /// For a light other than the main one, with the way from the surface to it.
  float OtherShadow(int light, vec3 world, vec3 toLight, bool isPoint) {
    int tile = int(_OtherShadowmapIndexmap[light / 4][light % 4]);
    if (tile >= kMostTiles) return 1.0;
    if (isPoint) {
      vec3 way = -toLight, size = abs(way);
      int face = size.z >= size.x && size.z >= size.y ? (way.z < 0.0 ? 5 : 4)
               : size.x < size.y ? (way.y < 0.0 ? 3 : 2) : (way.x < 0.0 ? 1 : 0);
      tile += face;
    }
    vec4 place = _OtherShadowMatrices[tile] * vec4(world, 1.0);
    return ReadShadow(_OtherShadowmap, place.xyz / place.w, 1.0 / vec2(textureSize(_OtherShadowmap, 0)));
  }
