#pragma once

#include "engine/core/attribute.h"

namespace Pivra {

/// Marks what authors of sub-apps have no use for, though they could reach it: documentation leaves it out.
class ExcludeFromDocAttribute : public Engine::Attribute {
  REFLECT()
};

}  // namespace Pivra
