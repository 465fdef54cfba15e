#pragma once

#include "engine/core/exception.h"

namespace Lumora::Corla {

/// A copy of an error whose message begins with the place in the data at which it happened, such as "Progress.level".
Engine::ErrorPtr WithPlace(const Engine::ErrorPtr& error, std::string_view place);

}  // namespace Lumora::Corla
