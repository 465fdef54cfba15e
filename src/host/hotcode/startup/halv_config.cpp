#include "host/hotcode/startup/halv_config.h"

#include "host/base/json/lm_json.h"
#include "host/services/fidi/fidi.h"

namespace Brannock {

using namespace Engine;
using Pivra::FiDi;

Task<HalvConfigPtr> DefaultConfigLoader::Load() {
  const Text path = "Halv/config.json";
  if (!FiDi::Exists(path, FiDi::PathType::StreamingAssets).IsFile()) co_return nullptr;
  const Text json = co_await FiDi::ReadAllTextAsync(path, FiDi::PathType::StreamingAssets);
  const auto value = json.IsBlank() ? nullptr : Lumora::Corla::LMJson::Deserialize(json);
  co_return value ? value->To<HalvConfigPtr>() : nullptr;
}

}  // namespace Brannock
