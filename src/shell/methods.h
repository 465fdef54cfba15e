#pragma once

#include <span>

#include "engine/core/value.h"

/// The methods that the app calls by name.
namespace Shell {

/// `parameters` has a letter for each parameter:
///
///     t  text, which may be none      l  list of texts
///     i  int32_t                      a  action
///     f  float                        o  listener
///     b  bool
struct Method {
  std::string_view name;
  std::string_view parameters;
  Engine::Value (*answer)(std::span<const Engine::Value> arguments) = nullptr;  ///< Null for one that does nothing.

  bool Takes(std::span<const Engine::Value> arguments) const;
};

std::span<const Method> PlatformMethods();  ///< The static methods of the class "PlatformSystem".
std::span<const Method> ActivityMethods();

}  // namespace Shell
