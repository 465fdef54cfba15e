shader "Lumora/Mirror"
property _Ref texture black
property _Color color 1 1 1 1

# The reflection was drawn with the same view as the picture, so both have everything at the same place.
pass mirror
  fragment
    uniform sampler2D _Ref;
    uniform vec4 _Color;
    in vec3 worldPosition; out vec4 pixel;
    void main() {
      vec4 place = _ViewProjection * vec4(worldPosition, 1.0);
      pixel = texture(_Ref, place.xy / place.w * vec2(0.5, 0.5 * _TargetSide) + 0.5) * _Color;
    }
