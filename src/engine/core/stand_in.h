#pragma once

#include "engine/core/value.h"

namespace Engine {

/// An object that takes the place of one of another class, as an adaptor object does for a hot one. The type table's
/// members of that class work on both.
class IStandIn {
  REFLECT()
 public:
  virtual ~IStandIn() = default;
  HIDDEN virtual Value Original() const = 0;  ///< It lasts as long as this one does.
};

}  // namespace Engine
