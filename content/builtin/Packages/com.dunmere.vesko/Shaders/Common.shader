shader "Vesko/Common"
common
  // What all shaders of the kit share. The names are those that the pipeline sets.
  uniform vec4 _ZBufferParams, _ProjectionParams, _RebuildParams, vesko_OrthoParams, _ScreenParams;
  uniform vec4 _WorldSpaceCameraPos;
  uniform mat4 vesko_MatrixV, vesko_MatrixVP, vesko_MatrixInvV, vesko_MatrixInvVP, vesko_CameraToWorld;
  uniform mat4 vesko_WorldToCamera, vesko_NJMatrixVP, prev_vesko_NJMatrixVP, prev_vesko_MatrixVP;

  #ifdef VERTEX
  // For passes that cover the whole target: FULL_SCREEN is their vertex stage.
  uniform mat4 _FSProjectionMatrix;
  #define FULL_SCREEN out vec2 uv; \
    void main() { uv = inUv0.xy; gl_Position = _FSProjectionMatrix * vec4(inPosition.xyz, 1.0); }
  #endif

  /// The distance along the camera's axis, of a depth texture's value.
  float EyeDepth(float depth) {
    float near = _ProjectionParams.y, far = _ProjectionParams.z;
  #ifdef TOP_LEFT
    float flatDepth = mix(far, near, depth);
  #else
    float flatDepth = mix(near, far, depth);
  #endif
    return mix(1.0 / (_ZBufferParams.z * depth + _ZBufferParams.w), flatDepth, vesko_OrthoParams.w);
  }

  /// A point in the camera's own space, with z forward.
  vec3 CameraPosition(vec2 uv, float eyeDepth) {
    vec2 place = uv * _RebuildParams.xy + _RebuildParams.zw;
    return vec3(place * mix(eyeDepth, 1.0, vesko_OrthoParams.w), eyeDepth);
  }
  vec3 WorldPosition(vec2 uv, float eyeDepth) {
    return (vesko_CameraToWorld * vec4(CameraPosition(uv, eyeDepth), 1.0)).xyz;
  }
