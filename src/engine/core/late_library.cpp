#include "engine/core/late_library.h"

#include <filesystem>

#include <dlfcn.h>
#include <fmt/format.h>

#include "engine/core/exception.h"

namespace Engine {

void* FindLate(const char* library, const char* function) {
  // Programs are linked with a path to their libraries, and some systems keep those of each app in a place that only they
  // know. So the name is mostly enough. Sanitizers open libraries in the place of their callers, without that path; there,
  // this code is in a library beside the others.
  const std::string name = fmt::format("lib{}.so", library);
  void* loaded = dlopen(name.c_str(), RTLD_NOW);
  if (Dl_info own{}; !loaded && dladdr(reinterpret_cast<void*>(&FindLate), &own)) {
    loaded = dlopen(std::filesystem::path(own.dli_fname).replace_filename(name).c_str(), RTLD_NOW);
  }
  void* const found = loaded ? dlsym(loaded, function) : nullptr;
  if (!found) throw InvalidOperationException(dlerror());
  return found;
}

}  // namespace Engine
