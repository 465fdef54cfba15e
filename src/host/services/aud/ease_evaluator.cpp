/*
 * Keeps one list of ease evaluators for the whole process, in the order of their adding, which is
 * also the order of asking.
 */
#include "host/services/aud/ease_evaluator.h"

namespace Pivra {
namespace {

std::vector<std::shared_ptr<IEaseEvaluator>>& List() {
  static auto& list = *new std::vector<std::shared_ptr<IEaseEvaluator>>();
  return list;
}

}  // namespace

void EaseEvaluatorManager::Add(std::shared_ptr<IEaseEvaluator> eval) { List().push_back(std::move(eval)); }

const std::vector<std::shared_ptr<IEaseEvaluator>>& EaseEvaluatorManager::EaseEvaluators() { return List(); }

}  // namespace Pivra
