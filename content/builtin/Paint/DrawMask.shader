shader "Lumora/DrawMask"
common
  uniform mat4 _FullScreenProj;

pass stamp cull=off depth-test=always depth-write=off blend=max
  vertex
    uniform vec4 _QuadST;
    out vec2 uv;
    void main() {
      uv = inUv0.xy;
      gl_Position = _FullScreenProj * vec4(inPosition.xy * _QuadST.xy + _QuadST.zw, 0.0, 1.0);
    }
  fragment
    uniform sampler2D _MaskBurshTexture;
    in vec2 uv; out vec4 pixel;
    void main() { pixel = vec4(texture(_MaskBurshTexture, uv).a); }

pass add cull=off depth-test=always depth-write=off blend=add
  vertex
    void main() { gl_Position = _FullScreenProj * vec4(inPosition.xy, 0.0, 1.0); }
  fragment
    uniform vec4 _MaskTextureParams0;
    out vec4 pixel;
    void main() { pixel = vec4(_MaskTextureParams0.x); }
