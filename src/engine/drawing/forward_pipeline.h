#pragma once

#include "engine/drawing/pipeline_settings.h"
#include "engine/gpu/command_buffer.h"

/// The forward pipeline draws each camera in passes, which a renderer of the game's or the host's own puts together. Its
/// settings name that renderer:
///
///     {"type": "Engine.ForwardPipelineSettings", "renderer": "drawing/renderer.asset", "shadowDistance": 30}
///
/// A renderer derives from `ForwardRenderer`, its passes from `ForwardPass`, and `ForwardRendererData` makes it.
namespace Engine {

class ForwardRenderer;
struct ForwardView;

/// Beside a camera, says how the forward pipeline draws it. A camera without one begins a picture and needs no textures.
class ForwardCamera : public Component {
  REFLECT(Requires(Engine.Camera), Single)
 public:
  PROPERTY bool isOverlay = false;  ///< Draws over the camera that has it among its `overlays`.
  PROPERTY std::shared_ptr<std::vector<Ref<Camera>>> overlays = std::make_shared<std::vector<Ref<Camera>>>();
  PROPERTY bool clearsDepth = true;  ///< An overlay hides nothing behind what was drawn before.
  PROPERTY bool needsColorTexture = false;
  PROPERTY bool needsDepthTexture = false;
};

/// Adds passes of its own to every camera's.
class ForwardFeature : public DataAsset {
  REFLECT()
 public:
  PROPERTY bool active = true;
  HIDDEN virtual void AddPasses(ForwardRenderer&, const ForwardView&) {}
};

/// Makes the renderer that the settings name.
class ForwardRendererData : public DataAsset {
  REFLECT()
 public:
  std::vector<std::shared_ptr<ForwardFeature>> features;
  HIDDEN virtual std::unique_ptr<ForwardRenderer> CreateRenderer() { return nullptr; }
};

/// How much smaller than the picture the texture is that shaders read as the picture so far.
enum class ForwardDownsampling { None, Half, QuarterBox, Quarter };

/// The settings of the forward pipeline. Without a renderer, the built-in pipeline draws.
class ForwardPipelineSettings : public PipelineSettings {
  REFLECT()
 public:
  PROPERTY std::shared_ptr<ForwardRendererData> renderer;
  PROPERTY bool sunCastsShadows = true;
  PROPERTY bool lampsCastShadows = false;  ///< Renderers ask for it. The stock passes draw the sun's only.
  PROPERTY float shadowDistance = 50;
  PROPERTY int32_t shadowResolution = 1024;
  PROPERTY int32_t mostLamps = 7;  ///< How many lights shine on a thing besides the sun, at most 7.
  PROPERTY ForwardDownsampling downsampling = ForwardDownsampling::None;
  PROPERTY int32_t samples = 1;  ///< Each pixel has so many samples: 1, 2, 4 or 8.
  PROPERTY float renderScale = 1;

  HIDDEN std::shared_ptr<RenderPipeline> CreatePipeline() override;
};

/// What passes know of the camera that is being drawn.
struct ForwardView {
  bool IsDefaultViewport() const { return camera->viewport == Rect{0, 0, 1, 1}; }
  bool IsSceneView() const { return camera->kind == CameraKind::SceneView; }
  bool IsPreview() const { return camera->kind == CameraKind::Preview; }

  std::shared_ptr<const ForwardPipelineSettings> settings;
  Ref<Camera> camera;
  bool isBase = true;
  bool isLast = true;  ///< No overlay follows, so that the picture has to get into the camera's target.
  bool clearsDepth = true;
  bool needsColorTexture = false;
  bool needsDepthTexture = false;
  Rect pixels;                   ///< The camera's part of its target.
  RenderTextureSettings target;  ///< The size and the kind of the picture while it is drawn.
  float shadowDistance = 0;
  Matrix4x4 viewMatrix;
  Matrix4x4 projection;  ///< In the device's own form.
  CullingResults results;
  int32_t perObjectData = PerObjectData::kLightmaps | PerObjectData::kLightData | PerObjectData::kLightIndices;
};

/// One step of drawing a camera.
class ForwardPass {
 public:
  explicit ForwardPass(int32_t event) : event(event) {}
  virtual ~ForwardPass() = default;

  /// Takes what the pass needs for this camera, and names its targets. Without a target of its own, a pass draws into the
  /// renderer's.
  virtual void Configure(CommandBuffer&, const RenderTextureSettings&) {}
  virtual void Execute(const RenderContext& context, const ForwardView& view) = 0;
  virtual void CleanUp(CommandBuffer&) {}  ///< Called after the camera's last pass.

  void SetTarget(TargetName color, TargetName depth);
  void SetClear(bool color, bool depth, const Color& background = {0, 0, 0, 0});

  int32_t event;  ///< Passes run in the order of these numbers, and those with the same one as they were added.

 private:
  friend class ForwardPipeline;
  std::optional<std::pair<TargetName, TargetName>> _target;
  bool _clearsColor = false, _clearsDepth = false;
  Color _background;
};

/// Decides which passes draw a camera. The pipeline calls the functions in their order here.
class ForwardRenderer {
 public:
  virtual ~ForwardRenderer() = default;
  virtual void SetUpCulling(CullingParameters&, ForwardView&) {}
  virtual void SetUpLights(const RenderContext& context, const ForwardView& view);  ///< Tells shaders what shines.
  virtual void SetUp(const RenderContext& context, ForwardView& view) = 0;          ///< Adds the passes.
  virtual void Finish(CommandBuffer&) {}  ///< Called after the last camera of a stack.

  void Add(ForwardPass& pass) { _passes.push_back(&pass); }
  void AddFeatures(const ForwardView& view);
  void SetCameraTarget(TargetName color, TargetName depth);
  virtual bool StacksCameras() const { return false; }

 private:
  friend class ForwardPipeline;
  friend class ForwardPipelineSettings;
  std::vector<ForwardPass*> _passes;
  std::pair<TargetName, TargetName> _target{TargetName::Camera(), TargetName::Camera()};
  std::shared_ptr<ForwardRendererData> _data;
};

/// Draws the sun's shadow map, which the shader "Standard" reads.
class SunShadowPass : public ForwardPass {
 public:
  explicit SunShadowPass(int32_t event) : ForwardPass(event) {}
  bool SetUp(const ForwardView& view);  ///< False when nothing casts a shadow. The pass isn't needed then.
  void Configure(CommandBuffer& commands, const RenderTextureSettings& picture) override;
  void Execute(const RenderContext& context, const ForwardView& view) override;
  void CleanUp(CommandBuffer& commands) override;

 private:
  int32_t _resolution = 1;
};

}  // namespace Engine
