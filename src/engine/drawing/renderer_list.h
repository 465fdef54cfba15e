#pragma once

#include "engine/drawing/camera.h"
#include "engine/drawing/culling.h"
#include "engine/gpu/depth_state.h"

namespace Engine {

/// The order in which renderers are drawn, as bits that can be added up.
struct SortingCriteria {
  enum Bit : int32_t {
    kOrder = 1,  ///< `Renderer::sortingOrder`.
    kQueue = 2,
    kBackToFront = 4,
    kFrontToBack = 8,    ///< With `kStateChanges`, distances are compared roughly.
    kStateChanges = 16,  ///< What shares a material is drawn together, where the rest leaves a choice.
    kCanvasOrder = 32,
  };
  static constexpr int32_t kCommonOpaque = kOrder | kQueue | kFrontToBack | kStateChanges | kCanvasOrder;
  static constexpr int32_t kCommonTransparent = kOrder | kQueue | kBackToFront | kStateChanges;
};

/// What shaders are told of single renderers, as bits that can be added up. Only light indices, motion vectors and
/// lightmaps make a difference; the others are kept for pipelines.
struct PerObjectData {
  enum Bit : int32_t {
    kLightProbe = 1,
    kReflectionProbes = 2,
    kLightProbeVolume = 4,
    kLightmaps = 8,  ///< "_Lightmap" and "_LightmapST".
    kLightData = 16,
    kMotionVectors = 32,  ///< "_PreviousToWorld": where the renderer was a frame ago.
    kLightIndices = 64,   ///< "_ObjectLights", two vectors of four numbers, and "_ObjectLightCount".
    kOcclusionProbe = 256,
    kOcclusionProbeVolume = 512,
    kShadowMask = 1024,
  };
};

/// Which renderers to draw, and how.
struct RendererListSettings {
  /// The tags of the passes to draw, one after another. "SRPDefaultUnlit" stands for passes without a tag.
  std::vector<Text> tags;
  CullingResults results;
  Ref<Camera> camera;
  int32_t sorting = SortingCriteria::kCommonOpaque;
  int32_t perObjectData = 0;
  int32_t firstQueue = 0;
  int32_t lastQueue = 5000;
  std::optional<DepthState> depth;  ///< Takes the place of what the passes say.
  std::shared_ptr<Material> overrideMaterial;
  int32_t overridePass = 0;
  bool excludesMoving = false;  ///< Leaves out what has moved since the last frame.
  int32_t layers = -1;
  uint32_t renderingLayers = ~0u;

  bool IsValid() const { return camera && !tags.empty(); }
};

/// Renderers in the order in which they are drawn. All copies share it.
class RendererList {
 public:
  enum class Status { Invalid = -2, Processing = -1, Empty = 0, Populated = 1 };
  static constexpr int32_t kLastOpaque = 2500;  ///< The last queue that counts as opaque.

  RendererList() = default;
  explicit RendererList(RendererListSettings settings);

  Status GetStatus() const;
  int32_t Count() const;
  void Draw() const;

 private:
  struct Item;
  struct Content;
  std::shared_ptr<const Content> _content;
};

}  // namespace Engine
