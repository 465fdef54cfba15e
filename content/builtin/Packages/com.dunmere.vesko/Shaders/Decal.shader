shader "Vesko/Decal"
include "Vesko/Common"
include "Vesko/Shadows"
include "Vesko/Lights"
keywords _LIGHT_COOKIE _MAIN_LIGHT_SHADOW _OTHER_SHADOW _SOFT_SHADOW _SCREEN_SPACE_SHADOW _LSHADOW _LSHADOW_SOFT
property _MainTex texture white
queue transparent

# A unit cube is drawn. Each pixel behind its sides looks up what lies there, and whether that is inside. The depth test
# leaves out what grass or other things hide that the depth texture doesn't have.
pass decal cull=front depth-write=off blend=alpha
  vertex
    out vec4 clip; flat out mat4 toBox; flat out int number;
    void main() {
      toBox = inverse(_ToWorld);
      number = _Instance;
      clip = _ViewProjection * (_ToWorld * vec4(inPosition.xyz, 1.0));
      gl_Position = clip;
    }
  fragment
    uniform sampler2D _MainTex, _CameraDepthTexture;
    uniform vec4 _DecalParams0, _DecalColor, _DecalST;
    #ifdef INSTANCED
    layout(std140) uniform DecalColorBuffer { vec4 colors[256]; };
    layout(std140) uniform DecalSTBuffer { vec4 places[256]; };
    #endif
    in vec4 clip; flat in mat4 toBox; flat in int number; out vec4 pixel;
    void main() {
      vec2 screen = gl_FragCoord.xy / vec2(textureSize(_CameraDepthTexture, 0));
      float depth = texture(_CameraDepthTexture, screen).r, tolerance = fwidth(depth) + 0.000001;
    #ifdef TOP_LEFT
      gl_FragDepth = depth + tolerance;
    #else
      gl_FragDepth = depth - tolerance;
    #endif
      vec3 world = WorldPosition(screen, EyeDepth(depth));
      vec3 inBox = (toBox * vec4(world, 1.0)).xyz;
      vec3 surface = normalize(cross(dFdx(world), dFdy(world)));
      vec3 forward = normalize(transpose(mat3(toBox)) * vec3(0.0, 0.0, 1.0));
      if (any(greaterThan(abs(inBox), vec3(0.5))) || abs(dot(surface, forward)) < _DecalParams0.x) discard;
    #ifdef INSTANCED
      vec4 color = colors[number], place = places[number];
    #else
      vec4 color = _DecalColor, place = _DecalST;
    #endif
      pixel = textureLod(_MainTex, (inBox.xy + 0.5) * place.xy + place.zw, 0.0) * color;

      vec3 toCamera = normalize(_WorldSpaceCameraPos.xyz - world), whole;
      Place lit = Place(world, dot(surface, toCamera) < 0.0 ? -surface : surface, toCamera, screen, 0.0);
      vec3 light = _AmbientColor.rgb + MainLight(lit, whole);
      int first = int(_VisibleLightParams.y);
      for (int i = first; i < first + int(_VisibleLightParams.x); ++i) light += OtherLight(i, lit);
      pixel.rgb *= light;
    }
