#pragma once

#include "engine/content/data_asset.h"

namespace Engine {

/// What everything is drawn by in place of the built-in path. Such a file ends in `.asset`.
///
///     PipelineSettings::SetActive(BuiltIn::Load<PipelineSettings>("Pipeline/Default"));
class PipelineSettings : public DataAsset {
  REFLECT()
 public:
  PROPERTY static const std::shared_ptr<PipelineSettings>& Active() { return _active; }  ///< None is the built-in path.
  static void SetActive(std::shared_ptr<PipelineSettings> settings) { _active = std::move(settings); }

 private:
  static std::shared_ptr<PipelineSettings> _active;
};

}  // namespace Engine
