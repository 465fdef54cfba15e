#include "engine/core/late_library.h"

#include <dlfcn.h>
#include <fmt/format.h>

#include <filesystem>

#include "engine/core/exception.h"

namespace Engine {

void* FindLate(const char* library, const char* function) {
  // Programs are linked with a path to their libraries, and some systems keep those of each app in a place that only they
  // know. So the name is enough, but for sanitizers: these load libraries in their own name, which leads elsewhere.
  const std::string file = fmt::format("lib{}.so", library);
  void* loaded = dlopen(file.c_str(), RTLD_NOW);
  Dl_info self;
  if (!loaded && dladdr(reinterpret_cast<void*>(&FindLate), &self)) {
    loaded = dlopen(std::filesystem::path(self.dli_fname).replace_filename(file).c_str(), RTLD_NOW);
  }
  void* const found = loaded ? dlsym(loaded, function) : nullptr;
  if (!found) throw InvalidOperationException(dlerror());
  return found;
}

}  // namespace Engine
