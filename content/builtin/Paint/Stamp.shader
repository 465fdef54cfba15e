shader "Lumora/Paint/Stamp"
common
  uniform sampler2D _MainTex, _Brush;

  // A place in the picture that is painted, and one in the brush's own picture.
  #ifdef VERTEX
  uniform vec4 _MainTex_ST;
  out vec2 uv, stampUv;
  void PlaceStamp() {
    stampUv = inUv0.xy;
    uv = stampUv * _MainTex_ST.xy + _MainTex_ST.zw;
    gl_Position = _ViewProjection * vec4(inPosition.xyz, 1.0);
  }
  #else
  in vec2 uv, stampUv;
  #endif
