#pragma once

#include "shell/json.h"

namespace Shell {

/// A service that the app asks for by a path, all of them through one method.
struct Path {
  std::string_view name;
  /// Null is success without data. An error refuses the request, with its message.
  Json (*answer)(const Json& payload) = nullptr;
};
const Path* FindPath(std::string_view name);

}  // namespace Shell
