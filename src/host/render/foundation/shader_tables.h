/*
 * Gives C++ code the names under which shaders find their values, grouped by subject. Most entries
 * are property ids, looked up from their text while static variables are being set up; keywords,
 * tags and a few property names stay text, and passes are plain numbers. The text in quotes is the
 * contract with the shaders, letter by letter, while the C++ name matters only on this side.
 * Groups may repeat a text and then share one property. The last group also hands out the triangle
 * and the matrices for drawing over a whole target.
 */
#pragma once

#include "engine/gpu/mesh.h"
#include "engine/gpu/shader.h"
#include "engine/math/matrix.h"

/// The names by which the render kit and its shaders know each other. The numbers are property ids.
namespace Vesko::Shaders {

// The ids are found at run time, so they can't serve as case labels or template arguments. An
// ordinary static variable may use them in its initializer when this header is included above it,
// as inline variables are then set first.
inline int32_t IdOf(std::string_view name) { return Engine::Shader::PropertyId(name); }

/// What shaders know of the camera and of the frame. Names with "Prev" have the values of the camera's last picture.
struct Input {
  static constexpr std::string_view HDRTarget = "_HDR_TARGET";
  inline static const int32_t WorldSpaceCameraPos = IdOf("_WorldSpaceCameraPos");
  inline static const int32_t ScreenParams = IdOf("_ScreenParams");
  inline static const int32_t ZBufferParams = IdOf("_ZBufferParams");
  inline static const int32_t ProjectionParams = IdOf("_ProjectionParams");
  inline static const int32_t OrthoParams = IdOf("vesko_OrthoParams");
  inline static const int32_t RebuildParams = IdOf("_RebuildParams");
  inline static const int32_t CameraToWorldMatrix = IdOf("vesko_CameraToWorld");
  inline static const int32_t WorldToCameraMatrix = IdOf("vesko_WorldToCamera");
  // Not the same property as ProjectionMatrix below: each has to be set by itself, and a shader
  // sees only the one whose name it reads.
  inline static const int32_t CameraProjectionMatrix = IdOf("vesko_CameraProjection");
  inline static const int32_t CameraInvProjectionMatrix = IdOf("vesko_CameraInvProjection");
  inline static const int32_t ViewMatrix = IdOf("vesko_MatrixV");
  inline static const int32_t ProjectionMatrix = IdOf("vesko_glstate_matrix_projection");
  inline static const int32_t ViewAndProjectionMatrix = IdOf("vesko_MatrixVP");
  inline static const int32_t InverseViewMatrix = IdOf("vesko_MatrixInvV");
  inline static const int32_t InverseProjectionMatrix = IdOf("vesko_MatrixInvP");
  inline static const int32_t InverseViewAndProjectionMatrix = IdOf("vesko_MatrixInvVP");
  inline static const int32_t NoJitterCameraProjectionMatrix = IdOf("vesko_NJCameraProjection");
  inline static const int32_t NoJitterViewAndProjectionMatrix = IdOf("vesko_NJMatrixVP");
  // Each id above, from WorldSpaceCameraPos on, has a partner here in the same order. Its text
  // puts `prev` before a name that starts with an underscore and `prev_` before the others:
  // `_ScreenParams` becomes `prev_ScreenParams`, and `vesko_MatrixV` becomes `prev_vesko_MatrixV`.
  inline static const int32_t PrevWorldSpaceCameraPos = IdOf("prev_WorldSpaceCameraPos");
  inline static const int32_t PrevScreenParams = IdOf("prev_ScreenParams");
  inline static const int32_t PrevZBufferParams = IdOf("prev_ZBufferParams");
  inline static const int32_t PrevProjectionParams = IdOf("prev_ProjectionParams");
  inline static const int32_t PrevOrthoParams = IdOf("prev_vesko_OrthoParams");
  inline static const int32_t PrevRebuildParams = IdOf("prev_RebuildParams");
  inline static const int32_t PrevCameraToWorldMatrix = IdOf("prev_vesko_CameraToWorld");
  inline static const int32_t PrevWorldToCameraMatrix = IdOf("prev_vesko_WorldToCamera");
  inline static const int32_t PrevCameraProjectionMatrix = IdOf("prev_vesko_CameraProjection");
  inline static const int32_t PrevCameraInvProjectionMatrix = IdOf("prev_vesko_CameraInvProjection");
  inline static const int32_t PrevViewMatrix = IdOf("prev_vesko_MatrixV");
  inline static const int32_t PrevProjectionMatrix = IdOf("prev_vesko_glstate_matrix_projection");
  inline static const int32_t PrevViewAndProjectionMatrix = IdOf("prev_vesko_MatrixVP");
  inline static const int32_t PrevInverseViewMatrix = IdOf("prev_vesko_MatrixInvV");
  inline static const int32_t PrevInverseProjectionMatrix = IdOf("prev_vesko_MatrixInvP");
  inline static const int32_t PrevInverseViewAndProjectionMatrix = IdOf("prev_vesko_MatrixInvVP");
  inline static const int32_t PrevNoJitterCameraProjectionMatrix = IdOf("prev_vesko_NJCameraProjection");
  inline static const int32_t PrevNoJitterViewAndProjectionMatrix = IdOf("prev_vesko_NJMatrixVP");
  // Names a whole block of constants, as ConstantBuffer::Upload takes it. On devices without such
  // blocks Upload does nothing except for compute shaders, so the ids of single values are still
  // needed beside it.
  inline static const int32_t CameraCBuffer = IdOf("CameraCBuffer");
  inline static const int32_t Time = IdOf("_Time");
  inline static const int32_t SinTime = IdOf("_SinTime");
  inline static const int32_t CosTime = IdOf("_CosTime");
  inline static const int32_t DeltaTime = IdOf("_DeltaTime");
  inline static const int32_t SubtractiveShadowColor = IdOf("_SubtractiveShadowColor");
  inline static const int32_t FogColor = IdOf("_FogColor");
  inline static const int32_t FogParams = IdOf("_FogParams");
  inline static const int32_t FrameParams = IdOf("_FrameParams");
  inline static const int32_t FrameCBuffer = IdOf("FrameCBuffer");
};

/// The camera's matrices under the names of older shaders.
struct LegacyInput {
  // These texts differ from those in Input, so a matrix set under an id from there doesn't reach
  // shaders that read these.
  inline static const int32_t ProjectionMatrix = IdOf("glstate_matrix_projection");
  inline static const int32_t ViewAndProjectionMatrix = IdOf("_ViewProjection");
};

/// What shaders know of each object.
struct BuiltinConstants {
  inline static const int32_t ObjectToWorld = IdOf("_ToWorld");
  inline static const int32_t WorldToObject = IdOf("_ToLocal");
  inline static const int32_t PrevObjectToWorld = IdOf("_PreviousToWorld");
  inline static const int32_t PrevWorldToObject = IdOf("_PreviousToLocal");
};

/// Textures with what the camera has drawn so far, or had drawn in its last picture.
struct TextureProperties {
  // RenderTarget takes such an id, so a texture can be drawn into and read under the same name.
  // The targets in VeskoAttachments have other names and so other ids.
  inline static const int32_t CameraColorTexture = IdOf("_CameraColorTexture");
  inline static const int32_t CameraDepthTexture = IdOf("_CameraDepthTexture");
  inline static const int32_t CameraNormalTexture = IdOf("_CameraNormalTexture");
  inline static const int32_t CameraVelocityTexture = IdOf("_CameraVelocityTexture");
  inline static const int32_t TemporalWeightsTexture = IdOf("_TemporalWeightsTexture");
  inline static const int32_t SourceTexture = IdOf("_SourceTexture");
  inline static const int32_t ShadowTexture = IdOf("_ShadowTexture");
  inline static const int32_t AmbientOcclusion = IdOf("_AmbientOcclusionTexture");
  inline static const int32_t PreviousColorTexture = IdOf("_PreviousColorTexture");
  inline static const int32_t PreviousDepthTexture = IdOf("_PreviousDepthTexture");
  inline static const int32_t PreviousNormalTexture = IdOf("_PreviousNormalTexture");
  inline static const int32_t PreviousVelocityTexture = IdOf("_PreviousVelocityTexture");
  inline static const int32_t PreviousAOTexture = IdOf("_PreviousAOTexture");
  // AmbientOcclusion is also an id outside, but here it is the text `_AMBIENT_OCCLUSION`. IdOf and
  // RenderTarget accept any text, so passing a keyword to them compiles and yields the id of
  // another property. The previous colour and the previous ambient occlusion have textures but no
  // keywords.
  struct Keywords {
    static constexpr std::string_view AmbientOcclusion = "_AMBIENT_OCCLUSION",
                                      ScreenSpaceShadow = "_SCREEN_SPACE_SHADOW", ColorTexture = "_COLOR_TEXTURE",
                                      DepthTexture = "_DEPTH_TEXTURE", NormalTexture = "_NORMAL_TEXTURE",
                                      Velocity = "_VELOCITY_TEXTURE", PreviousDepth = "_PREV_DEPTH",
                                      PreviousNormal = "_PREV_NORMAL", PreviousVelocity = "_PREV_VELOCITY";
  };
};

struct LightConstants {
  inline static const int32_t SRV_LightIndexMapping = IdOf("srv_LightIndexMapping");
  inline static const int32_t SRV_LightValidCounts = IdOf("srv_LightValidCounts");
  inline static const int32_t ClusterCameraFrustum = IdOf("_ClusterCameraFrustum");
  // CameraCluster and ClusterCullingShaderConstants use this text too, so the three ids are equal,
  // and a global value set through one holds for all three.
  inline static const int32_t ClusterDimension = IdOf("_ClusterDimension");
  inline static const int32_t ClusterCornerStep = IdOf("_ClusterCornerStep");
  inline static const int32_t VisibleLightsBuffer = IdOf("_VisibleLightsBuffer");
  inline static const int32_t VisibleLightsCBuffer = IdOf("VisibleLightsCBuffer");
  inline static const int32_t VisibleLightParams = IdOf("_VisibleLightParams");
  inline static const int32_t MainLightCookie = IdOf("_MainLightCookie");
  inline static const int32_t WorldToMainCookie = IdOf("_WorldToMainCookie");
  inline static const int32_t OtherLightCookieAtlas = IdOf("_OtherLightCookieAtlas");
  inline static const int32_t OtherLightCookieIndexMap = IdOf("_OtherLightCookieIndexMap");
  inline static const int32_t WorldToOtherCookie = IdOf("_WorldToOtherCookie");
  inline static const int32_t OtherLightCookieST = IdOf("_OtherLightCookieST");
  inline static const int32_t LightCookieCBuffer = IdOf("LightCookieCBuffer");
  struct Keywords {
    static constexpr std::string_view ClusterLight = "_CLUSTER_LIGHT", ClassicLight = "_CLASSIC_LIGHT",
                                      LightCookie = "_LIGHT_COOKIE";
  };
};

/// The lists of lights for parts of the view.
struct CameraCluster {
  inline static const int32_t ClusterFrustum = IdOf("_ClusterFrustum");
  inline static const int32_t ClusterDimension = IdOf("_ClusterDimension");
  // Index mappings go by three names: this one, `srv_LightIndexMapping` in LightConstants and
  // `uav_IndexMap` for the culling shader. Binding a buffer under one of them leaves the others as
  // they were.
  inline static const int32_t SRV_IndexMapping = IdOf("srv_IndexMapping");
  inline static const int32_t SRV_ValidCounts = IdOf("srv_ValidCounts");
};

struct ShadowsConstants {
  inline static const int32_t ShadowBuffer = IdOf("ShadowBuffer");
  inline static const int32_t CascadeShadowmap = IdOf("_CascadeShadowmap");
  inline static const int32_t WorldToShadowMatrices = IdOf("_WorldToShadowMatrices");
  inline static const int32_t ShadowSpheres = IdOf("_ShadowSpheres");
  inline static const int32_t ShadowParams = IdOf("_ShadowParams");
  inline static const int32_t CascadeTexelSize = IdOf("_CascadeTexelSize");
  inline static const int32_t OtherShadowmap = IdOf("_OtherShadowmap");
  inline static const int32_t OtherShadowMatrices = IdOf("_OtherShadowMatrices");
  inline static const int32_t OtherShadowmapTexelSize = IdOf("_OtherShadowmapTexelSize");
  // The small m in `Indexmap` counts: the cookies' map is spelled `_OtherLightCookieIndexMap`.
  inline static const int32_t OtherShadowmapIndexmap = IdOf("_OtherShadowmapIndexmap");
  inline static const int32_t LightDirection = IdOf("_LightDirection");
  inline static const int32_t ShadowBias = IdOf("_ShadowBias");
  inline static const int32_t ShadowCasterCBuffer = IdOf("ShadowCasterCBuffer");
  inline static const int32_t WorldToLShadowMatrix = IdOf("_WorldToLShadowMatrix");
  inline static const int32_t LShadowTexture = IdOf("_LShadowTexture");
  static constexpr std::string_view LShadowShaderType = "LocalShadowCaster";  ///< A pass tag.
  struct Keywords {
    // The two soft keywords put their words in different orders, `_SOFT_SHADOW` and
    // `_LSHADOW_SOFT`, so don't derive one text from the other.
    static constexpr std::string_view MainShadow = "_MAIN_LIGHT_SHADOW", OtherShadow = "_OTHER_SHADOW",
                                      SoftShadow = "_SOFT_SHADOW", LShadow = "_LSHADOW", SoftLShadow = "_LSHADOW_SOFT";
  };
};

struct Noise {
  inline static const int32_t RankingTileXSPP = IdOf("_RankingTileXSPP");
  inline static const int32_t OwenScrambledTexture = IdOf("_OwenScrambledTexture");
  inline static const int32_t ScramblingTileXSPP = IdOf("_ScramblingTileXSPP");
};

/// Keywords for light that is partly baked.
struct GlobalIllumination {
  static constexpr std::string_view Subtractive = "MIXED_LIGHTING_SUBTRACTIVE", ShadowMask = "SHADOWS_SHADOWMASK";
};

struct BlitShaderConstants {
  inline static const int32_t SourcrFormat = IdOf("_SourceFormat");
  inline static const int32_t BlitDepthSource = IdOf("_BlitDepthSource");
  struct Keywords {
    static constexpr std::string_view DecodeCookie = "_DECODE_COOKIE", DepthMipmapFarest = "_DEPTH_MIPMAP_FAREST";
  };
  struct Passes {
    // Positions of passes within the shader, counted from 0, so their order there has to stay: a
    // new pass in front would make BlitColor 1 and DepthMipmap 3.
    static constexpr int32_t BlitColor = 0, BlitDepth = 1, DepthMipmap = 2;
  };
};

struct ClusterCullingShaderConstants {
  static constexpr std::string_view ProfilerTag = "ClusterCulling", ComputeCorners = "ComputeCorners",
                                    ComputeCullingDirectly = "ComputeCullingDirectly";
  // Some texts here differ from the C++ names, such as `uav_Corners` for UAV_Corner and
  // `_CullingParams` for ClusterParams, so search the shaders for the quoted text.
  inline static const int32_t UAV_Corner = IdOf("uav_Corners");
  inline static const int32_t SRV_CullingSpheres = IdOf("srv_CullingSpheres");
  inline static const int32_t UAV_IndexMapping = IdOf("uav_IndexMap");
  inline static const int32_t UAV_ValidCounts = IdOf("uav_ValidCounts");
  inline static const int32_t ClusterParams = IdOf("_CullingParams");
  inline static const int32_t CameraFrustum = IdOf("_CameraFrustum");
  inline static const int32_t ClusterDimension = IdOf("_ClusterDimension");
  inline static const int32_t LocalToWorldMatrix = IdOf("_LocalToWorldMatrix");
};

/// What the kit's lit materials can have.
struct Lit {
  // Texts and not ids, so a call that takes an id needs IdOf first. Each texture has a keyword
  // below: `_NormalTex` goes with `_NORMAL_TEX`.
  struct Properties {
    static constexpr std::string_view AOTex = "_AOTex", NormalTex = "_NormalTex", SmoothnessTex = "_SmoothnessTex";
  };
  struct Keywords {
    static constexpr std::string_view AO = "_AO_TEX", Normal = "_NORMAL_TEX", Smoothness = "_SMOOTHNESS_TEX";
  };
};

/// What covers a whole target with one triangle.
struct FullScreenShaderProperties {
  // Goes to the mesh as raw bytes, so the order and types of the fields have to match the layout
  // in CreateBaseFullScreen: four floats, then two, 24 bytes in all. The last number of posOS is
  // the vertex's own, 0 to 2, and not a w of 1.
  struct FullScreenVertex {
    Engine::Vector4 posOS;
    Engine::Vector2 uv;
  };
  inline static const int32_t FSProjectionMatrix = IdOf("_FSProjectionMatrix");
  static const Engine::Matrix4x4& FSMatrix();        ///< For drawing onto the screen.
  static const Engine::Matrix4x4& FSMatrixRT();      ///< For drawing into a texture.
  static const Engine::Matrix4x4& FSMatrixRotate();  ///< For screens that are turned.
  // Ask for the mesh at each use instead of keeping a copy of the pointer, since a destroyed mesh
  // is only replaced by a call to this.
  static const std::shared_ptr<Engine::Mesh>& FullScreen();
  static const std::shared_ptr<Engine::Mesh>& InvFullScreen();  ///< The same triangle, seen from behind.
};

}  // namespace Vesko::Shaders
