/*
 * Reports the failed condition and its place on standard error, prints the call stack, then aborts
 * with SIGABRT at its default action.
 */
#include "engine/core/assert.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "engine/core/fault_trace.h"

namespace Engine::Detail {

void FailAssertion(const char* condition, const char* file, int line) {
  std::fprintf(stderr, "%s:%d: This should hold, and doesn't: %s\n", file, line, condition);
  PrintStack();
  std::signal(SIGABRT, SIG_DFL);  // the stack has been told
  std::abort();
}

}  // namespace Engine::Detail
