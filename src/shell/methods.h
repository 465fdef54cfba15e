#pragma once

#include <span>

#include "engine/core/value.h"

/// The methods that the app calls by name.
namespace Shell {

/// Each of `parameters` is a letter: a text, which may be none; an int32_t; a float; a bool; a list of texts; an action;
/// or a listener, which is an "o".
struct Method {
  std::string_view name;
  std::string_view parameters;
  Engine::Value (*answer)(std::span<const Engine::Value> arguments) = nullptr;

  bool Takes(std::span<const Engine::Value> arguments) const;
};

std::span<const Method> PlatformMethods();  ///< Static ones of the class that is the shell's front.
std::span<const Method> ActivityMethods();

}  // namespace Shell
