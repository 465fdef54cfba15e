/*
 * Checks that work on one folder is done one after another while other folders aren't held up.
 * Work takes the lock, notes its name and keeps the lock until the test ends it.
 */
#include "host/subapps/files/folder_lock.h"

#include <gmock/gmock.h>

#include "support/turns.h"

namespace App::Main {
namespace {

using namespace Engine;
using testing::ElementsAre;

class FolderLocks : public testing::Test {
 public:
  /// Holds the folder until `end` is called for it.
  Task<> Work(std::string name, Text folder, CancelToken token = {}) {
    // The lock lives in the coroutine and is given back when that ends.
    const auto lock = co_await FolderLock::Take(folder, token);
    told.push_back(name);
    co_await ends[name].Get();
  }
  std::map<std::string, TaskSource<>> ends;
  std::vector<std::string> told;
};

TEST_F(FolderLocks, ComeInOrderAndOnlyForTheSameFolder) {
  CancelSource source;
  const Task<> first = Work("first", "/x/a");
  const Task<> impatient = Work("impatient", "/x/a", source.Token());
  // Another spelling of /x/a, so it has to wait for the first.
  const Task<> second = Work("second", "/x/b/../a/");
  const Task<> elsewhere = Work("elsewhere", "/x/b");
  source.Cancel();
  EXPECT_TRUE(impatient.IsCompleted());
  EXPECT_THAT(told, ElementsAre("first", "elsewhere"));
  for (auto& [name, end] : ends) end.SetResult();
  // Not in the map before this, since second hasn't got the lock yet. Set ahead, it lets second
  // end as soon as its turn comes.
  ends["second"].SetResult();
  EXPECT_TRUE(RunUntil([&] { return second.IsCompleted(); }));
  EXPECT_THAT(told, ElementsAre("first", "elsewhere", "second"));

  RunFor(0.01);
  const Task<> later = Work("later", "/x/a");
  EXPECT_EQ(told.back(), "later");
  ends["later"].SetResult();
}

}  // namespace
}  // namespace App::Main
