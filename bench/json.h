/*
 * A reflected record with the same field names and order as PlainScore in json.cpp.
 */
#pragma once

#include <vector>

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace Lumora::Corla {

struct Score {
  REFLECT()
  int32_t id = 0;
  Engine::Text name;
  double points = 0;
  bool isBest = false;
  std::vector<int32_t> steps;
};

}  // namespace Lumora::Corla
