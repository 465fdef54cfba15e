#include "host/base/global/execution_order.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;

namespace {

struct Stage {
  virtual ~Stage() = default;
};
struct Early : Stage {};
struct Late : Stage {};
struct Plain : Late {};  // its base's mark isn't its own

const Mark earlyMarks[] = {{"CorlaExecutionOrder", "-3"}};
const Mark lateMarks[] = {{"CorlaExecutionRemoveOther", "Test.Early"},
                          {"CorlaExecutionOrder", "5"},
                          {"CorlaExecutionRemoveOther", "Test.Plain"}};

template <class T>
constexpr TypeInfo Describe(std::string_view name, std::span<const Mark> marks) {
  return {.fullName = name, .kind = TypeKind::Class, .marks = marks, .native = &typeid(T)};
}

}  // namespace

template <>
const TypeInfo Described<Stage>::info = Describe<Stage>("Test.Stage", {});
template <>
const TypeInfo Described<Early>::info = Describe<Early>("Test.Early", earlyMarks);
template <>
const TypeInfo Described<Late>::info = Describe<Late>("Test.Late", lateMarks);
template <>
const TypeInfo Described<Plain>::info = Describe<Plain>("Test.Plain", {});

struct ExecutionOrderTest : testing::Test {
  ExecutionOrderTest() { Types::Add(assembly); }
  ~ExecutionOrderTest() override { Types::Remove(assembly); }

  const TypeInfo* types[4] = {&TypeOf<Stage>(), &TypeOf<Early>(), &TypeOf<Late>(), &TypeOf<Plain>()};
  const Assembly assembly{.name = "Test", .fullName = "Test", .types = types};
  std::shared_ptr<Stage> early = std::make_shared<Early>(), early2 = std::make_shared<Early>(),
                         late = std::make_shared<Late>(), late2 = std::make_shared<Late>(),
                         plain = std::make_shared<Plain>();
};

TEST_F(ExecutionOrderTest, SortsByTheMarkOfTheClassItself) {
  EXPECT_THAT(CorlaExecutionOrderUtil::SortItemsByExecutionOrder(std::vector{late, plain, early, late2}),
              ElementsAre(early, late, late2, plain));
}

TEST_F(ExecutionOrderTest, EveryMarkRemovesOneItem) {
  ConsoleLines console;
  EXPECT_THAT(CorlaExecutionOrderUtil::RemoveItemsByAttribute(std::vector{early, late, early2, plain}),
              ElementsAre(late, early2));
  EXPECT_THAT(console.Take(), ElementsAre("Info: removing:Test.Early", "Info: removing:Test.Plain"));
}
