#pragma once

#include "host/services/scene/scene.h"

namespace App::Main {

/// Frees what the previous scene has left behind before the next one is loaded.
class SwitchSceneGCMiddleware : public Pivra::Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  Pivra::Scene::MiddlewareProcessPhase ProcessPhase() const override {
    return Pivra::Scene::MiddlewareProcessPhase::BeforeLoadTarget;
  }
  bool IsAsyncProcess() const override { return true; }
  void Process(const Pivra::Scene::ISwitchSessionPtr&) override { throw Engine::NotSupportedException(); }
  Engine::Task<> ProcessAsync(Pivra::Scene::ISwitchSessionPtr session) override;
};

}  // namespace App::Main
