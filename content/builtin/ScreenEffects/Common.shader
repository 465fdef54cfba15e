shader "Lumora/ScreenEffects/Common"
common
  uniform sampler2D _MainTex;

  /// Mixes seven pixels along a line, the middle one most. `way` leads from one to the next, in pixels.
  vec4 BlurAlong(vec2 uv, vec2 way) {
    vec2 texel = way / vec2(textureSize(_MainTex, 0));
    vec4 sum = texture(_MainTex, uv) * 0.324;
    sum += (texture(_MainTex, uv + texel) + texture(_MainTex, uv - texel)) * 0.232;
    sum += (texture(_MainTex, uv + texel * 2.0) + texture(_MainTex, uv - texel * 2.0)) * 0.0855;
    return sum + (texture(_MainTex, uv + texel * 3.0) + texture(_MainTex, uv - texel * 3.0)) * 0.0205;
  }
