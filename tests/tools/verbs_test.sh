#!/usr/bin/env bash
# Tries ./nimbra on a small project with two folders of tests, where things go wrong.
set -euo pipefail

folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
root=$PWD
project="$folder/with blank"
mkdir -p "$project"/{tools,src/zoo/fish/carps,tests/zoo/{birds,fish,gate}}
cp nimbra "$project"
cd "$project"
touch tools/packages.txt
cat >CMakePresets.json <<'END'
{ "version": 6,
  "configurePresets": [
    { "name": "dev", "generator": "Ninja", "binaryDir": "${sourceDir}/build/dev",
      "cacheVariables": { "CMAKE_CXX_COMPILER": "clang++-19", "CMAKE_CXX_STANDARD": "20" } }] }
END
cat >CMakeLists.txt <<END
cmake_minimum_required(VERSION 3.25)
project(Zoo LANGUAGES CXX)
enable_testing()
option(NIMBRA_BENCH "As in the real one")
find_package(GTest REQUIRED)
file(GLOB main "$root/tests/main/*.cpp")
function(nimbra_test name)
  add_executable(\${name}_test test.cpp \${CMAKE_SOURCE_DIR}/tests/types.cpp \${main} "$root/src/engine/core/program_thread.cpp")
  target_include_directories(\${name}_test PRIVATE "$root/src" "$root/tests")
  target_link_libraries(\${name}_test GTest::gtest)
  add_test(NAME \${name} COMMAND \${name}_test)
endfunction()
add_subdirectory(tests/zoo/birds)
add_subdirectory(tests/zoo/fish)
add_subdirectory(tests/zoo/gate)
END
echo 'nimbra_test(feathers)' >tests/zoo/birds/CMakeLists.txt
echo 'nimbra_test(gills)' >tests/zoo/fish/CMakeLists.txt
cat >tests/zoo/gate/CMakeLists.txt <<'END'
add_test(NAME opens COMMAND true)
add_test(NAME creaks COMMAND echo eek)
set_tests_properties(creaks PROPERTIES PASS_REGULAR_EXPRESSION eek)
END
cat >tests/types.cpp <<'END'
#include "engine/core/types.h"
const Engine::TypeInfo* Engine::Types::Find(std::string_view) { return nullptr; }  // a zoo has no table of types
END
cat >tests/zoo/birds/test.cpp <<'END'
#include <gtest/gtest.h>
TEST(Birds, Sing) {}
TEST(Birds, Talk) { FAIL(); }
TEST(Birds, Swim) { FAIL(); }
TEST(Birds, Leave) { std::exit(0); }
END
cat >tests/zoo/fish/test.cpp <<'END'
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
TEST(Fish, Swim) {}
TEST(Fish, Jump) { std::ofstream(std::filesystem::temp_directory_path() / "splash") << "water"; }
TEST(Fish, Sleep) { GTEST_SKIP(); }
END

# expect <text> <arguments>...: ./nimbra says that somewhere.
expect() {
  local said
  said=$(./nimbra "${@:2}" 2>&1) || true
  [[ $said == *"$1"* ]] || { printf './nimbra %s should say "%s", but says:\n%s\n' "${*:2}" "$1" "$said" && exit 1; }
}

# A folder may be named as in src, and a second call waits for the first one.
expect "2 passed, 0 failed" test src/zoo/fish/ &
expect "1 passed, 3 failed" test zoo/birds
wait $!
expect "5 passed, 3 failed" test zoo
expect "5 passed, 3 failed" test
expect "2 passed, 0 failed" test zoo/gate
expect "2 passed, 0 failed" test gills
expect "2 passed, 0 failed" test src/zoo/fish/carps
export TMPDIR=$folder/temporary && mkdir "$TMPDIR"
expect "1 passed, 0 failed" test zoo/fish Jump
rmdir "$TMPDIR" && unset TMPDIR  # the tests have left nothing
expect "0 passed, 0 failed, 1 skipped" test zoo/fish Sleep
expect "0 passed, 1 failed" test zoo/birds Leave
expect "no tests called 'cage'" test cage
expect "no './nimbra tset'" tset
expect "no case called 'Fly'" test zoo/fish Fly
expect "1 passed, 0 failed" test zoo opens
expect "no case called 'closes'" test zoo/gate closes

# A mistake is told without the command that found it.
echo 'int legs = "two";' >>tests/zoo/birds/test.cpp
expect "error: cannot initialize" test zoo/birds
[[ $(./nimbra test zoo/birds 2>&1) != *clang++* ]] || { echo "./nimbra shows the compiler's command." && exit 1; }

echo "nonsense" >build/dev/build.ninja
expect "ninja: error" test zoo/fish
