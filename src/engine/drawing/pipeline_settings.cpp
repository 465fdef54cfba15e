/*
 * Holds the one slot for the active settings, empty at the start.
 */
#include "engine/drawing/pipeline_settings.h"

namespace Engine {

std::shared_ptr<PipelineSettings> PipelineSettings::_active;

}  // namespace Engine
