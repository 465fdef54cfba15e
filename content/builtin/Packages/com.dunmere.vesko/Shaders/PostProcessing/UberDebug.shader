shader "Vesko/PostProcessing/UberDebug"
include "Vesko/Common"
keywords _NORMAL_TEXTURE
common
  uniform sampler2D _UberDepthSource, _CameraNormalTexture;
  uniform vec4 _UberDebugParams;

pass depth cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      float near = _ProjectionParams.y, far = _ProjectionParams.z;
      pixel = vec4(vec3(sqrt(clamp((EyeDepth(texture(_UberDepthSource, uv).r) - near) / (far - near), 0.0, 1.0))), 1.0);
    }
pass normal cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
    #ifdef _NORMAL_TEXTURE
      vec3 normal = vec3(texture(_CameraNormalTexture, uv).xy, 0.0);
      normal.z = sqrt(max(1.0 - dot(normal.xy, normal.xy), 0.0));
      normal = mat3(vesko_MatrixInvV) * normal;
    #else
      vec3 world = WorldPosition(uv, EyeDepth(texture(_UberDepthSource, uv).r));
      vec3 normal = normalize(cross(dFdx(world), dFdy(world)));
      if (dot(normal, world - _WorldSpaceCameraPos.xyz) > 0.0) normal = -normal;
    #endif
      pixel = vec4(normal * 0.5 + 0.5, 1.0);
    }
pass position cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    in vec2 uv; out vec4 pixel;
    void main() {
      vec3 world = WorldPosition(uv, EyeDepth(texture(_UberDepthSource, uv).r));
      pixel = vec4(fract(world * _UberDebugParams.x + 0.001), 1.0);  // so that a floor at height 0 has one colour
    }
