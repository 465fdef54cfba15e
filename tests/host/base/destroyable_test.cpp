/*
 * Disposes a resource whose release calls Dispose again and then throws. The release must run
 * once, the object counts as destroyed only after it, and the exception goes to the console.
 */
#include "host/base/callbacks/destroyable.h"

#include <gmock/gmock.h>

#include "engine/core/exception.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;

TEST(Destroyable, ReleasesOnceAndCountsAsDestroyedAfterwards) {
  struct Resource : Destroyable {
    void OnDispose() override {
      ++releases;
      // Would recurse without end if Dispose didn't notice the release under way.
      Dispose();
      wasDestroyedInside = Destroyed();
      throw InvalidOperationException("in use");
    }
    int releases = 0;
    bool wasDestroyedInside = false;
  } resource;
  ConsoleLines console;

  EXPECT_FALSE(resource.Destroyed());
  resource.Dispose();
  resource.Dispose();
  EXPECT_EQ(resource.releases, 1);
  EXPECT_FALSE(resource.wasDestroyedInside);
  EXPECT_TRUE(resource.Destroyed());
  EXPECT_THAT(console.Take(), ElementsAre("Exception: in use"));
}
