/*
 * Checks how a demangled C++ function name is cut down to namespaces and class joined by dots, a
 * colon, the method and its parameters.
 */
#include "engine/core/frame_name.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

TEST(FrameName, IsNamespaceClassAndMethod) {
  // Return types, template arguments and a closing const fall away, so std::pair<int, int> is just
  // std.pair. The < and () of an operator belong to its name and mustn't be counted as brackets.
  // The last name breaks off inside its brackets and still has to give a result.
  const std::pair<const char*, const char*> cases[] = {
      {"main", "main ()"},
      {"Zoo::Keeper::Feed(Zoo::Lion const&, int) const", "Zoo.Keeper:Feed (Zoo.Lion const&, int)"},
      {"Zoo::(anonymous namespace)::Name[abi:cxx11](void (*)(int))", "Zoo:Name (void (*)(int))"},
      {"std::vector<int, std::allocator<int> > Zoo::Cage<void (int)>::All<Zoo::Lion>(std::pair<int, int>)",
       "Zoo.Cage:All (std.pair)"},
      {"decltype(auto) Zoo::Call<int>(int)", "Zoo:Call (int)"},
      {"Zoo::Cage::operator()(int)", "Zoo.Cage:operator() (int)"},
      {"bool Zoo::operator< <int>(int)", "Zoo:operator< (int)"},
      {"Zoo::Cage::operator bool() const", "Zoo.Cage:operator bool ()"},
      {"Zoo::Open(int)::$_0::operator()() const", "Zoo:Open (int) [inner]"},
      {"Zoo::Load(Engine::Text) [clone .resume]", "Zoo:Load (Engine.Text)"},
      {"Zoo::Broken<(", "Zoo:Broken ()"},
  };
  for (auto [demangled, name] : cases) EXPECT_EQ(FrameName(demangled), name);
}

}  // namespace
}  // namespace Engine
