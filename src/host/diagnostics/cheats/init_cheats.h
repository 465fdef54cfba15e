#pragma once

#include "engine/scene/component.h"

namespace Pivra::Impl::Cheat {

/// Shows every kind of cheat on the debug panel. Put it into a scene to try the panel.
class InitCheats : public Engine::Component {
  REFLECT()
 protected:
  void OnCreate() override;
};

}  // namespace Pivra::Impl::Cheat
