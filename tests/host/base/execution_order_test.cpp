/*
 * Sorts and thins out lists of stages by the marks on their classes. The expected order tells that
 * marks aren't inherited and that equals keep their order.
 */
#include "host/base/global/execution_order.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/base/execution_order_fixture.h"
#include "support/console_lines.h"

using namespace ExecutionOrderFixture;
using namespace Lumora::Corla;
using testing::ElementsAre;

struct ExecutionOrderTest : testing::Test {
  std::shared_ptr<Stage> early = std::make_shared<Early>(), early2 = std::make_shared<Early>(),
                         late = std::make_shared<Late>(), late2 = std::make_shared<Late>(),
                         plain = std::make_shared<Plain>();
};

TEST_F(ExecutionOrderTest, SortsByTheMarkOfTheClassItself) {
  // Early has -3 and Late 5. Plain has no mark of its own and goes last; with Late's 5 it would
  // stay between the two.
  EXPECT_THAT(CorlaExecutionOrderUtil::SortItemsByExecutionOrder(std::vector{late, plain, early, late2}),
              ElementsAre(early, late, late2, plain));
}

TEST_F(ExecutionOrderTest, EveryMarkRemovesOneItem) {
  ConsoleLines console;
  // Late names Early and Plain once each, so the first Early goes and `early2` stays.
  EXPECT_THAT(CorlaExecutionOrderUtil::RemoveItemsByAttribute(std::vector{early, late, early2, plain}),
              ElementsAre(late, early2));
  EXPECT_THAT(console.Take(),
              ElementsAre("Info: removing:ExecutionOrderFixture.Early", "Info: removing:ExecutionOrderFixture.Plain"));
}
