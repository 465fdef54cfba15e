/*
 * Runs each listed C# file as a test of its own in a fresh World, named after the file, so
 * Collections.cs becomes the test Hold/Collections.
 */
#include "engine/scene/world.h"
#include "support/csharp_checks.h"

namespace Engine {
namespace {

/// The C# files beside this one.
class Extensions : public World, public testing::WithParamInterface<const char*> {};

TEST_P(Extensions, Hold) { RunChecks(std::filesystem::path("tests/host/components/extensions") / GetParam()); }

INSTANTIATE_TEST_SUITE_P(
    Of, Extensions, testing::Values("Collections.cs", "Pictures.cs", "Placement.cs", "SceneObjects.cs", "Values.cs"),
    [](const auto& info) { return std::filesystem::path(info.param).stem().string(); });

}  // namespace
}  // namespace Engine
