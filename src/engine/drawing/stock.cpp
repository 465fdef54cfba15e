/*
 * Holds the source of the built-in shaders as text and hands it to `Shader::Provide` while the
 * program starts. "Unlit" and "Standard" include "Surface", whose `Surface` function gives the
 * colour and discards what is cut out. One material for each of the three drawable shaders is made
 * when it is first asked for, and is shared by all callers from then on.
 */
#include "engine/drawing/stock.h"

namespace Engine::Stock {
namespace {

/// Most of a picture's pixels are sprites, many over each other. So all that can be done for each corner is done there.
constexpr std::string_view kSprites = R"(
shader "Sprites/Default"
property _MainTex texture white
property _Color color 1 1 1 1
queue transparent
pass colour cull=off depth-write=off blend=alpha
  vertex
    uniform vec4 _MainTex_ST, _Color;
    out vec2 uv; out vec4 color;
    void main() {
      uv = inUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
      color = inColor * _Color;
      gl_Position = _ViewProjection * (_ToWorld * vec4(inPosition.xyz, 1.0));
    }
  fragment
    uniform sampler2D _MainTex;
    in vec2 uv; in vec4 color; out vec4 pixel;
    void main() { pixel = texture(_MainTex, uv) * color; }
)";

/// What a surface's own colour is, for the shaders of meshes. Every pass that calls `Surface` leaves out what is cut out.
constexpr std::string_view kSurface = R"(
shader "Surface"
common
  #ifdef FRAGMENT
  uniform sampler2D _MainTex;
  uniform vec4 _Color;
  uniform float _Cutoff, _DstBlend;
  in vec2 uv; in vec4 color;
  vec4 Surface() {
    vec4 surface = texture(_MainTex, uv) * color * _Color;
  #ifdef _ALPHATEST_ON
    if (surface.a < _Cutoff) discard;
  #endif
    return surface;
  }
  /// Draws the shadow, which what blends only casts where it hides more than it shows.
  void CastShadow() {
    if (Surface().a < 0.5 && _DstBlend != 0.0) discard;
  }
  /// The normal of the side that is seen, where both are drawn.
  vec3 SeenSide(vec3 normal) { return normalize(gl_FrontFacing ? normal : -normal); }
  #endif
)";

// The prepass calls `Surface` only for its discard, so that cut-out pixels leave no normal behind.
// It writes x and y of the view-space normal, turned towards the viewer on back faces.
constexpr std::string_view kUnlit = R"(
shader "Unlit"
include "Surface"
property _MainTex texture white
property _Color color 1 1 1 1
property _Cutoff float 0.5
keywords _ALPHATEST_ON
pass colour state=material
  fragment
    out vec4 pixel;
    void main() { pixel = Surface(); }
# For pipelines that draw depths and normals before everything else.
pass prepass tag=Prepass state=material
  fragment
    in vec3 normal; out vec4 pixel;
    void main() {
      Surface();
      pixel = vec4((mat3(_View) * SeenSide(normal)).xy, 0.0, 0.0);
    }
)";

// A light position with w = 0 is a direction, with w = 1 a place. The colour's alpha is the
// inverse range: at 0.1 and distance 5, `fade` is 1 - 0.25 = 0.75, and counts squared. The
// direction's w is the cosine of the cone's edge, and -1 means no cone; at 0.5 the light is full
// from 0.65 inwards. The shadow map only dims light 0, so the sun must come first, and places
// outside the map stay lit. `_FogRange` holds the start, the inverse length and the strength. The
// arrays limit `_LightCount` to 8.
constexpr std::string_view kStandard = R"(
shader "Standard"
include "Surface"
property _MainTex texture white
property _Color color 1 1 1 1
property _Cutoff float 0.5
keywords _ALPHATEST_ON SUN_SHADOW
pass colour state=material
  fragment
    uniform sampler2DShadow _SunShadowMap;
    uniform mat4 _WorldToSunShadow;
    uniform float _SunShadowStrength;
    uniform vec4 _AmbientColor, _FogColor, _FogRange;
    uniform vec4 _LightPositions[8], _LightColors[8], _LightDirections[8];
    uniform int _LightCount;
    in vec3 normal; in vec3 worldPosition; out vec4 pixel;
    void main() {
      vec4 surface = Surface();
      vec3 light = _AmbientColor.rgb;
      vec3 up = SeenSide(normal);
      for (int i = 0; i < _LightCount; ++i) {
        vec3 way = _LightPositions[i].xyz - worldPosition * _LightPositions[i].w;
        float far = length(way) * _LightColors[i].a;  // the range's inverse; 0 reaches everywhere
        float fade = clamp(1.0 - far * far, 0.0, 1.0);
        float cone = dot(normalize(-way), _LightDirections[i].xyz);
        fade *= _LightDirections[i].w > -1.0 ? smoothstep(_LightDirections[i].w, mix(_LightDirections[i].w, 1.0, 0.3), cone) : 1.0;
      #ifdef SUN_SHADOW
        // Seen from a texel off the surface, or the map's steps would draw stripes on faces the sun grazes.
        mat4 rows = transpose(_WorldToSunShadow);
        float texel = 1.0 / (length(rows[0].xyz) * float(textureSize(_SunShadowMap, 0).x));
        vec3 place = (_WorldToSunShadow * vec4(worldPosition + up * texel, 1.0)).xyz;
        if (i == 0 && all(lessThan(abs(place - 0.5), vec3(0.5))))
          fade *= mix(1.0, texture(_SunShadowMap, place), _SunShadowStrength);
      #endif
        light += _LightColors[i].rgb * max(dot(up, normalize(way)), 0.0) * fade * fade;
      }
      pixel = vec4(surface.rgb * light, surface.a);
      float fog = clamp((distance(worldPosition, _CameraPosition.xyz) - _FogRange.x) * _FogRange.y, 0.0, 1.0);
      pixel.rgb = mix(pixel.rgb, _FogColor.rgb, fog * _FogRange.z);
    }
pass shadow tag=ShadowCaster cull=off color-write=off
  fragment
    void main() { CastShadow(); }
pass depth tag=DepthOnly color-write=off state=material
  fragment
    void main() { Surface(); }
)";

// Runs during static initialization, and the variable exists only for that. "Surface" is provided
// before the two shaders that include it. A new shader text must be added to this list, or
// `Shader::Find` won't learn of it from here.
const bool provided = [] {
  for (std::string_view text : {kSprites, kSurface, kUnlit, kStandard}) Shader::Provide(text);
  return true;
}();

// The name must be the one on the text's `shader` line. The material takes it as its own name too.
std::shared_ptr<Material> Make(std::string_view shader) {
  auto material = std::make_shared<Material>(Shader::Find(shader));
  material->SetName(shader);
  return material;
}

}  // namespace

// The pointer is deliberately never freed, so the reference stays valid even while other statics
// are destroyed at exit. Since everybody gets the same material, a property set on it shows
// wherever it is used. `SpriteBatch` also compares shaders with this one to recognize pictures
// that are drawn plainly.
const std::shared_ptr<Material>& Sprites() {
  static const auto& material = *new std::shared_ptr<Material>(Make("Sprites/Default"));
  return material;
}
// Made and kept like `Sprites`: created by the first call, then shared. Code that needs its own
// colour or cutoff should make another material with the same shader.
const std::shared_ptr<Material>& Standard() {
  static const auto& material = *new std::shared_ptr<Material>(Make("Standard"));
  return material;
}
const std::shared_ptr<Material>& Unlit() {
  static const auto& material = *new std::shared_ptr<Material>(Make("Unlit"));
  return material;
}

}  // namespace Engine::Stock
