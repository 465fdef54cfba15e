/*
 * Treats the app's package as a folder that can only be read. Lookups, reading, hashing and
 * listing go through the same FiDi calls as for the disk, while changes are refused with a
 * message. The fixture installs a package whose files lie under assets/, the part reached through
 * App::StreamingAssetsPath(), and the last tests copy from there to the data folder.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/services/fidi_fixture.h"
#include "support/console_log.h"

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::SearchOption;
using testing::ElementsAre;

struct FiDiPackageTest : FiDiTest {
  FiDiPackageTest() {
    // The two large files lie on either side of the warning limit: 1 << 20 is 1048576 bytes, and
    // the other has one byte more.
    app.Install("base.apk", {{"assets/a.txt", "abc"},
                             {"assets/sub/b#1.txt", "b"},
                             {"assets/sub/deep/c.txt", "c"},
                             {"assets/mebibyte", std::string(1 << 20, 'x')},
                             {"assets/larger", std::string((1 << 20) + 1, 'x')}});
    console.Take();
  }
  Text In(const char* name) const { return App::StreamingAssetsPath() + "/" + name; }
};

TEST_F(FiDiPackageTest, IsAFolderLikeAnyOther) {
  EXPECT_TRUE(FiDi::Exists(In("a.txt")).IsFile());
  EXPECT_TRUE(FiDi::Exists(In("sub")).IsDirectory());
  EXPECT_TRUE(FiDi::Exists(App::StreamingAssetsPath()).IsDirectory());
  EXPECT_FALSE(FiDi::Exists(In("none")));
  EXPECT_EQ(FiDi::ReadAllText("a.txt", FiDi::PathType::StreamingAssets), "abc");
  EXPECT_EQ(Finish(FiDi::ReadAllTextAsync(In("a.txt"))), "abc");
  EXPECT_EQ(FiDi::GetFileSize(In("a.txt")), 3);
  // This is the MD5 of "abc" in upper-case hex; MD5 is what GetHash uses when no kind is given.
  EXPECT_EQ(FiDi::GetHash(In("a.txt")), "900150983CD24FB0D6963F7D28E17F72");
  EXPECT_THAT(ListOf(FiDi::GetFiles(In("sub"), "*.txt", SearchOption::AllDirectories)),
              ElementsAre(In("sub/b#1.txt"), In("sub/deep/c.txt")));
  EXPECT_THAT(ListOf(FiDi::GetFiles(App::StreamingAssetsPath(), "*.txt")), ElementsAre(In("a.txt")));
  EXPECT_THAT(ListOf(FiDi::GetDirectories(App::StreamingAssetsPath())), ElementsAre(In("sub")));
  EXPECT_EQ(FiDi::GetDirectories(In("none")).Length(), 0u);
}

TEST_F(FiDiPackageTest, CantBeChanged) {
  const std::string readOnly = "StreamingAssets文件夹是只读的";
  // The refusal comes before any look at the files: "none" isn't in the package and At("a") was
  // never made, yet the message speaks of the read-only folder. Move is refused in both
  // directions, since it would also take away its source.
  const std::pair<std::function<void()>, std::string> cases[] = {
      {[&] { FiDi::Delete(In("none")); }, readOnly},
      {[&] { Finish(FiDi::DeleteAsync(In("a.txt"))); }, readOnly},
      {[&] { FiDi::Create(In("new")); }, readOnly},
      {[&] { FiDi::CreateDirectory(In("new")); }, readOnly},
      {[&] { FiDi::Move(In("a.txt"), At("a")); }, readOnly},
      {[&] { FiDi::Move(At("a"), In("a")); }, readOnly},
      {[&] { Finish(FiDi::CopyAsync(At("a"), In("a"))); }, readOnly},
      {[&] { FiDi::Open(In("new")); }, "StreamingAssets文件夹是只读的, 无法创建新文件"},
      {[&] { FiDi::WriteAllText(In("a.txt"), "x"); }, "StreamingAssets文件夹是只读的，FileMode只允许为Open"},
      {[&] { provider->Open(In("a.txt"), Files::Mode::Existing, Files::Access::ReadWrite); },
       "StreamingAssets文件夹是只读的，FileAccess只允许为Read"},
      {[&] { FiDi::Open(In("sub")); }, "只允许打开文件流，文件夹无法执行此操作"},
  };
  for (const auto& [change, message] : cases) {
    // Matching on the base type is enough, because the message begins with the name of the exact
    // exception.
    EXPECT_THAT(change, testing::ThrowsMessage<Exception>("System.NotSupportedException: " + message));
  }
}

TEST_F(FiDiPackageTest, WarnsOfLargeFilesInMemory) {
  ConsoleLog::Register();
  FiDi::Open(In("mebibyte"));
  EXPECT_THAT(console.Take(), ElementsAre());
  FiDi::Open(In("larger"));
  EXPECT_THAT(
      console.Take(),
      ElementsAre("Warning: 直接打开StreamingAssets文件会使得该文件全部加载进内存，若该文件过大则会引起内存激增\n"
                  "path: larger"));
}

TEST_F(FiDiPackageTest, IsCopiedWithoutTheMainLoop) {
  // The target doesn't exist, so the folder becomes it: sub/b#1.txt turns into copy/b#1.txt.
  // Nothing turns the main thread here, so the blocking copy must not wait for it.
  FiDi::Copy(In("sub/"), At("copy"));
  EXPECT_EQ(FiDi::ReadAllText(At("copy/b#1.txt")), "b");
  EXPECT_EQ(FiDi::ReadAllText(At("copy/deep/c.txt")), "c");
  // Now copy is an existing folder, so the file goes into it under its own name.
  FiDi::Copy(In("a.txt"), At("copy"));
  EXPECT_EQ(FiDi::ReadAllText(At("copy/a.txt")), "abc");
  EXPECT_THAT(console.Take(), ElementsAre());
}

TEST_F(FiDiPackageTest, CopyTaskCarriesItsFailure) {
  Finish(FiDi::CopyAsync(App::StreamingAssetsPath(), At("all")));
  EXPECT_EQ(FiDi::GetFiles(At("all"), "*", SearchOption::AllDirectories).Length(), 5u);
  // A failed copy must leave the file already at the target as it was.
  EXPECT_THROW(Finish(FiDi::CopyAsync(In("none"), At("all/a.txt"))), FileNotFoundException);
  EXPECT_EQ(FiDi::ReadAllText(At("all/a.txt")), "abc");

  // Since copy exists by now, the package folder goes in as copy/assets, where a folder stands in
  // the place of the file a.txt.
  FiDi::CreateDirectory(At("copy/assets/a.txt"));  // in the way
  EXPECT_THROW(Finish(FiDi::CopyAsync(App::StreamingAssetsPath() + "/", At("copy"))), IOException);
}
