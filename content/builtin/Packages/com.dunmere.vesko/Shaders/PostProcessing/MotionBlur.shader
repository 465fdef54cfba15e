shader "Vesko/PostProcessing/MotionBlur"
include "Vesko/Common"

pass blur cull=off depth-test=always depth-write=off
  vertex
    FULL_SCREEN
  fragment
    uniform sampler2D _SourceTexture, _CameraVelocityTexture;
    uniform vec4 _MotionBlurParams;
    in vec2 uv; out vec4 pixel;
    void main() {
      vec2 velocity = texture(_CameraVelocityTexture, uv).xy * _MotionBlurParams.y;
      float speed = length(velocity);
      if (speed > _MotionBlurParams.x) velocity *= _MotionBlurParams.x / speed;
      pixel = vec4(0.0);
      for (int i = 0; i < 8; ++i) pixel += texture(_SourceTexture, uv + velocity * (float(i) / 7.0 - 0.5)) * 0.125;
    }
