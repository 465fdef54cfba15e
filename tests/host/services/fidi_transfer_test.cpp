/*
 * Checks copying and moving by looking at the whole data folder afterwards. Make writes files that
 * hold their own first path, and Tree lists them as place=content, so "to/from/a=old" tells where
 * a file is now and which one it was. A source goes into an existing folder under its own name,
 * while a missing target becomes the copy itself.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/services/fidi_fixture.h"

using namespace Engine;
using namespace Pivra;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

/// A small tree whose files hold their own names.
struct FiDiTransferTest : FiDiTest {
  FiDiTransferTest() { Make({"from/a", "from/sub/b", "old"}); }
  void Make(std::initializer_list<const char*> names) {
    // Written as bytes because WriteAllText would add a line end, which would show up in Tree.
    for (const char* name : names) FiDi::WriteAllBytes(At(name), BytesOf(name));
  }
  /// All files below the data folder, as "place=content".
  std::vector<std::string> Tree() const {
    std::vector<std::string> tree;
    // One more than the root's length, to drop the slash after it too.
    const size_t root = App::PersistentDataPath().Length() + 1;
    for (const Files::Entry& entry : Files::List(App::PersistentDataPath(), true)) {
      if (!entry.isDirectory) tree.push_back(entry.path.String().substr(root) + "=" + FiDi::ReadAllText(entry.path));
    }
    return tree;
  }
};

TEST_F(FiDiTransferTest, CopiesFilesAndTrees) {
  // Three kinds of target: an existing folder, a path whose parent is missing, and an existing
  // file, which is replaced.
  FiDi::Copy(At("old"), At("from/sub"));
  FiDi::Copy(At("from/a"), At("new/a"));
  FiDi::Copy(At("from/a"), At("old"));
  // t is missing, so from/ becomes t; new exists by now, so from/sub/ arrives as new/sub. The
  // closing slash changes nothing.
  Finish(FiDi::CopyAsync(At("from/"), At("t")));
  Finish(FiDi::CopyAsync(At("from/sub/"), At("new")));
  EXPECT_THAT(Tree(), ElementsAre("from/a=from/a", "from/sub/b=from/sub/b", "from/sub/old=old", "new/a=from/a",
                                  "new/sub/b=from/sub/b", "new/sub/old=old", "old=from/a", "t/a=from/a",
                                  "t/sub/b=from/sub/b", "t/sub/old=old"));
  EXPECT_THAT(console.Take(), SizeIs(0));
}

TEST_F(FiDiTransferTest, MovesFilesAndTrees) {
  FiDi::Move(At("old"), At("from/a"));
  FiDi::CreateDirectory(At("to"));
  Finish(FiDi::MoveAsync(At("from"), At("to")));
  EXPECT_THAT(Tree(), ElementsAre("to/from/a=old", "to/from/sub/b=from/sub/b"));
  EXPECT_FALSE(FiDi::Exists(At("from")));
}

TEST_F(FiDiTransferTest, FailuresChangeNoFile) {
  const auto before = Tree();
  // A missing source on disk is only printed, by the blocking copy and the task alike, while Move
  // throws.
  FiDi::Copy(At("none"), At("old"));
  Finish(FiDi::CopyAsync(At("none"), At("old")));
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("Could not find file"), HasSubstr("Could not find file")));

  FiDi::Copy(At("from"), At("old"));
  EXPECT_THAT(console.Take(), ElementsAre("Exception: 无法将文件夹拷贝至文件"));
  // What the blocking Copy prints, the task carries as an exception.
  EXPECT_THROW(Finish(FiDi::CopyAsync(At("from"), At("old"))), NotSupportedException);
  EXPECT_THROW(FiDi::Move(At("from"), At("old")), NotSupportedException);
  EXPECT_THROW(FiDi::Move(At("none"), At("old")), FileNotFoundException);
  EXPECT_THROW(Finish(FiDi::MoveAsync(At("none"), At("old"))), FileNotFoundException);
  EXPECT_EQ(Tree(), before);
}

TEST_F(FiDiTransferTest, NeighboursOfTheSourceStay) {
  Make({"old.temp"});
  FiDi::Copy(At("old"), At("from/a"));
  EXPECT_EQ(FiDi::ReadAllText(At("old.temp")), "old.temp");
}

TEST_F(FiDiTransferTest, OneFailingFileDoesntStopTheOthers) {
  FiDi::CreateDirectory(At("to/from/a"));  // where a file should go
  EXPECT_THROW(Finish(FiDi::CopyAsync(At("from"), At("to"))), IOException);
  EXPECT_THAT(Tree(), ElementsAre("from/a=from/a", "from/sub/b=from/sub/b", "old=old", "to/from/sub/b=from/sub/b"));
  EXPECT_THROW(FiDi::Move(At("from"), At("to")), IOException);
  // from/sub/b has moved over the copy made above and left the source; from/a couldn't go, so it
  // stays.
  EXPECT_THAT(Tree(), ElementsAre("from/a=from/a", "old=old", "to/from/sub/b=from/sub/b"));
}

TEST_F(FiDiTransferTest, NothingIsLostOnTheWayToItself) {
  const auto before = Tree();
  FiDi::Copy(At("old"), App::PersistentDataPath());
  // The same file by another spelling; it must not be removed as an old target.
  FiDi::Move(At("old"), At("from/../old"));
  FiDi::Move(At("from"), App::PersistentDataPath());
  EXPECT_EQ(Tree(), before);
  EXPECT_THROW(FiDi::Move(At("from"), At("from/sub")), IOException);
  EXPECT_EQ(Tree(), before);

  // The second round shows that the target from/from isn't copied along, or there would be a
  // from/from/from.
  for (int i = 0; i < 2; ++i) FiDi::Copy(At("from"), At("from"));
  EXPECT_THAT(Tree(), ElementsAre("from/a=from/a", "from/from/a=from/a", "from/from/sub/b=from/sub/b",
                                  "from/sub/b=from/sub/b", "old=old"));
  // This would land on from, the very folder that holds the source, so it is refused and the five
  // files stay.
  EXPECT_THROW(FiDi::Move(At("from/from"), App::PersistentDataPath()), IOException);
  EXPECT_THAT(Tree(), SizeIs(5));
}
