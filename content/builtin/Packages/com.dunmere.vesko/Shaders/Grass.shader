shader "Vesko/Grass"
include "Vesko/Common"
include "Vesko/Shadows"
keywords _GRASS_USE_GLOBAL _GRASS_LIGHTING _GRASS_TYPE0 _GRASS_TYPE1 _GRASS_TYPE2
keywords _MAIN_LIGHT_SHADOW _SOFT_SHADOW
property _MainTex texture white
property _BottomColor color 0.3 0.65 0.22 1
property _TopColor color 0.51 1 0.44 1
common
  uniform vec4 _GrassParams0, _GrassParams1, _GrassParams2, _GrassParams3;

# The mesh is the ground. Up to eight blades grow on each of its triangles, each of four pairs of points.
pass blades only=_GRASS_MGR_ENABLED cull=off
  vertex
    out vec3 ground; out vec3 up;
    void main() {
      ground = (_ToWorld * vec4(inPosition.xyz, 1.0)).xyz;
      up = normalize(WorldNormal(inNormal));
      gl_Position = vec4(ground, 1.0);
    }
  geometry
    layout(triangles) in;
    layout(triangle_strip, max_vertices = 64) out;
    uniform sampler2D _GrassGlobalWind;
    layout(std430, binding = 0) readonly buffer _GrassSpheres { vec4 spheres[]; };
    in vec3 ground[]; in vec3 up[];
    out vec2 uv; out vec3 normal; out vec3 worldPosition;

    float Random(vec3 seed) { return fract(sin(dot(seed, vec3(12.9898, 78.233, 45.164))) * 43758.5453); }

    /// How wide a blade is at a height from 0 to 1.
    float Shape(float height) {
    #if defined(_GRASS_TYPE2)
      return 1.0;
    #elif defined(_GRASS_TYPE1)
      return 0.2 + 2.4 * height * (1.2 - height);
    #else
      return 1.0 - height;
    #endif
    }

    void Blade(vec3 root, vec3 surface, float strength) {
      float turn = Random(root) * 6.2831853 * _GrassParams2.w, lean = Random(root.zxy);
      vec3 side = normalize(cross(surface, abs(surface.z) < 0.9 ? vec3(0.0, 0.0, 1.0) : vec3(1.0, 0.0, 0.0)));
      vec3 front = cross(side, surface);
      vec3 across = side * cos(turn) + front * sin(turn), ahead = cross(across, surface);
      float width = max(_GrassParams3.x + (Random(root.yzx) * 2.0 - 1.0) * _GrassParams3.y, 0.0);
      float height = max(_GrassParams3.z + (Random(root.yxz) * 2.0 - 1.0) * _GrassParams3.w, 0.0) * strength;
      vec3 push = ahead * _GrassParams1.z * lean;
      if (_GrassParams2.z != 0.0) {
        vec2 wind = textureLod(_GrassGlobalWind, root.xz * 0.1 + _GrassParams2.xy * _Time.y, 0.0).rg * 2.0 - 1.0;
        push += vec3(wind.x, 0.0, wind.y) * _GrassParams2.z;
      }
      for (int i = 0; i < int(_GrassParams0.x); ++i) {
        vec3 away = root - spheres[i].xyz;
        float near = clamp(1.0 - length(away) / max(spheres[i].w, 0.0001), 0.0, 1.0);
        push += (normalize(away - surface * dot(away, surface) + 0.0001) - surface) * near * height;
      }
      for (int i = 0; i < 4; ++i) {
        float part = float(i) / 3.0;
        vec3 middle = root + surface * height * part + push * pow(part, max(_GrassParams1.w, 1.0));
        for (int edge = 0; edge < 2; ++edge) {
          worldPosition = middle + across * width * Shape(part) * (float(edge) - 0.5);
          uv = vec2(float(edge), part);
          normal = ahead;
          gl_Position = _ViewProjection * vec4(worldPosition, 1.0);
          EmitVertex();
        }
      }
      EndPrimitive();
    }

    void main() {
      vec3 middle = (ground[0] + ground[1] + ground[2]) / 3.0;
      float away = distance(middle, _CameraPosition.xyz);
      float left = 1.0 - clamp((away - _GrassParams1.x) / max(_GrassParams1.y, 0.0001), 0.0, 1.0);
      for (int i = 0; i < int(ceil(min(_GrassParams0.y, 8.0))); ++i) {
        // Each blade has its own distance at which it is gone, and gets small before that.
        float end = (float(i) + 0.5) / max(_GrassParams0.y, 1.0) * (1.0 - _GrassParams0.z);
        float strength = clamp((left - end) / max(_GrassParams0.z, 0.0001), 0.0, 1.0);
        if (strength <= 0.0) continue;
        vec2 place = vec2(Random(middle + float(i)), Random(middle.zxy - float(i)));
        if (place.x + place.y > 1.0) place = 1.0 - place;
        Blade(ground[0] + (ground[1] - ground[0]) * place.x + (ground[2] - ground[0]) * place.y,
              normalize(up[0] + up[1] + up[2]), strength);
      }
    }
  fragment
    uniform sampler2D _MainTex;
    uniform vec4 _BottomColor, _TopColor, _GrassGlobalBottomColor, _GrassGlobalTopColor;
    uniform vec4 _AmbientColor, _LightPositions[8], _LightColors[8];  // these are set by every pipeline
    uniform int _LightCount;
    in vec2 uv; in vec3 normal; in vec3 worldPosition; out vec4 pixel;
    void main() {
    #ifdef _GRASS_USE_GLOBAL
      pixel = mix(_GrassGlobalBottomColor, _GrassGlobalTopColor, uv.y);
    #else
      pixel = mix(_BottomColor, _TopColor, uv.y);
    #endif
    #ifdef _GRASS_TYPE2
      vec4 picture = texture(_MainTex, uv);
      if (picture.a < 0.5) discard;
      pixel *= picture;
    #endif
    #ifdef _GRASS_LIGHTING
      vec3 light = _AmbientColor.rgb;
      if (_LightCount > 0 && _LightPositions[0].w < 0.5) {  // the sun
        float lit = 0.5 + 0.5 * abs(dot(normalize(normal), normalize(_LightPositions[0].xyz)));
      #ifdef _MAIN_LIGHT_SHADOW
        lit *= mix(1.0, MainShadow(worldPosition, vec3(0.0), _WorldSpaceCameraPos.xyz), _GrassParams0.w);
      #endif
        light += _LightColors[0].rgb * lit;
      }
      pixel.rgb *= light;
    #endif
    }
