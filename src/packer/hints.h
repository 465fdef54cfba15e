#pragma once

#include <span>
#include <string>

#include "engine/core/type_info.h"

namespace Packer {

/// Adds to an error of the C# compiler what that can't guess: how the host writes a name (some members begin with a small
/// letter, as they do in scenes, and some with a capital one), or which namespace has the class whose static members are
/// used.
std::string WithHint(const std::string& message);

/// The same for a scene that names a class without its namespace. `classes` are those of the game.
std::string WithNamespace(const std::string& message, std::span<const Engine::TypeInfo* const> classes);

/// Says what an author can do about a fault in the compiled code that is the compiler's own. Other faults stay as they are.
std::string WithRemedy(const std::string& fault);

}  // namespace Packer
