shader "Hidden/Vesko/Blit"
include "Vesko/Common"
keywords _DECODE_COOKIE _DEPTH_MIPMAP_FAREST

pass color cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture;
    uniform float _SourceFormat;
    in vec2 uv; out vec4 pixel;
    void main() {
      pixel = texture(_SourceTexture, uv);
    #ifdef _DECODE_COOKIE
      // A picture with one channel is grey. One with nothing but alpha is grey, too.
      if (_SourceFormat < 1.5) pixel = vec4(pixel.rrr, 1.0);
      else if (_SourceFormat > 4.5) pixel = vec4(pixel.aaa, 1.0);
      else pixel = vec4(pixel.rgb * pixel.a, 1.0);  // no light falls through what is transparent
    #endif
    }

pass depth cull=off depth-test=always depth-write=on color-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _BlitDepthSource;
    in vec2 uv;
    void main() { gl_FragDepth = texture(_BlitDepthSource, uv).r; }

pass mipmap cull=off depth-test=always depth-write=on
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _BlitDepthSource;
    in vec2 uv; out vec4 pixel;
    void main() {
      ivec2 first = ivec2(gl_FragCoord.xy) * 2, last = textureSize(_BlitDepthSource, 0) - 1;
      vec4 four = vec4(texelFetch(_BlitDepthSource, min(first, last), 0).r,
                       texelFetch(_BlitDepthSource, min(first + ivec2(1, 0), last), 0).r,
                       texelFetch(_BlitDepthSource, min(first + ivec2(0, 1), last), 0).r,
                       texelFetch(_BlitDepthSource, min(first + ivec2(1, 1), last), 0).r);
      float least = min(min(four.x, four.y), min(four.z, four.w)), most = max(max(four.x, four.y), max(four.z, four.w));
    #if defined(_DEPTH_MIPMAP_FAREST) != defined(TOP_LEFT)
      float depth = most;
    #else
      float depth = least;
    #endif
      gl_FragDepth = depth;
      pixel = vec4(depth);
    }
