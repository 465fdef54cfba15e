#include "host/interaction/math/mathematical_expression.h"
#include "support/fuzzing.h"

using namespace Engine;
using Lumora::Nimbra::Math::MathematicalExpression;

/// A text is calculated or refused, and the object can go on afterwards.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  static MathematicalExpression cached(true);
  const MathematicalExpression::Variables variables = {{"x", 2.f}, {"速度", 3.f}};
  Try([&] { cached.Evaluate({data, size}, variables); });
  Require(cached.Evaluate("max(x, -1) * 速度", variables) == 6, "An expression changed the next one's result.");
  return 0;
}
