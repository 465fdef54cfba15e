#include "engine/core/program_thread.h"

#include <cstdio>
#include <filesystem>
#include <thread>

#include <unistd.h>

extern "C" [[gnu::weak]] void __lsan_do_leak_check();  // only builds with sanitizers have it

namespace Engine {
namespace {
std::thread::id program = std::this_thread::get_id();
}

void ProgramThread::Begin() { program = std::this_thread::get_id(); }
bool ProgramThread::IsCurrent() { return std::this_thread::get_id() == program; }

void ProgramThread::End(int code, char** again) {
  std::fflush(stdout);  // not all streams: a thread that waits for input has locked its own
  // By the program's own path, since the process is named after it.
  if (again) execv(std::filesystem::read_symlink("/proc/self/exe").c_str(), again);
  if (__lsan_do_leak_check) __lsan_do_leak_check();
  _exit(code);  // through which the thread sanitizer tells of what it found; it doesn't know `std::_Exit`
}

}  // namespace Engine
