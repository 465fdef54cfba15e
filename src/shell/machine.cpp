/*
 * Tells the user's language and country, the disk's size and whether memory is short, from the
 * environment and the system. Nothing is cached.
 */
#include "shell/machine.h"

#include <cstdlib>
#include <filesystem>

#include <unistd.h>

#include "engine/application/app.h"

namespace Shell {

using namespace Engine;

namespace {

constexpr int64_t kMegabyte = 1'000'000;
constexpr int64_t kLeastMemory = 2'000 * kMegabyte;

/// As in "zh_CN.UTF-8".
std::string_view Locale() {
  // The first variable that isn't empty decides: LC_ALL=C means no language, even when LANG is
  // "zh_CN".
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(name);
    if (!value || !*value) continue;
    const std::string_view locale(value);
    return locale == "POSIX" || locale.starts_with("C.") || locale == "C" ? std::string_view() : locale;
  }
  return {};
}

std::filesystem::space_info Disk() {
  std::error_code ignored;
  const Text folder = App::PersistentDataPath();
  // On an error every number is -1 as unsigned, so `FreeBytes` gives -1 and `TotalSize` "0 MB".
  return std::filesystem::space(folder.IsEmpty() ? "." : folder.String(), ignored);
}

}  // namespace

Text Machine::Language() {
  const std::string_view locale = Locale();
  return locale.substr(0, locale.find_first_of("_.@"));
}

Text Machine::Country() {
  const std::string_view locale = Locale();
  const size_t start = locale.find('_');
  if (start == locale.npos) return "";
  // In "zh_CN.UTF-8" the start is 2 and the dot is at 5, which leaves 2 letters, "CN". Without a
  // dot the length is huge, and `substr` stops at the end.
  return locale.substr(start + 1, locale.find_first_of(".@", start) - start - 1);
}

int64_t Machine::FreeBytes() { return static_cast<int64_t>(Disk().available); }
Text Machine::TotalSize() {
  const int64_t megabytes = static_cast<int64_t>(Disk().capacity) / kMegabyte;
  return megabytes < 1000 ? fmt::format("{} MB", megabytes) : fmt::format("{} GB", megabytes / 1000);
}

bool Machine::IsShortOfMemory() {
  return static_cast<int64_t>(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGE_SIZE) < kLeastMemory;
}

}  // namespace Shell
