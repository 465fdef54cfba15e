#pragma once

#include <array>

#include "engine/drawing/pipeline_settings.h"
#include "engine/ui/label.h"

namespace Vesko::Test {

/// Has its scene drawn by a pipeline; none is the built-in one.
class SimpleScenePipeline : public Engine::Component {
  REFLECT()
 public:
  std::shared_ptr<Engine::PipelineSettings> pipelineAsset;

 protected:
  void OnEnable() override { Engine::PipelineSettings::SetActive(pipelineAsset); }
};

/// Shows how many pictures are drawn in a second.
class FrameDisplay : public Engine::Component {
  REFLECT()
 public:
  bool avg = false;  ///< Shows the rate of the fastest of 60 frames. Otherwise it is that of the last 60 together.
  Engine::Ref<Engine::Label> Content;
  int32_t targetFrameIndex = -1;  ///< The rate that the app tries to keep; -1 leaves it as it is.

 protected:
  void OnCreate() override;
  void OnUpdate() override;

 private:
  void Show(float seconds) const;
  std::array<float, 60> _sum HIDDEN = {};
  size_t _index HIDDEN = 0;
  float _delta = 1 / 30.f;
};

/// Shows what draws.
class GraphicsInfo : public Engine::Component {
  REFLECT()
 public:
  Engine::Ref<Engine::Label> GType;  ///< The name of the graphics device's interface.
  Engine::Ref<Engine::Label> SM;     ///< What its shaders can do.

 protected:
  void OnStart() override;
};

/// Shows the matrices of the camera beside it, to authors.
class CameraInfo : public Engine::Component {
  REFLECT()
 public:
  Engine::Matrix4x4 worldToLocal, worldToCamera, projectionGL, viewProjGL, projectionRT, viewProjRT;
  std::vector<Engine::Vector4> frustumPlanes;
  Engine::Matrix4x4 cullingMatrix;
  Engine::Vector3 origin;
  bool isOrthographic = false;
  std::vector<Engine::Vector4> cullingPlanes;
  PROPERTY Engine::Ref<Engine::Camera> TargetCamera() const;
  void DrawGizmosSelected();  ///< Reads them anew.
};

}  // namespace Vesko::Test
