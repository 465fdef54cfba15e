#pragma once

#include <cstdlib>
#include <string>

#include <cxxabi.h>

#include "engine/core/handle.h"

namespace Engine {

/// A linker's symbol as people write it, or as it is when it can't be read.
inline std::string Demangled(const char* symbol) {
  Handle<char, std::free> readable(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr));
  return readable ? readable.get() : symbol;
}

}  // namespace Engine
