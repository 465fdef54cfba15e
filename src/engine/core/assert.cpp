#include "engine/core/assert.h"

#include <cstdio>
#include <cstdlib>

namespace Engine::Detail {

void FailAssertion(const char* condition, const char* file, int line) {
  std::fprintf(stderr, "%s:%d: This should hold, and doesn't: %s\n", file, line, condition);
  std::abort();
}

}  // namespace Engine::Detail
