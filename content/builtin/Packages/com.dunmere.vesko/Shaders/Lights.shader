shader "Vesko/Lights"
common
  // What the lights of the kit add to a place. "Vesko/Shadows" comes before this.
  uniform vec4 _VisibleLightParams, _AmbientColor;

  #ifdef FRAGMENT
  uniform sampler2D _ShadowTexture, _MainLightCookie, _OtherLightCookieAtlas;
  uniform vec4 _OtherLightCookieST[kMostTiles], _OtherLightCookieIndexMap[kMostLights / 4];
  uniform mat4 _WorldToMainCookie, _WorldToOtherCookie[kMostTiles];
  layout(std140) uniform VisibleLightsCBuffer { vec4 _VisibleLightsBuffer[kMostLights * 6]; };  // six for each
  uniform sampler2DShadow _LShadowTexture;
  uniform mat4 _WorldToLShadowMatrix;

  /// A piece of a surface, as light meets it. All directions have the length 1.
  struct Place {
    vec3 world, up, toCamera;
    vec2 screen;  // from 0 to 1
    float smoothness;
  };

  vec3 Cookie(vec4 picture, float format) {
    return format < 1.5 ? picture.rrr : format > 4.5 ? picture.aaa : picture.rgb * picture.a;
  }

  float LocalShadow(vec3 world) {
    vec3 shadowed = (_WorldToLShadowMatrix * vec4(world, 1.0)).xyz;
    if (any(greaterThan(abs(shadowed - 0.5), vec3(0.5)))) return 1.0;
  #ifdef _LSHADOW_SOFT
    vec2 texel = 1.0 / vec2(textureSize(_LShadowTexture, 0));
    float sum = 0.0;
    for (int y = -1; y <= 1; ++y)
      for (int x = -1; x <= 1; ++x)
        sum += texture(_LShadowTexture, vec3(shadowed.xy + vec2(x, y) * texel, shadowed.z));
    return sum / 9.0;
  #else
    return texture(_LShadowTexture, shadowed);
  #endif
  }

  /// What one light adds, before its shadow. `way` leads to it.
  vec3 LightOf(int slot, Place place, out vec3 way) {
    vec4 position = _VisibleLightsBuffer[slot * 6], atten = _VisibleLightsBuffer[slot * 6 + 2];
    vec4 spot = _VisibleLightsBuffer[slot * 6 + 3];
    way = position.xyz - place.world * position.w;
    float squared = max(dot(way, way), 0.0001);
    vec3 direction = way * inversesqrt(squared);
    float fade = 1.0;
    if (position.w > 0.5) {
      float far = squared * atten.x, strength = 1.0 / (1.0 + far * 4.0);
      // Little is left where the last part of the way begins, in which it fades. So no rim is seen.
      fade = strength * strength * smoothstep(0.0, 1.0, (1.0 - far) * atten.y);
      float cone = clamp(dot(spot.xyz, direction) * atten.z + atten.w, 0.0, 1.0);
      fade *= cone * cone;
    }
    float lit = max(dot(place.up, direction), 0.0);
    float shine = pow(max(dot(place.up, normalize(direction + place.toCamera)), 0.0), 8.0 + 120.0 * place.smoothness);
    return _VisibleLightsBuffer[slot * 6 + 1].rgb * fade * (lit + shine * place.smoothness * lit);
  }

  /// What the main light adds. `whole` is the same without any shadow.
  vec3 MainLight(Place place, out vec3 whole) {
    whole = vec3(0.0);
    if (_VisibleLightParams.y < 0.5) return whole;
    vec3 way;
    whole = LightOf(0, place, way);
    vec3 light = whole;
  #if defined(_SCREEN_SPACE_SHADOW)
    light *= texture(_ShadowTexture, place.screen).r;
  #elif defined(_MAIN_LIGHT_SHADOW)
    light *= MainShadow(place.world, place.up, _WorldSpaceCameraPos.xyz);
  #endif
  #if defined(_LSHADOW) || defined(_LSHADOW_SOFT)
    light *= LocalShadow(place.world);
  #endif
  #ifdef _LIGHT_COOKIE
    if (_VisibleLightParams.z > 0.5) {
      vec2 shown = (_WorldToMainCookie * vec4(place.world, 1.0)).xy;
      light *= Cookie(texture(_MainLightCookie, shown), _VisibleLightParams.z);
    }
  #endif
    return light;
  }

  vec3 OtherLight(int slot, Place place) {
    vec3 way;
    vec3 light = LightOf(slot, place, way);
    int other = slot - int(_VisibleLightParams.y);
  #ifdef _OTHER_SHADOW
    float kind = _VisibleLightsBuffer[slot * 6 + 5].x;
    light *= OtherShadow(other, place.world, way, kind > 1.5);
  #endif
  #ifdef _LIGHT_COOKIE
    int tile = int(_OtherLightCookieIndexMap[other / 4][other % 4]);
    if (tile < kMostTiles) {
      // The light looks along +z, and its projection along -z, so the picture is turned back here.
      vec4 seen = _WorldToOtherCookie[tile] * vec4(place.world, 1.0);
      vec2 shown = seen.xy / -seen.w * 0.5 + 0.5;
      vec4 where = _OtherLightCookieST[tile];
      vec2 texel = 0.5 / vec2(textureSize(_OtherLightCookieAtlas, 0));  // the next picture must not shine in
      light *= texture(_OtherLightCookieAtlas, clamp(shown * where.xy, texel, where.xy - texel) + where.zw).rgb;
    }
  #endif
    return light;
  }
  #endif
