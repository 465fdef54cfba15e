#pragma once

#include "engine/drawing/render_context.h"

namespace Engine {

/// Draws the cameras of a frame in a way of its own.
class RenderPipeline {
 public:
  virtual ~RenderPipeline() = default;
  /// Draws these cameras, in their order. It is called once a frame, even without a camera, and for a camera that draws on
  /// demand.
  virtual void Render(const RenderContext& context, const std::vector<Ref<Camera>>& cameras) = 0;
  virtual void Dispose() {}  ///< Called when another pipeline takes over.
  /// Whether a camera may draw while another one is being drawn, as mirrors do. If not, that call does nothing.
  virtual bool DrawsInside() const { return false; }
  /// The order in which `Render` draws these cameras. One that doesn't go by their own settings overrides this.
  virtual std::vector<DrawnCamera> Order(const std::vector<Ref<Camera>>& cameras) const {
    std::vector<DrawnCamera> order;
    for (const Ref<Camera>& camera : cameras) order.push_back({camera, camera->clear});
    return order;
  }
};

/// Says by which pipeline everything is drawn. These settings mean the built-in one; derived ones make their own. Such a
/// file ends in `.asset`.
///
///     PipelineSettings::SetActive(BuiltIn::Load<PipelineSettings>("Pipeline/Default"));
class PipelineSettings : public DataAsset {
  REFLECT()
 public:
  /// The settings for the next drawing. None stands for the built-in pipeline.
  PROPERTY static const std::shared_ptr<PipelineSettings>& Active() { return _active; }
  static void SetActive(std::shared_ptr<PipelineSettings> settings) { _active = std::move(settings); }

  // What new things are drawn with when they bring no material or shader of their own; any of these may be none.
  PROPERTY virtual std::shared_ptr<Material> DefaultMaterial() { return nullptr; }
  PROPERTY virtual std::shared_ptr<Material> DefaultParticleMaterial() { return nullptr; }
  PROPERTY virtual std::shared_ptr<Material> Default2DMaterial() { return nullptr; }
  PROPERTY virtual std::shared_ptr<Shader> DefaultShader() { return nullptr; }

  /// Makes the pipeline when these settings become the active ones. None stands for the built-in one.
  HIDDEN virtual std::shared_ptr<RenderPipeline> CreatePipeline() { return nullptr; }

 private:
  static std::shared_ptr<PipelineSettings> _active;
};

}  // namespace Engine
