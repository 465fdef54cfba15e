#pragma once

#include <string>

namespace Packer {

/// Adds to an error of the C# compiler what that can't guess: how the host writes a name (some members begin with a small
/// letter, as they do in scenes, and some with a capital one), or which namespace has the class whose static members are
/// used.
std::string WithHint(const std::string& message);

}  // namespace Packer
