#include "host/render/pipeline/post/upscaling.h"

namespace Vesko {

float FSRUtils::GetScale(AMDFSR mode) {
  static constexpr float kScales[] = {0.77f, 0.67f, 0.59f, 0.5f};
  return mode == AMDFSR::Disabled ? 1 : kScales[static_cast<size_t>(mode)];
}
float FSRUtils::GetBias(AMDFSR mode) {
  static constexpr float kBiases[] = {-0.38f, -0.58f, -0.79f, -1};
  return mode == AMDFSR::Disabled ? 0 : kBiases[static_cast<size_t>(mode)];
}

}  // namespace Vesko
