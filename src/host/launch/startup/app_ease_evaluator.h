#pragma once

#include "host/base/easing/ease_evaluator.h"
#include "host/services/aud/ease_evaluator.h"

namespace App::Main {

/// Lets sounds fade along the eases that everything else goes by, too: those of `Lumora::Corla::EaseEvaluators`.
class AppEaseEvaluator : public Pivra::IEaseEvaluator {
  REFLECT()
 public:
  bool CanEvaluate(const Engine::Value& ease) override { return ease.Is<Lumora::Corla::IEaseEvaluatorPtr>(); }
  float Evaluate(const Engine::Value& ease, float from, float to, float t) override {
    return ease.As<Lumora::Corla::IEaseEvaluatorPtr>()->Evaluate(from, to, t);
  }
};

}  // namespace App::Main
