/*
 * Runs a C# console program on input that the host supplies line by line, and reads from the
 * engine's console what it printed.
 */
#include <gmock/gmock.h>

#include "engine/hot/domain.h"
#include "support/console_lines.h"
#include "support/csharp.h"

namespace Engine::Hot {
namespace {

TEST(HotConsole, ReadsTheHostsLinesAndLogsWholeOnes) {
  const std::string assembly = CompileSource(R"(
    using System;
    class Program {
      static void Main() {
        Console.Write(Console.ReadKey().Key);
        Console.Error.WriteLine("between");
        for (string line; (line = Console.ReadLine()) != null;) Console.Write("<" + line + ">");
        Console.Write("\nat the end " + Console.Read());
      }
    })",
                                             "-target:exe");
  ConsoleLines console;
  {
    // The key takes the first letter, so ReadLine gets "es". The first null ends the loop, the
    // second makes Read give -1.
    std::vector<Text> lines{"yes", "", "Zoë", nullptr, nullptr};
    size_t next = 0;
    Domain domain({.input = [&] { return lines.at(next++); }});
    domain.Load(assembly);
    domain.RunMain({});
  }
  EXPECT_THAT(console.Take(), testing::ElementsAre("Error: between", "Info: Y<es><><Zoë>", "Info: at the end -1"));
}

}  // namespace
}  // namespace Engine::Hot
