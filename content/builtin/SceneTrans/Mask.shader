# Covers a widget, except where a shape lies. At a scale of 1 the shape is as large as the widget.
shader "SceneTrans/Mask"
property _MaskTex texture white
property _MaskScale float 3
property _MaskCenter vector 0.5 0.5 0 0
queue transparent
pass colour cull=off depth-test=always depth-write=off blend=alpha
  vertex
    out vec2 uv; out vec4 color;
    void main() {
      uv = inUv0.xy; color = inColor;
      gl_Position = _ViewProjection * vec4(inPosition.xyz, 1.0);
    }
  fragment
    uniform sampler2D _MaskTex; uniform float _MaskScale; uniform vec4 _MaskCenter;
    in vec2 uv; in vec4 color; out vec4 pixel;
    void main() {
      vec2 place = (uv - _MaskCenter.xy) / max(_MaskScale, 0.0001);
      bool isInside = _MaskScale > 0.0 && all(lessThan(abs(place), vec2(0.5)));
      float shape = texture(_MaskTex, place + 0.5).a;
      pixel = vec4(color.rgb, isInside ? color.a * (1.0 - shape) : color.a);
    }
