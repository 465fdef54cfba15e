shader "Hidden/Vesko/CopyDepth"
include "Vesko/Common"

pass copy cull=off depth-test=always depth-write=on color-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture;
    in vec2 uv;
    void main() { gl_FragDepth = texture(_SourceTexture, uv).r; }
