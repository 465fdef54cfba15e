#include "main/leaks.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <span>
#include <vector>

#include <fcntl.h>
#include <link.h>
#include <unistd.h>

extern "C" {
// Only the address sanitizer has these.
[[gnu::weak]] void __lsan_disable();
[[gnu::weak]] void __lsan_enable();
[[gnu::weak]] void __lsan_register_root_region(const void* begin, size_t size);
[[gnu::weak]] int __lsan_do_recoverable_leak_check();
[[gnu::weak]] void __sanitizer_set_report_fd(void* file);

/// Freed memory is kept for a while, to find later uses of it. With the usual sizes a test hardly uses any memory a second
/// time, and new memory takes the system long.
const char* __asan_default_options() { return "quarantine_size_mb=16:max_uar_stack_size_log=16"; }
const char* __lsan_default_options() { return "use_globals=0:print_suppressions=0"; }
/// Libraries that keep something until the program ends, and don't give it back then.
const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:libdbus\nleak:swrast_dri\n"; }
}

namespace {

/// Runs before the static initialisers of all libraries. The thread sanitizer hasn't begun either, and must not watch it.
[[clang::disable_sanitizer_instrumentation]] void BeginProgram() {
  if (__lsan_disable) __lsan_disable();
}
[[gnu::section(".preinit_array"), gnu::used]] void (*const first)() = &BeginProgram;

/// What the system tells of pages of memory.
std::vector<uint64_t> StatesOf(uintptr_t firstPage, size_t count) {
  std::vector<uint64_t> states(count, ~uint64_t{0});  // where it tells nothing, all may have changed
  const int map = open("/proc/self/pagemap", O_RDONLY | O_CLOEXEC);
  (void)!pread(map, states.data(), count * sizeof(uint64_t), static_cast<off_t>(firstPage * sizeof(uint64_t)));
  close(map);
  return states;
}

/// Whether a page is only this process's. It shares the others with the file, or with the process that it was forked from.
bool IsOwn(uint64_t state) { return (state >> 56 & 1) != 0; }
bool IsAny(uint64_t) { return true; }

/// Lets the search read a library's global variables, where they lie in pages of such a state.
int ReadLibrary(dl_phdr_info* library, size_t, void* isMeant) {
  const auto isWanted = reinterpret_cast<bool (*)(uint64_t)>(isMeant);
  const auto size = static_cast<uintptr_t>(getpagesize());
  for (const ElfW(Phdr) & part : std::span(library->dlpi_phdr, library->dlpi_phnum)) {
    if (part.p_type != PT_LOAD || !(part.p_flags & PF_W)) continue;
    const uintptr_t address = library->dlpi_addr + part.p_vaddr, firstPage = address / size;
    const auto states = StatesOf(firstPage, (address + part.p_memsz - 1) / size - firstPage + 1);
    for (auto end = states.begin();;) {
      const auto begin = std::find_if(end, states.end(), isWanted);
      if (begin == states.end()) break;
      end = std::find_if_not(begin, states.end(), isWanted);
      const uintptr_t page = firstPage + static_cast<uintptr_t>(begin - states.begin());
      __lsan_register_root_region(reinterpret_cast<void*>(page * size), static_cast<size_t>(end - begin) * size);
    }
  }
  return 0;
}

void Read(bool (*isMeant)(uint64_t)) { dl_iterate_phdr(&ReadLibrary, reinterpret_cast<void*>(isMeant)); }

}  // namespace

void Leaks::Begin() {
  if (!__lsan_enable) return;
  __lsan_enable();
  std::atexit([] { Read(&IsAny); });  // a process that ends by itself is searched later, when even more has changed
}

/// Takes the place of the sanitizer's own function, which `ProgramThread::End` calls.
extern "C" void __lsan_do_leak_check() {
  if (!__lsan_do_recoverable_leak_check) return;
  Read(&IsOwn);
  if (!__lsan_do_recoverable_leak_check()) return;
  // Some systems may not tell exactly which pages have changed. So this looks once more, and repeats nothing of what it finds.
  Read(&IsAny);
  __sanitizer_set_report_fd(reinterpret_cast<void*>(open("/dev/null", O_WRONLY | O_CLOEXEC)));
  if (__lsan_do_recoverable_leak_check()) _exit(1);
}
