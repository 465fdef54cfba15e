shader "Vesko/PostProcessing/Scanner"
include "Vesko/Common"
keywords _SCANNER_TEX_WS

pass scan cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture, _CameraDepthTexture, _CameraNormalTexture, _ScannerTexture;
    uniform vec4 _ScannerParams, _ScannerParams2, _ScannerColor;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec4 color = texture(_SourceTexture, uv);
      vec3 world = WorldPosition(uv, EyeDepth(texture(_CameraDepthTexture, uv).r));
      float away = distance(world, _ScannerParams.xyz), inside = _ScannerParams2.x - away;
      // The band ends sharply outside, and fades towards the centre.
      float band = inside < 0.0 ? 0.0 : clamp(1.0 - inside / _ScannerParams.w, 0.0, 1.0);
      band = pow(band, 1.0 + _ScannerParams2.y);
    #ifdef _SCANNER_TEX_WS
      vec3 normal = vec3(texture(_CameraNormalTexture, uv).xy, 0.0);
      normal.z = sqrt(max(1.0 - dot(normal.xy, normal.xy), 0.0));
      vec3 turned = abs(mat3(vesko_MatrixInvV) * normal);
      vec2 place = turned.y > max(turned.x, turned.z) ? world.xz : turned.x > turned.z ? world.zy : world.xy;
    #else
      vec2 place = uv;
    #endif
      vec3 light = _ScannerColor.rgb * texture(_ScannerTexture, fract(place * _ScannerParams2.zw)).rgb;
      pixel = vec4(color.rgb + light * band * _ScannerColor.a, color.a);
    }
