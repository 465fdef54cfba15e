/*
 * Compiles C# sources and runs them as parameterised tests in three ways: classes of checks that
 * must neither print nor throw, programs whose output must match a script or a text, and generated
 * programs that must print "done". The first two lists of sources are read from folders while the
 * tests are registered, by paths relative to the working directory. In each way the domain's
 * output callback appends to a string, which has to outlive the domain.
 */
#include "support/csharp.h"

#include <filesystem>

#include <gtest/gtest.h>

#include "engine/hot/domain.h"
#include "engine/hot/runtime.h"

/// The tests that are written in C#. Each file is compiled afresh and runs in a domain of its own.
namespace Engine::Hot {
namespace {

namespace fs = std::filesystem;

const fs::path kHere = "tests/engine/hot";

// Leaves out Check.cs because it is compiled into the assembly of every check instead. A directory
// is listed in no defined order, so sorting keeps the order of the tests stable.
std::vector<fs::path> SourcesIn(const fs::path& folder) {
  std::vector<fs::path> found;
  for (const auto& entry : fs::directory_iterator(kHere / folder)) {
    if (entry.path().extension() == ".cs" && entry.path().stem() != "Check") found.push_back(entry.path());
  }
  std::ranges::sort(found);
  return found;
}

class CSharp : public testing::TestWithParam<fs::path> {
 protected:
  /// Under stress a missing barrier or a pointer that the heap can't see becomes an error at once.
  Options Printing(bool stressesHeap) {
    // The callback holds the fixture itself, so the domain must not outlive the test.
    return {.stressesHeap = stressesHeap, .output = [this](std::string_view text) { printed += text; }};
  }
  std::string printed;
};

std::string Stem(const testing::TestParamInfo<fs::path>& info) { return info.param.stem(); }

class Checks : public CSharp {
 protected:
  void RunAll(const std::string& assembly, bool stressesHeap);
};

void Checks::RunAll(const std::string& assembly, bool stressesHeap) {
  SCOPED_TRACE(stressesHeap ? "under stress" : "at ease");
  Domain domain(Printing(stressesHeap));
  domain.Load(assembly);
  Runtime& runtime = domain.Inside();
  // The class is found by the file's stem, so each file of checks needs a class of the same name.
  const Cil::TypeDef* checks = runtime.loader->Guest()->Find(GetParam().stem().string());
  ASSERT_TRUE(checks) << "The file has no class of its own name.";
  for (const Cil::MethodDef& check : checks->methods) {
    // Helpers in a check class stay out of the run by being instance methods or not public.
    if (!check.isStatic || check.access != Cil::Access::Public) continue;
    printed.clear();
    try {
      Visit(
          runtime, [&](Thread& thread) { Invoke(thread, runtime.loader->Of(*checks, Origin::Guest).MethodOf(check)); });
    } catch (const Exception& error) {
      // An error's text joins what the check printed, so the one expectation below reports both
      // kinds of failure.
      printed += error.ToText();
    }
    EXPECT_TRUE(printed.empty()) << check.name << ":\n" << printed;
  }
}

TEST_P(Checks, Hold) {
  const std::string assembly = CompileFiles(fmt::format(
      "-target:library -r:System.Numerics {} {}", GetParam().string(), (kHere / "checks/Check.cs").string()));
  RunAll(assembly, false);
  // A failure at ease would only be repeated under stress, so the second run is left out then.
  if (!HasFailure()) RunAll(assembly, true);
}

INSTANTIATE_TEST_SUITE_P(Of, Checks, testing::ValuesIn(SourcesIn("checks")), Stem);

class Programs : public CSharp {};

/// The twin is the same computation in Python, or the text itself where that is common knowledge.
TEST_P(Programs, PrintWhatTheirTwinsDo) {
  const fs::path script = fs::path(GetParam()).replace_extension(".py");
  const fs::path text = fs::path(GetParam()).replace_extension(".txt");
  const std::string expected =
      OutputOf(fs::exists(script) ? "/usr/bin/python3 " + script.string() : "cat " + text.string());
  // The compiler writes other code when it optimises.
  for (const auto& [option, stressesHeap] : {std::pair("-optimize+", false), std::pair("-optimize-", true)}) {
    printed.clear();
    Options options = Printing(stressesHeap);
    options.isConsoleProgram = true;
    Domain domain(options);
    domain.Load(CompileFiles(fmt::format("{} -r:System.Numerics {}", option, GetParam().string())));
    EXPECT_EQ(domain.RunMain({}), 0) << option;
    EXPECT_EQ(printed, expected) << option;
  }
}

INSTANTIATE_TEST_SUITE_P(Of, Programs, testing::ValuesIn(SourcesIn("programs")), Stem);

class RandomPrograms : public testing::TestWithParam<int> {};

TEST_P(RandomPrograms, DoWhatTheirGeneratorWorkedOut) {
  // The test's parameter is the seed given to the generator. The flag -B keeps Python from writing
  // bytecode files beside the script.
  const std::string source =
      OutputOf(fmt::format("/usr/bin/python3 -B {} {}", (kHere / "generator/random_program.py").string(), GetParam()));
  // Of the seeds 1 to 4, the even ones run unoptimised under stress and the odd ones optimised at
  // ease.
  const bool isEven = GetParam() % 2 == 0;
  std::string printed;
  Domain domain({.stressesHeap = isEven, .output = [&](std::string_view text) { printed += text; }});
  domain.Load(CompileSource(source, isEven ? "-optimize-" : "-optimize+"));
  domain.RunMain({});
  EXPECT_EQ(printed, "done");
}

/// For a longer search, widen the range.
INSTANTIATE_TEST_SUITE_P(FromSeed, RandomPrograms, testing::Range(1, 5));

}  // namespace
}  // namespace Engine::Hot
