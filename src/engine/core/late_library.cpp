#include "engine/core/late_library.h"

#include <dlfcn.h>
#include <fmt/format.h>

#include "engine/core/exception.h"

namespace Engine {

void* FindLate(const char* library, const char* function) {
  // Programs are linked with a path to their libraries, and some systems keep those of each app in a place that only they
  // know. So the name is enough.
  void* const loaded = dlopen(fmt::format("lib{}.so", library).c_str(), RTLD_NOW);
  void* const found = loaded ? dlsym(loaded, function) : nullptr;
  if (!found) throw InvalidOperationException(dlerror());
  return found;
}

}  // namespace Engine
