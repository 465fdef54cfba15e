/*
 * Gives new records a random `guid`, works out how many frames a record lasts, and copies records
 * by writing them to JSON and reading them back, so that a copy has keyframes and variables of its
 * own.
 */
#include "host/animation/keyframes/simple_animation_data.h"

#include <cmath>

#include "engine/core/numbers.h"
#include "engine/files/cipher.h"
#include "engine/files/digest.h"
#include "host/base/json/lm_json.h"

namespace Lumora::Nimbra::SimpleAnim {

SimpleAnimationData::SimpleAnimationData(bool generateGUID) {
  if (generateGUID) guid = Engine::Digest::Hex(Engine::Cipher::RandomBytes(16));
}

int32_t SimpleAnimationData::FramesTotal() const {
  const float total = length * static_cast<float>(frameRate);  // a float: 0.1 s at 25 are 2 frames, not 3
  // In the default rounding mode a half goes to the even neighbour: 2.5 becomes 2, but 3.5 becomes
  // 4.
  return Engine::Numbers::Truncate(static_cast<double>(std::nearbyint(total)));
}

SimpleAnimationDataPtr SimpleAnimationData::DeepClone() const {
  // The writer only reads the record, and nobody keeps this pointer.
  const SimpleAnimationDataPtr self(std::shared_ptr<void>(), const_cast<SimpleAnimationData*>(this));
  return DeepClone(self);
}

SimpleAnimationDataPtr SimpleAnimationData::DeepClone(const SimpleAnimationDataPtr& data) {
  return Corla::LMJson::Deserialize(Corla::LMJson::Serialize(data))->To<SimpleAnimationDataPtr>();
}

}  // namespace Lumora::Nimbra::SimpleAnim
