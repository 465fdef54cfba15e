/*
 * Converts between a flat number and a cell of a grid, refusing grids with a side below 1.
 */
#include "host/render/foundation/pools.h"

#include <algorithm>

namespace Vesko {
namespace {

void CheckDimensions(const Engine::Vector3Int& dimensions) {
  if (dimensions.x < 1 || dimensions.y < 1 || dimensions.z < 1) {
    throw Engine::ArgumentOutOfRangeException("dimensions");
  }
}

}  // namespace

Engine::Vector3Int CodeUtils::IndexMapping(int32_t index, const Engine::Vector3Int& dimensions) {
  CheckDimensions(dimensions);
  // In a grid of 4 by 3 by 2, 17 gives x = 17 % 4 = 1, y = 17 % 12 / 4 = 1 and z = 17 / 12 = 1;
  // the other overload leads back with 1 + 4 * (1 + 1 * 3) = 17.
  const int32_t slice = dimensions.x * dimensions.y;
  return {index % dimensions.x, index % slice / dimensions.x, std::clamp(index / slice, 0, dimensions.z - 1)};
}
int32_t CodeUtils::IndexMapping(const Engine::Vector3Int& cell, const Engine::Vector3Int& dimensions) {
  CheckDimensions(dimensions);
  return std::clamp(
      cell.x + dimensions.x * (cell.y + cell.z * dimensions.y), 0, dimensions.x * dimensions.y * dimensions.z - 1);
}

}  // namespace Vesko
