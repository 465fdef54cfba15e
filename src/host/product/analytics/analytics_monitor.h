#pragma once

#include "engine/core/event.h"
#include "engine/scene/component.h"

namespace Lumora::Nimbra::Product {

/// Hears when the app goes to the background and comes back.
class AnalyticsMonitor : public Engine::Component {
  REFLECT()
 public:
  Engine::Event<bool> ApplicationPause;  ///< True when it goes.

 protected:
  void OnPause(bool paused) override { ApplicationPause(paused); }
};

}  // namespace Lumora::Nimbra::Product
