#pragma once

#include <memory>
#include <vector>

#include "engine/core/value.h"

namespace Pivra {

/// Knows one kind of ease description: a function's name, a curve, ... `Lumora::Corla::IEaseEvaluator` is another
/// thing: one ease.
class IEaseEvaluator {
  REFLECT(ExcludeFromDoc)
 public:
  virtual ~IEaseEvaluator() = default;
  virtual bool CanEvaluate(const Engine::Value& ease) = 0;
  virtual float Evaluate(const Engine::Value& ease, float from, float to, float t) = 0;
};

/// The evaluators of fades, as `Aud::EvaluteEase` asks them: the first that can evaluate a description does.
class EaseEvaluatorManager {
  REFLECT(ExcludeFromDoc)
 public:
  static void Add(std::shared_ptr<IEaseEvaluator> eval);
  PROPERTY static const std::vector<std::shared_ptr<IEaseEvaluator>>& EaseEvaluators();
};

}  // namespace Pivra
