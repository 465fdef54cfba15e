shader "Vesko/Lit"
include "Vesko/Common"
include "Vesko/Shadows"
include "Vesko/Lights"
include "Surface"
keywords _CLASSIC_LIGHT _CLUSTER_LIGHT _LIGHT_COOKIE _MAIN_LIGHT_SHADOW _OTHER_SHADOW _SOFT_SHADOW _SCREEN_SPACE_SHADOW
keywords _AMBIENT_OCCLUSION _LSHADOW _LSHADOW_SOFT MIXED_LIGHTING_SUBTRACTIVE
keywords _ALPHATEST_ON _AO_TEX _NORMAL_TEX _SMOOTHNESS_TEX
property _MainTex texture white
property _Color color 1 1 1 1
property _Cutoff float 0.5
property _Smoothness float 0
# With their keywords, pictures say how open, how bumpy and how smooth each place is.
property _AOTex texture white
property _NormalTex texture white
property _SmoothnessTex texture white
pipeline VeskoRenderPipeline
common
  uniform vec4 _FogColor, _FogRange, _SubtractiveShadowColor;
  uniform vec4 _ObjectLights[2];
  uniform int _ObjectLightCount;

  #ifdef VERTEX
  /// Where a point of something that casts a shadow is drawn: a little further away from the light than it is.
  uniform vec4 _LightDirection, _ShadowBias;
  vec4 CasterPosition() {
    vec3 world = (_ToWorld * vec4(inPosition.xyz, 1.0)).xyz, up = normalize(WorldNormal(inNormal));
    vec3 way = normalize(_LightDirection.xyz - world * _LightDirection.w);
    world += way * _ShadowBias.x + up * (1.0 - clamp(dot(up, way), 0.0, 1.0)) * _ShadowBias.y;
    return _ViewProjection * vec4(world, 1.0);
  }
  // The vertex stage of passes that draw shadows.
  #define CASTER uniform vec4 _MainTex_ST; out vec2 uv; out vec4 color; \
    void main() { \
      uv = inUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw; \
      color = inColor; \
      gl_Position = CasterPosition(); \
    }
  #endif

pass forward state=material
  vertex
    uniform vec4 _MainTex_ST, _LightmapST;
    invariant gl_Position;
    out vec2 uv, lightmapUv; out vec4 color; out vec3 normal, worldPosition;
    void main() {
      vec4 world = _ToWorld * vec4(inPosition.xyz, 1.0);
      uv = inUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
      lightmapUv = inUv1.xy * _LightmapST.xy + _LightmapST.zw;
      color = inColor;
      normal = WorldNormal(inNormal);
      worldPosition = world.xyz;
      gl_Position = _ViewProjection * world;
    }
  fragment
    uniform sampler2D _AmbientOcclusionTexture, _CameraDepthTexture, _Lightmap, _AOTex, _NormalTex, _SmoothnessTex;
    uniform vec4 _LightmapST, _ClusterFrustum, _ClusterDimension;
    uniform float _Smoothness;
    #ifdef _CLUSTER_LIGHT
    layout(std430, binding = 0) readonly buffer srv_IndexMapping { int lightIndices[]; };
    layout(std430, binding = 1) readonly buffer srv_ValidCounts { int lightCounts[]; };
    #endif
    in vec2 lightmapUv; in vec3 normal, worldPosition; out vec4 pixel;

    /// The direction of the surface with its bumps. They are placed by the way in which the picture lies on the surface,
    /// so no mesh needs tangents.
    vec3 SurfaceNormal() {
      vec3 up = SeenSide(normal);
    #ifdef _NORMAL_TEX
      vec3 bump = texture(_NormalTex, uv).xyz * 2.0 - 1.0, x = dFdx(worldPosition), y = dFdy(worldPosition);
      vec2 uvX = dFdx(uv), uvY = dFdy(uv);
      vec3 alongX = cross(y, up), alongY = cross(up, x);
      mat2x3 ways = mat2x3(alongX * uvX.x + alongY * uvY.x, alongX * uvX.y + alongY * uvY.y);
      float longest = max(dot(ways[0], ways[0]), dot(ways[1], ways[1])) + 1e-30, side = sign(dot(alongX, x));
      up = normalize(ways * bump.xy * inversesqrt(longest) * side + up * bump.z);
    #endif
      return up;
    }

    void main() {
      vec4 surface = Surface();
      vec3 toCamera = normalize(_WorldSpaceCameraPos.xyz - worldPosition);
      Place place = Place(worldPosition, SurfaceNormal(), toCamera, vec2(0.0), _Smoothness);
    #ifdef _SMOOTHNESS_TEX
      place.smoothness = texture(_SmoothnessTex, uv).r;
    #endif
    #if defined(_AMBIENT_OCCLUSION) || defined(_SCREEN_SPACE_SHADOW)
      place.screen = gl_FragCoord.xy / vec2(textureSize(_CameraDepthTexture, 0));
    #endif
      float open = 1.0;
    #ifdef _AMBIENT_OCCLUSION
      open = texture(_AmbientOcclusionTexture, place.screen).r;
    #endif
    #ifdef _AO_TEX
      open *= texture(_AOTex, uv).r;
    #endif
      bool isBaked = _LightmapST.x != 0.0;
      vec3 light = (isBaked ? texture(_Lightmap, lightmapUv).rgb : _AmbientColor.rgb) * open;

      vec3 whole;
      vec3 sun = MainLight(place, whole);
    #ifdef MIXED_LIGHTING_SUBTRACTIVE
      // Baked light has the sun in it already, but not the shadows of what moves.
      if (isBaked) sun = min(max(light - whole + sun, _SubtractiveShadowColor.rgb), light) - light;
    #endif
      light += sun;
    #if defined(_CLUSTER_LIGHT)
      vec3 inCamera = (vesko_WorldToCamera * vec4(worldPosition, 1.0)).xyz;
      float near = _ClusterFrustum.z, far = _ClusterFrustum.w, depth = clamp(inCamera.z, near, far);
      float scale = _ClusterFrustum.x < 0.0 ? 1.0 : depth / near;
      vec3 size = vec3(abs(_ClusterFrustum.x) * scale, _ClusterFrustum.y * scale, far - near);
      vec3 part = vec3(inCamera.xy / size.xy + 0.5, (depth - near) / size.z);
      ivec3 cell = clamp(ivec3(floor(part * _ClusterDimension.xyz)), ivec3(0), ivec3(_ClusterDimension.xyz) - 1);
      int cluster = cell.x + int(_ClusterDimension.x) * (cell.y + cell.z * int(_ClusterDimension.y));
      int run = lightIndices.length() / int(_ClusterDimension.w);
      for (int i = 0; i < lightCounts[cluster]; ++i) {
        light += OtherLight(lightIndices[cluster * run + i], place);
      }
    #elif defined(_CLASSIC_LIGHT)
      for (int i = 0; i < _ObjectLightCount; ++i) light += OtherLight(int(_ObjectLights[i / 4][i % 4]), place);
    #endif
      float fog = clamp((distance(worldPosition, _WorldSpaceCameraPos.xyz) - _FogRange.x) * _FogRange.y, 0.0, 1.0);
      pixel = vec4(mix(surface.rgb * light, _FogColor.rgb, fog * _FogRange.z), surface.a);
    }

pass prepass tag=Prepass state=material
  fragment
    in vec3 normal; out vec4 pixel;
    void main() {
      Surface();
      pixel = vec4((mat3(vesko_MatrixV) * SeenSide(normal)).xy, 0.0, 0.0);
    }

pass motion tag=MotionVectors state=material
  vertex
    uniform mat4 _PreviousToWorld;
    uniform vec4 _MainTex_ST;
    invariant gl_Position;
    out vec2 uv; out vec4 color, now, before;
    void main() {
      uv = inUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
      color = inColor;
      vec4 world = _ToWorld * vec4(inPosition.xyz, 1.0);
      now = vesko_NJMatrixVP * world;
      before = prev_vesko_NJMatrixVP * (_PreviousToWorld * vec4(inPosition.xyz, 1.0));
      gl_Position = _ViewProjection * world;
    }
  fragment
    in vec4 now, before; out vec4 pixel;
    void main() {
      Surface();
      pixel = vec4((now.xy / now.w - before.xy / before.w) * vec2(0.5, 0.5 * _ProjectionParams.x), 0.0, 0.0);
    }

pass shadow tag=ShadowCaster cull=off color-write=off
  vertex
    CASTER
  fragment
    void main() { CastShadow(); }

pass local tag=LocalShadowCaster cull=off color-write=off offset=2.5,1
  vertex
    CASTER
  fragment
    void main() { CastShadow(); }

pass depth tag=DepthOnly color-write=off state=material
  fragment
    void main() { Surface(); }
