#pragma once

#include "engine/gpu/gpu_info.h"
#include "engine/gpu/material.h"
#include "engine/scene/get_or_add.h"

namespace Vesko {

/// What the render kit wants to know of the device. `GlobalUtils::Device` has it; tests make others.
struct DeviceCapabilities {
  DeviceCapabilities(const Engine::GpuInfo& gpu, int32_t processorCount);

  Engine::FilterMode ShadowmapFilterMode;
  int32_t ShadowmapDepthBit = 16;
  bool ShadowmapFormat;  ///< Whether there are textures made for shadows. If not, they are plain depth textures.
  bool ReversedZBuffer;
  bool UVStartAsTop;
  bool IsDirectX;  ///< Such devices get more lights, cookies and shadows.
  Engine::GraphicsApi GraphicsType;
  bool HasHiddenSurfaceRemovalOnGPU;
  bool SupportedCopyTexture;
  Engine::PixelFormat SingleRWFormat;  ///< For textures with one channel that compute shaders write.
  Engine::PixelFormat HDRFormat;
  int32_t ProcessorCount;
  int32_t MRT;  ///< Into how many textures one pass can draw.
  bool SupporedInstancing;
  int32_t GraphicsLevel;
  bool SupportedConstantBuffer;
  bool SupportedRayTracing = false;
  int32_t MaxTexelSize;
  bool SupportedBatchRenderGroup;
};

class GlobalUtils {
 public:
  static constexpr std::string_view AssetPath = "Packages/com.dunmere.vesko/";
  static constexpr float FLT_EPS = 1.f / (1 << 24);
  /// Turns by -90 degrees about z.
  static constexpr Engine::Matrix4x4 VulkanRotate{0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

  static const DeviceCapabilities& Device();  ///< Read once, at the first call.

  /// How many of so many items one batch of a parallel job takes.
  static int32_t GetAutoInternalLoopCount(int32_t length);

  /// The object's component of this type, which is added when there is none.
  template <class T>
  static Engine::Ref<T> GetOrAddComponent(const Engine::Ref<Engine::SceneObject>& object) {
    return Engine::GetOrAdd<T>(object);
  }
  template <class T>
  static Engine::Ref<T> GetOrAddComponent(const Engine::Ref<Engine::Component>& component) {
    return GetOrAddComponent<T>(component->Owner());
  }

  /// Makes the material one of this shader, or none without a shader. Returns whether there is one.
  static bool EnsureMaterial(std::shared_ptr<Engine::Material>& material, const std::shared_ptr<Engine::Shader>& shader,
                             int32_t hideFlags = Engine::Object::kHideAndDontSave);
};

}  // namespace Vesko
