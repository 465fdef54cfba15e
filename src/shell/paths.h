#pragma once

#include "shell/json.h"

namespace Shell {

/// A service that the app asks for by a path. All such requests come through one method.
struct Path {
  std::string_view name;
  /// Gives the data, or null when there is none. When it throws, the request is refused with the error's message.
  Json (*answer)(const Json& payload) = nullptr;
};
const Path* FindPath(std::string_view name);

}  // namespace Shell
