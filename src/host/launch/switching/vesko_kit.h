#pragma once

#include "engine/drawing/pipeline_settings.h"
#include "host/services/res/res.h"
#include "host/services/sys/sys.h"

namespace App::Main {

/// Chooses how a sub-app is drawn: one whose launch option "use_urp" is "1" by the stock pipeline, with the settings that
/// the device can afford, and every other one by the built-in path.
class VeskoKit {
  REFLECT()
 public:
  enum class PipelineType { None, URP, Default };

  static constexpr const char* DEFAULT_PATH = "Pipeline/Default";
  static constexpr const char* HIGHT_PATH = "_com/pipeline/high.asset";
  static constexpr const char* MEDIUM_PATH = "_com/pipeline/medium.asset";
  static constexpr const char* LOW_PATH = "_com/pipeline/low.asset";

  static void StartUp();  ///< For the current sub-app.
  static void ClearUp();
  /// A launch option of the current sub-app; empty when it has none of that name.
  static Engine::Text GetLaunchArgs(const Engine::Text& key);
  static void ModifyPipeline();
  static Engine::Text GetAssetPath(Pivra::Sys::PerfLevel level);

 private:
  inline static Pivra::Res::IResourceManagerPtr _res;
  inline static PipelineType _firstPipelineType = PipelineType::None;
  inline static PipelineType _lastPipelineType = PipelineType::Default;
};

/// Makes the same choice for a scene that carries it.
class PipelineSetter : public Engine::Component {
  REFLECT()
 public:
  std::shared_ptr<Engine::PipelineSettings> poor;
  std::shared_ptr<Engine::PipelineSettings> average;
  std::shared_ptr<Engine::PipelineSettings> good;

 protected:
  void OnEnable() override;
};

}  // namespace App::Main
