shader "Vesko/Unlit/Unlit"
include "Vesko/Common"
include "Surface"
keywords _ALPHATEST_ON
property _MainTex texture white
property _Color color 1 1 1 1
property _Cutoff float 0.5

pass color state=material
  fragment
    out vec4 pixel;
    void main() { pixel = Surface(); }

pass prepass tag=Prepass state=material
  fragment
    in vec3 normal; out vec4 pixel;
    void main() {
      Surface();
      pixel = vec4((mat3(vesko_MatrixV) * SeenSide(normal)).xy, 0.0, 0.0);
    }

pass shadow tag=ShadowCaster
  fragment
    void main() { CastShadow(); }
