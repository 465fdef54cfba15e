#include "engine/core/fault_trace.h"

#include <csignal>
#include <cstdio>
#include <cstring>

#include <unistd.h>

#include "engine/core/call_stack.h"

namespace Engine {
namespace {

/// A fault while the memory's lock was held would keep the stack from being read, and the program has to end all the same.
constexpr unsigned kMostSeconds = 5;

void Trace(int signal) {
  alarm(kMostSeconds);
  std::fprintf(stderr, "The program ends by signal %d (%s), here:\n", signal, strsignal(signal));
  PrintStack();
  std::raise(signal);  // it does now what it always did
}

}  // namespace

void PrintStack() {
  const CallStack stack(__builtin_return_address(0));
  for (std::string_view frame : stack.Frames()) std::fprintf(stderr, "  %s\n", std::string(frame).c_str());
  // This comes last, because it fails when the fault is the interpreter's own.
  const std::string mixed(stack.ToText().View());
  if (mixed.find(CallStack::kEndOfHotCode) == mixed.npos) return;
  std::fprintf(stderr, "The same with C# in place of the interpreter:\n%s", mixed.c_str());
}

void TraceFaults() {
  // A stack that has overflown has no room for the handler.
  static char room[1 << 17];
  const stack_t apart{.ss_sp = room, .ss_flags = 0, .ss_size = sizeof room};
  sigaltstack(&apart, nullptr);
  for (int signal : {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT}) {
    struct sigaction action{};
    sigaction(signal, nullptr, &action);
    if (action.sa_handler != SIG_DFL) continue;  // a sanitizer tells more
    action.sa_handler = &Trace;
    action.sa_flags = SA_ONSTACK | SA_RESETHAND;
    sigaction(signal, &action, nullptr);
  }
}

}  // namespace Engine
