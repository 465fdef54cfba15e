#pragma once

#include "engine/hot/guest.h"

/// Runs every public static method of the C# class that a file is named after, each as a check of its own. They are
/// written with `Check.Equal` and its kin, see `tests/engine/hot/checks/Check.cs`.
inline void RunChecks(const std::filesystem::path& file, const std::vector<Engine::Value>& arguments = {}) {
  Guest guest(CompileGuestFiles(file.string() + " tests/engine/hot/checks/Check.cs"));
  const Engine::TypeInfo* checks = guest.GetType(file.stem().string());
  ASSERT_TRUE(checks) << "The file has no class of its own name.";
  int count = 0;
  for (const Engine::MethodInfo& check : checks->methods) {
    if (!check.isStatic || !check.isPublic) continue;
    guest.printed.clear();
    try {
      guest.Invoke(check, {}, arguments);
    } catch (const Engine::Exception& error) {
      guest.printed += error.ToText();
    }
    EXPECT_EQ(guest.printed, "") << check.name;
    ++count;
  }
  EXPECT_GT(count, 0);
}
