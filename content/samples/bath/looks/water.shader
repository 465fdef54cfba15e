# A round surface. The slopes of the waves are lighter on one side, and bend the light on the ground. Steam lies over it,
# which is the plane fog of the scene.
shader "Bath/Water"
keywords _PLANE_FOG
queue transparent
pass water cull=off blend=alpha
  fragment
    uniform sampler2D _PlaneFogTexture;
    uniform vec4 _PlaneFogColor, _PlaneFogParams;
    in vec2 uv; in vec3 normal, worldPosition; out vec4 pixel;

    void main() {
      vec2 place = uv * 2.0 - 1.0;
      float border = length(place);
      vec2 slope = normal.xz / normal.y;

      vec2 ground = place * 9.0 + slope * 3.0;
      float a = sin(ground.x + 1.5 * sin(ground.y * 1.1 + _Time.y * 0.5));
      float b = sin(ground.y * 1.6 + 1.5 * sin(ground.x * 0.8 - _Time.y * 0.4));
      float glint = smoothstep(0.9, 1.0, 1.0 - 0.5 * abs(a + b));

      vec3 color = mix(vec3(0.20, 0.62, 0.88), vec3(0.36, 0.76, 0.95), 0.5 + 0.5 * place.y);
      color += 0.07 * glint - 0.12 * smoothstep(0.9, 1.0, border);
      float light = slope.x * 1.2 + slope.y * 2.4;
      color += clamp(light, -0.18, 0.6) * vec3(0.9, 0.7, 0.5);
    #ifdef _PLANE_FOG
      vec2 there = (worldPosition.xz - _PlaneFogParams.yz) * _PlaneFogParams.x * 0.5 + 0.5;
      float waft = 0.75 + 0.25 * sin(place.x * 5.0 + _Time.y * 0.4) * sin(place.y * 7.0 - _Time.y * 0.3 + 2.0 * place.x);
      color = mix(color, _PlaneFogColor.rgb, _PlaneFogColor.a * waft * texture(_PlaneFogTexture, there).r);
    #endif
      pixel = vec4(color, smoothstep(1.0, 0.995, border));
      if (pixel.a == 0.0) discard;
    }
