#pragma once

#include "engine/core/event.h"
#include "engine/scene/component.h"

namespace Lumora::Nimbra::Product {

/// Reports when the app goes to the background and comes back.
class AnalyticsMonitor : public Engine::Component {
  REFLECT()
 public:
  /// Raised with true when the app goes to the background, and with false when it comes back.
  Engine::Event<bool> ApplicationPause;

 protected:
  void OnPause(bool paused) override { ApplicationPause(paused); }
};

}  // namespace Lumora::Nimbra::Product
