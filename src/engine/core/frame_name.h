#pragma once

#include <string>
#include <string_view>

namespace Engine {

/// A function of C++ as a stack names it, without result and template arguments.
///
///     FrameName("bool Zoo::Keeper::Feed<Zoo::Lion>(int) const");     // "Zoo.Keeper:Feed (int)"
///
/// A lambda or a local class has the name of the function around it, and " [inner]".
std::string FrameName(std::string_view demangled);

}  // namespace Engine
