#pragma once

#include "engine/core/decimal.h"

namespace Engine::Hot {

/// The fields of the library's `Decimal`. A guest can lay any bits over them, so they are read only as the host's form.
struct DecimalValue {
  uint64_t low;
  uint32_t high;
  uint8_t scale;
  uint8_t negative;
  uint16_t unused = 0;

  DecimalValue(const Decimal& value)
      : low(static_cast<uint64_t>(value.Digits())),
        high(static_cast<uint32_t>(value.Digits() >> 64)),
        scale(static_cast<uint8_t>(value.Scale())),
        negative(value.IsNegative()) {}
  operator Decimal() const { return {static_cast<unsigned __int128>(high) << 64 | low, scale, negative != 0}; }
};

}  // namespace Engine::Hot
