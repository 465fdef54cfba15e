/*
 * Translates C# methods and looks at the resulting `Routine` without running it: how many steps it
 * has, which operations are left in it and how large its frame is. `TranslateAll` compiles the
 * source, finds the class `Cases` in a domain of its own and hands each translated method to the
 * check of the test.
 */
#include "engine/hot/translator/routine.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "engine/hot/domain.h"
#include "engine/hot/runtime.h"
#include "support/csharp.h"

namespace Engine::Hot {
namespace {

/// Calls `use(routine, name)` for each method of the class `Cases`.
void TranslateAll(const std::string& source, const std::function<void(const Routine&, std::string_view)>& use) {
  Domain domain;
  domain.Load(CompileSource(source));
  Runtime& runtime = domain.Inside();
  Visit(runtime, [&](Thread&) {
    Class& cases = *runtime.loader->Find("Cases");
    // The definition lists the methods as the assembly has them, and `MethodOf` gives the
    // runtime's counterpart, which is what `Translate` takes.
    for (const Cil::MethodDef& method : cases.definition->methods)
      use(Translate(runtime, cases.MethodOf(method)), method.name);
  });
}

// Both operators go through the constructor, so `a + b * dt` is four calls and two new vectors as
// written, which leaves much to fold away.
constexpr std::string_view kVector = R"(
  using System;
  struct Vector {
    public float x, y, z;
    public Vector(float a, float b, float c) { x = a; y = b; z = c; }
    public static Vector operator +(Vector a, Vector b) => new Vector(a.x + b.x, a.y + b.y, a.z + b.z);
    public static Vector operator *(Vector a, float s) => new Vector(a.x * s, a.y * s, a.z * s);
  })";

TEST(Routine, AbstractionsLeaveNoSteps) {
  // Upper limits, not exact counts. For "Moved", three products, three sums and a return would
  // make 7. Each method of `Cases` needs an entry, as `at` throws for a name that is missing.
  const std::map<std::string_view, size_t> mostSteps = {
      {"Moved", 7}, {"Flagged", 3}, {"Chosen", 1}, {"Unboxed", 1}, {"Asked", 2}, {"Summed", 10}};
  TranslateAll(
      std::string(kVector) + R"(
    interface ISized { int Size { get; } }
    struct Sized : ISized { public int n; public int Size => n; }
    static class Generic {
      public static int Choose<T>() => typeof(T) == typeof(int) && default(T) != null ? 1 : 2;
      public static int Ask<T>(T t) => t is ISized ? ((ISized)t).Size + 1 : 0;
    }
    static class Cases {
      static Vector Moved(Vector a, Vector b, float dt) => a + b * dt;
      static bool Flagged(AttributeTargets t) => t.HasFlag(AttributeTargets.Class);
      static int Chosen() => Generic.Choose<int>();
      static int Unboxed(int n) => (int)(object)n;
      static int Asked(Sized s) => Generic.Ask(s);
      static int Summed(int[] items) { int sum = 0; foreach (int item in items) sum += item; return sum; }
    })",
      [&](const Routine& routine, std::string_view name) {
        EXPECT_LE(routine.steps.size(), mostSteps.at(name)) << name << "\n" << ToText(routine);
        // A routine could keep within its limit and still hold one of these, so they are ruled out
        // separately.
        for (Op costly : {Op::Call, Op::Box, Op::Address, Op::Zero, Op::Jump})
          EXPECT_EQ(std::ranges::count(routine.steps, costly, &Step::op), 0) << name << "\n" << ToText(routine);
      });
}

// The frame must not grow with the number of rows: with a place for each row's vector it would
// need at least 5000, far beyond the limit of 256.
TEST(Routine, ALongTableFitsItsFrame) {
  std::string rows;
  // Doubled braces stand for single ones, so row 3 becomes `{3, new Vector(3, 1, 2)},`. C# allows
  // the comma after the last row.
  for (int i = 0; i < 5000; ++i) rows += fmt::format("{{{0}, new Vector({0}, 1, 2)}},", i);
  TranslateAll(fmt::format("{} static class Cases {{ static object Table() => "
                           "new System.Collections.Generic.Dictionary<int, Vector> {{ {} }}; }}",
                           kVector, rows),
               [](const Routine& routine, std::string_view) { EXPECT_LT(routine.frameSize, 256u); });
}

}  // namespace
}  // namespace Engine::Hot
