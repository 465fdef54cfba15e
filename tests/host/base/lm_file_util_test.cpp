/*
 * Runs helpers that copy, move, merge, delete, list and hash files on a real temporary folder.
 * Write fills each file with its own path, and Tree lists what is there with its contents, so
 * "b/1=a/1" means that b/1 now holds what began as a/1. Tests build a small tree, apply operations
 * in order and compare the outcome. Some failures throw and others are merely logged, so the
 * captured console is checked as well.
 */
#include "host/base/files/lm_file_util.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "engine/files/io_exception.h"
#include "engine/files/temporary_folder.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;

namespace {

struct LMFileUtilTest : testing::Test {
  /// "a/x.txt=1": everything in the folder, with what the files hold.
  std::vector<std::string> Tree() {
    std::vector<std::string> tree;
    for (const Files::Entry& entry : Files::List(folder.Path(), true)) {
      // Cuts off the folder's path and the slash after it, so expectations do not depend on where
      // the folder lies.
      std::string place(entry.path.View().substr(folder.Path().Length() + 1));
      tree.push_back(entry.isDirectory ? place + "/" : place + "=" + LMFileUtil::ReadAllText(entry.path));
    }
    return tree;
  }
  void Write(std::initializer_list<std::string_view> files) {
    // No folders are created beforehand; WriteAllText has to make the missing parents.
    for (std::string_view file : files) LMFileUtil::WriteAllText(folder / file, file);
  }

  ConsoleLines console;
  TemporaryFolder folder;
};

}  // namespace

TEST_F(LMFileUtilTest, CopiesAFolderWithoutWhatTheFiltersRefuse) {
  Write({"a/1.txt", "a/1.txt.meta", "a/b/2.png", "a/c/3.meta", "a/d.meta/4.txt", "a/.svn/5.txt"});
  // Without a filter of its own, a copy leaves out .meta files, folders named like them and .svn.
  // The folder c held nothing else, so it isn't created at all.
  LMFileUtil::Copy(folder / "a", folder / "all", true);
  LMFileUtil::CopyDirectory(folder / "a", folder / "pictures", LMFileUtil::HasExtension({".png"}));
  // A null file filter takes everything, which is why 1.txt.meta arrives here. The second filter
  // decides about subfolders, and this one refuses them all.
  LMFileUtil::CopyDirectory(folder / "a", folder / "flat", nullptr, [](const Text&) { return false; });
  LMFileUtil::DeleteDirectory(folder / "a", true);
  EXPECT_THAT(
      Tree(), ElementsAre("all/", "all/1.txt=a/1.txt", "all/b/", "all/b/2.png=a/b/2.png", "flat/", "flat/1.txt=a/1.txt",
                          "flat/1.txt.meta=a/1.txt.meta", "pictures/", "pictures/b/", "pictures/b/2.png=a/b/2.png"));
}

TEST_F(LMFileUtilTest, MovingReplacesAFolderAndMergingFillsIt) {
  Write({"a/1", "a/sub/2", "b/1", "b/old", "c/1", "c/old"});
  // Without overwriting, c/1 keeps its content and only sub/2 is added. This has to come before
  // the move, which takes a away.
  LMFileUtil::RecursiveCopy(folder / "a/", folder / "c", false);
  LMFileUtil::Move(folder / "a", folder / "b");
  EXPECT_THAT(Tree(), ElementsAre("b/", "b/1=a/1", "b/sub/", "b/sub/2=a/sub/2", "c/", "c/1=c/1", "c/old=c/old",
                                  "c/sub/", "c/sub/2=a/sub/2"));
  // Overwriting replaces c/1 this time. The files leave b, but its emptied folders stay.
  LMFileUtil::RecursiveMove(folder / "b", folder / "c", true);
  EXPECT_THAT(Tree(), ElementsAre("b/", "b/sub/", "c/", "c/1=a/1", "c/old=c/old", "c/sub/", "c/sub/2=a/sub/2"));
}

TEST_F(LMFileUtilTest, CopiesAFolderIntoTheOneAroundIt) {
  Write({"a/x", "a/a/x", "a/a/a/x"});
  // Some targets are sources too. a/a/x must reach a/x before a/a/a/x is written over it; in the
  // other order a/x would end up with the content of the deepest file.
  LMFileUtil::RecursiveCopy(folder / "a/a", folder / "a", true);
  EXPECT_THAT(Tree(), ElementsAre("a/", "a/a/", "a/a/a/", "a/a/a/x=a/a/a/x", "a/a/x=a/a/a/x", "a/x=a/a/x"));
}

TEST_F(LMFileUtilTest, NothingIsLostOnTheWayToItself) {
  Write({"a/1", "a/sub/2"});
  const auto before = Tree();
  // The second path names the same folder in another spelling, so comparing the strings is not
  // enough to notice it.
  const Text a = folder / "a", same = folder / "./a/sub/..", inside = folder / "a/sub/deeper";
  LMFileUtil::Move(a, same);
  LMFileUtil::Copy(a, same, true);
  LMFileUtil::RecursiveCopy(a, same, true);
  LMFileUtil::RecursiveMove(a, same, true);
  EXPECT_THROW(LMFileUtil::Move(a, inside), IOException);
  EXPECT_THROW(LMFileUtil::Copy(a, inside, true), IOException);
  EXPECT_THROW(LMFileUtil::RecursiveCopy(a, inside, true), IOException);
  EXPECT_THROW(LMFileUtil::RecursiveMove(a, inside, true), IOException);
  // Moving replaces the target, and here the target contains the source, so going ahead would
  // delete what is to be moved.
  EXPECT_THROW(LMFileUtil::Move(folder / "a/sub", a), IOException);
  EXPECT_EQ(Tree(), before);
}

TEST_F(LMFileUtilTest, SaysWhatIsMissing) {
  const Text none = folder / "none", other = folder / "other";
  LMFileUtil::Move(none, other);
  LMFileUtil::Copy(none, other, true);
  LMFileUtil::CopyFile(none, other, true);
  LMFileUtil::CopyDirectory(none, other);
  EXPECT_THAT(console.Take(), ElementsAre("Error: 找不到源文件(夹):" + none, "Error: 找不到源文件(夹):" + none,
                                          "Error: !IsFileExists(" + none + ")", "Error: " + none + " 文件不存在！"));
  // From here on a missing path counts as normal: nothing is logged, and the getters answer with
  // an empty text, 0, null or no value.
  LMFileUtil::RecursiveCopy(none, other, true);
  LMFileUtil::DeleteFile(none);
  LMFileUtil::DeleteDirectory(none);
  EXPECT_FALSE(LMFileUtil::DeleteFileOrDirectory(none));
  EXPECT_EQ(LMFileUtil::LoadTextFile(none), "");
  EXPECT_EQ(LMFileUtil::GetFileSize(none), 0);
  EXPECT_EQ(LMFileUtil::GetMD5HashFromFile(none), nullptr);
  EXPECT_EQ(LMFileUtil::GetFilesName(none), std::nullopt);
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(LMFileUtilTest, WritingFailsOnTheConsoleOnly) {
  Write({"file"});
  LMFileUtil::WriteAllText("", "text");
  EXPECT_THAT(console.Take(), IsEmpty());
  // "file" is a file, so no folder can be made in its place. The failure is logged and not thrown,
  // and the caller gets no sign of it.
  LMFileUtil::WriteAllText(folder / "file/below", "text");
  EXPECT_THAT(console.Take(), ElementsAre(testing::StartsWith("Exception: ")));
}

TEST_F(LMFileUtilTest, ListsAndCleansOneFolder) {
  Write({"a/1.txt", "a/2.TXT", "a/3.", "a/sub/4.txt"});
  EXPECT_THAT(LMFileUtil::GetFilesName(folder / "a"), Optional(ElementsAre("1.txt", "2.TXT", "3.")));
  // Extensions are compared with their letter case, so 2.TXT is not among the results.
  EXPECT_THAT(LMFileUtil::GetFiles(folder / "a", LMFileUtil::HasExtension({".txt"})),
              Optional(ElementsAre(folder / "a/1.txt")));
  // "3." has nothing after its dot, so there is no extension to remove and the dot stays.
  EXPECT_THAT(LMFileUtil::GetFilesNameWithoutExtension(folder / "a"), Optional(ElementsAre("1", "2", "3.")));
  EXPECT_THAT(LMFileUtil::GetDirectoriesName(folder / "a"), Optional(ElementsAre("sub")));
  // A dot in a folder's name must not be taken for the start of an extension.
  EXPECT_EQ(LMFileUtil::GetFullPathWithoutExtension("/v1.2/name"), "/v1.2/name");

  EXPECT_THROW(LMFileUtil::CopyFile(folder / "a/1.txt", folder / "a/3.", false), IOException);
  // Without the second argument only an empty folder can be deleted. That is why the same call
  // succeeds after the cleaning below.
  EXPECT_THROW(LMFileUtil::DeleteDirectory(folder / "a"), IOException);
  LMFileUtil::CreateOrCleanDirectory(folder / "a");
  EXPECT_THAT(Tree(), ElementsAre("a/"));
  LMFileUtil::DeleteDirectory(folder / "a");
  EXPECT_THAT(Tree(), IsEmpty());
}

TEST_F(LMFileUtilTest, HashesInUpperCase) {
  LMFileUtil::WriteAllText(folder / "file", "abc");
  // The digest equals that of the bare text, so WriteAllText may not add a byte order mark or a
  // line end.
  EXPECT_EQ(LMFileUtil::GetMD5HashFromFile(folder / "file"), "900150983CD24FB0D6963F7D28E17F72");
  EXPECT_EQ(LMFileUtil::GetMD5Hash("abc"), "900150983CD24FB0D6963F7D28E17F72");
  EXPECT_EQ(LMFileUtil::GetMD5Hash(BytesOf("")), "D41D8CD98F00B204E9800998ECF8427E");
}
