#include "engine/core/late_library.h"

#include <filesystem>

#include <dlfcn.h>
#include <fmt/format.h>

#include "engine/core/exception.h"

namespace Engine {

void* FindLate(const char* library, const char* function) {
  const auto program = std::filesystem::read_symlink("/proc/self/exe");
  const auto path = program.parent_path().parent_path() / "lib" / fmt::format("lib{}.so", library);
  void* const loaded = dlopen(path.c_str(), RTLD_NOW);
  void* const found = loaded ? dlsym(loaded, function) : nullptr;
  if (!found) throw InvalidOperationException(dlerror());
  return found;
}

}  // namespace Engine
