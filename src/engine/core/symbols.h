#pragma once

#include <string>

namespace Engine {

/// What the program's own files say about an address of code. They know the functions that aren't exported, too.
///
///     SymbolAt(address).name;     // "Zoo::(anonymous namespace)::Feed(int)"
struct Symbol {
  std::string name;   ///< Empty when the file was stripped of it.
  std::string place;  ///< "libzoo.so+0x1f30", as tools like addr2line take it.
};

/// This searches a whole table each time, so keep the result.
Symbol SymbolAt(const void* address);

}  // namespace Engine
