#include "main/libraries.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

#include <dlfcn.h>
#include <link.h>
#include <sys/mman.h>

namespace {

/// The paths that tests have told, a line each.
int told = -1;

/// Ours are only loaded late to see that they can be.
bool IsOurs(const std::string& path) {
  static const auto build = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path().string();
  return path.starts_with(build);
}

int TellOf(dl_phdr_info* library, size_t, void*) {
  dprintf(told, "%s\n", library->dlpi_name);
  return 0;
}

}  // namespace

void Libraries::Begin() { told = memfd_create("libraries", MFD_CLOEXEC); }

void Libraries::Tell() { dl_iterate_phdr(&TellOf, nullptr); }

void Libraries::Load() {
  static std::ifstream paths("/proc/self/fd/" + std::to_string(told));
  paths.clear();
  for (std::string path; std::getline(paths, path);) {
    if (path.starts_with('/') && !IsOurs(path)) dlopen(path.c_str(), RTLD_NOW);
  }
}
