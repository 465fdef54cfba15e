shader "Lumora/Paint/Sheet"
property _MainTex texture black

# Paint is laid on a sheet on which colours are multiplied by their alpha. There, the colour of transparent pixels, which
# nobody sees, doesn't mix into soft edges.
common
  #ifdef VERTEX
  void main() { gl_Position = _ViewProjection * vec4(inPosition.xyz, 1.0); }
  #else
  uniform sampler2D _MainTex;
  out vec4 pixel;
  vec4 Here() { return texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0); }
  #endif

pass from_canvas cull=off depth-test=always depth-write=off
  vertex
  fragment
    void main() {
      vec4 color = Here();
      pixel = vec4(color.rgb * color.a, color.a);
    }

pass to_canvas cull=off depth-test=always depth-write=off
  vertex
  fragment
    void main() {
      vec4 color = Here();
      if (color.a == 0.0) discard;
      pixel = vec4(color.rgb / color.a, color.a);
    }
