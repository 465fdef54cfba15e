#pragma once

#include <memory>
#include <vector>

#include "engine/core/value.h"

namespace Pivra {

/// Knows some kind of ease description: a function's name, a curve, ... The first that can evaluate one does.
class IEaseEvaluator {
  REFLECT(ExcludeFromDoc)
 public:
  virtual ~IEaseEvaluator() = default;
  virtual bool CanEvaluate(const Engine::Value& ease) = 0;
  virtual float Evaluate(const Engine::Value& ease, float from, float to, float t) = 0;
};

class EaseEvaluatorManager {
  REFLECT(ExcludeFromDoc)
 public:
  static void Add(std::shared_ptr<IEaseEvaluator> eval);
  PROPERTY static const std::vector<std::shared_ptr<IEaseEvaluator>>& EaseEvaluators();
};

}  // namespace Pivra
