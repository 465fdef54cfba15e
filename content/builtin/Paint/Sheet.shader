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
  vec4 At(int right, int up) {
    ivec2 place = ivec2(gl_FragCoord.xy) + ivec2(right, up);
    return texelFetch(_MainTex, clamp(place, ivec2(0), textureSize(_MainTex, 0) - 1), 0);
  }
  #endif

pass from_canvas cull=off depth-test=always depth-write=off
  vertex
  fragment
    void main() {
      vec4 color = At(0, 0);
      pixel = vec4(color.rgb * color.a, color.a);
    }

# A canvas that is shown larger has smooth edges, into which the colour of the transparent pixels beside the paint does mix.
pass to_canvas cull=off depth-test=always depth-write=off
  vertex
  fragment
    void main() {
      vec4 color = At(0, 0);
      float alpha = color.a;
      for (int i = 0; alpha == 0.0 && i < 9; ++i) color += At(i % 3 - 1, i / 3 - 1);
      if (color.a == 0.0) discard;
      pixel = vec4(color.rgb / color.a, alpha);
    }
