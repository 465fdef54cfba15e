#pragma once

#include <cstdlib>
#include <string>

#include <cxxabi.h>

#include "engine/core/handle.h"

namespace Engine {

/// Converts a linker's symbol into the name that C++ code has for it. Any other text is returned unchanged.
inline std::string Demangled(const char* symbol) {
  Handle<char, std::free> readable(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr));
  return readable ? readable.get() : symbol;
}

}  // namespace Engine
