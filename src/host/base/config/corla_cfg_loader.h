#pragma once

#include "engine/core/text.h"

namespace Lumora::Corla {

/// A source of configuration text. `CorlaCfg` has none of these: it reads the app package itself.
class ICorlaCfgLoader {
 public:
  virtual ~ICorlaCfgLoader() = default;
  virtual Engine::Text Load() = 0;  ///< The configuration's text, or none.
};

/// Reads "corla.cfg" from the resources that the engine keeps in the app package for itself.
class DefaultCorlaCfgLoader : public ICorlaCfgLoader {
 public:
  Engine::Text Load() override;
};

}  // namespace Lumora::Corla
