/*
 * Checks how downloaded archives are unpacked into a sub-app's folder and how their files are
 * named on disk. Run does what an installation does: it opens the archives together, unpacks them
 * in order into the target and compares the number of files at the end. Outcome turns the finished
 * task into a message, and Names lists what is on disk, so each test compares both. Archives and
 * target share one temporary folder, which is why the archives appear in the lists.
 */
#include "host/subapps/files/archives.h"

#include <gmock/gmock.h>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "host/services/dl/dl.h"
#include "support/make_archive.h"
#include "support/small_disk.h"
#include "support/turns.h"

namespace App::Main {
namespace {

using namespace Engine;
using testing::ElementsAre;

// Null stands for success, so a test can compare success and errors in the same way.
Text Outcome(const Task<>& task) {
  EXPECT_TRUE(RunUntil([&] { return task.IsCompleted(); }));
  return task.Error() ? task.Error()->Message() : nullptr;
}

class UnpackedArchives : public testing::Test {
 public:
  // The paths are taken by value because the coroutine goes on after the call has returned.
  // Opening comes before the first unpacking, so an archive that can't be opened stops the run
  // while the target is still untouched.
  Task<> Run(std::vector<Text> paths, CancelToken token = {}) {
    const auto archives = co_await Archives::Open(paths);
    for (size_t i = 0; i < archives->Count(); ++i) {
      co_await archives->Unpack(i, target, token, [this] { ++reported; });
    }
    co_await CheckFileCount(target, archives->FileCount());
  }
  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (const auto& entry : Files::List(folder.Path(), true)) {
      // The extra one skips the slash behind the folder's path.
      names.emplace_back(entry.path.View().substr(folder.Path().Length() + 1));
    }
    return names;
  }

  TemporaryFolder folder;
  const Text target = folder / "game";
  int reported = 0;
};

TEST_F(UnpackedArchives, ReplaceWhatIsThereAndReportEachFile) {
  MakeArchive(folder / "1", {{"a", "new"}, {"empty/", ""}, {"b/c", "c"}});
  MakeArchive(folder / "2", {{"b/./d..txt", "d"}});
  Files::CreateDirectories(target);
  // Longer than the new content, so leftovers would show if the file were overwritten without
  // being shortened.
  Files::WriteAll(target + "/a", BytesOf("a longer old one"));
  Files::WriteAll(target + "/kept", BytesOf("kept"));
  EXPECT_EQ(Outcome(Run({folder / "1", folder / "2"})), nullptr);
  // The files are a, b/c and b/d..txt. The entry "empty/" creates a folder and isn't reported.
  EXPECT_EQ(reported, 3);
  EXPECT_THAT(Names(), ElementsAre("1", "2", "game", "game/a", "game/b", "game/b/c", "game/b/d..txt", "game/empty",
                                   "game/kept"));
  EXPECT_EQ(ViewOf(Files::ReadAll(target + "/a")), "new");
}

TEST_F(UnpackedArchives, TurnFilesIntoFoldersAndBack) {
  MakeArchive(folder / "1", {{"a/b", "b"}, {"c", "c"}});
  // Here a was a folder and becomes a file, while c was a file and becomes a folder. The old thing
  // has to go first, or the new one can't be created.
  MakeArchive(folder / "2", {{"a", "a"}, {"c/d/e", "e"}});
  EXPECT_EQ(Outcome(Run({folder / "1"})), nullptr);
  EXPECT_EQ(Outcome(Run({folder / "2"})), nullptr);
  EXPECT_THAT(Names(), ElementsAre("1", "2", "game", "game/a", "game/c", "game/c/d", "game/c/d/e"));
}

TEST_F(UnpackedArchives, NeverBringWhatTellsOfInstallations) {
  // At the top of the target these names belong to the installer, however the entry spells them.
  // Deeper down, as in b/.integrity, they are ordinary files. The skipped ones don't count as
  // files either, or the final check would miss three.
  MakeArchive(folder / "1", {{".integrity", "now"},
                             {".//.integrity_bonus", "now"},
                             {"./download_cache.dat", "{}"},
                             {"a", "a"},
                             {"b/.integrity", "b"}});
  EXPECT_EQ(Outcome(Run({folder / "1"})), nullptr);
  EXPECT_THAT(Names(), ElementsAre("1", "game", "game/a", "game/b", "game/b/.integrity"));
}

TEST_F(UnpackedArchives, TellWhetherTheyMayHoldCode) {
  MakeArchive(folder / "pictures", {{"a", "a"}, {"res/hotfix.bundle", "x"}});
  MakeArchive(folder / "code", {{"a", "a"}, {"./hotfix.dll.bytes", "x"}});
  Files::WriteAll(folder / "page", BytesOf("<html>Please log in</html>"));
  // Only hotfix.dll.bytes at the top counts as code, also when written with "./". What can't be
  // read as an archive, such as the page, gets the cautious answer true.
  for (const auto& [name, mayHoldCode] : {std::pair{"pictures", false}, {"code", true}, {"page", true}}) {
    const Task<bool> answer = MayHoldCode(folder / name);
    ASSERT_TRUE(RunUntil([&] { return answer.IsCompleted(); }));
    EXPECT_EQ(answer.Result(), mayHoldCode) << name;
  }
}

TEST_F(UnpackedArchives, TouchNothingWhenOneNameLeadsOut) {
  MakeArchive(folder / "good", {{"a", "a"}});
  // A backslash counts as a separator, and "a/.." is refused because it names the target itself.
  // The good archive comes first and still isn't unpacked.
  for (const char* name : {"../x", "/x", "a/../../x", "..", "a\\..\\x", "a/..", "../x/"}) {
    MakeArchive(folder / "bad", {{name, "x"}});
    EXPECT_THAT(Outcome(Run({folder / "good", folder / "bad"})).String(), testing::HasSubstr("is no name")) << name;
  }
  EXPECT_THAT(Names(), ElementsAre("bad", "good"));
}

TEST_F(UnpackedArchives, AreMissedWhenTheyOverwriteEachOther) {
  MakeArchive(folder / "1", {{"a", "1"}});
  MakeArchive(folder / "2", {{"a", "2"}});
  // The archives hold two files but leave one on disk, so the numbers differ.
  EXPECT_EQ(Outcome(Run({folder / "1", folder / "2"})), "[FileNumberMismatch] 解压后文件数量不匹配");
}

TEST_F(UnpackedArchives, MakeRoomAgainWhenTheyFillTheDisk) {
  MakeArchive(folder / "1", {{"a", "new"}});
  MakeArchive(folder / "2", {{"b", std::string(40'000, 'b')}, {"c", std::string(40'000, 'c')}});
  Files::CreateDirectories(target);
  if (!MountSmallDisk(target)) GTEST_SKIP() << "A disk can't be mounted here.";
  for (const char* name : {"/a", "/segment"}) Files::Open(target + name, Files::Mode::Create, Files::Access::Write);
  EXPECT_THAT(Outcome(Run({folder / "1", folder / "2"})).String(), testing::StartsWith("Disk full"));
  // The file a belongs to an archive and may already be overwritten, so it is removed with what
  // was unpacked. The file segment is in neither archive and stays.
  EXPECT_THAT(Names(), ElementsAre("1", "2", "game", "game/segment"));
}

TEST_F(UnpackedArchives, StopWithTheirToken) {
  MakeArchive(folder / "1", {{"a", "1"}});
  CancelSource source;
  // Cancelled before the run starts, so not a single file may be reported.
  source.Cancel();
  EXPECT_EQ(Outcome(Run({folder / "1"}, source.Token())), "The operation was canceled.");
  EXPECT_EQ(reported, 0);
}

TEST(PathsOfArchives, AreNamesOfTheirOwn) {
  const std::vector<Text> taken{"/t/pack.zip"};
  // The query and fragment go first, even with a slash in them, and then the last part is decoded.
  // An encoded slash separates again, so "..%2F..%2Fetc" leaves only "etc". Without a usable name,
  // or with a zero byte in it, the file is called "archive".
  const std::pair<const char*, const char*> cases[] = {
      {"https://x/main/a%20b.zip?v=1/2#3", "/t/a b.zip"},
      {"https://x/code/pack.zip", "/t/1-pack.zip"},
      {"https://x", "/t/archive"},
      {"https://x/", "/t/archive"},
      {"https://x/..", "/t/archive"},
      {"https://x/..%2F..%2Fetc", "/t/etc"},
      {"https://x/a%00b", "/t/archive"},
  };
  for (const auto& [url, path] : cases) EXPECT_EQ(ArchivePath("/t", url, taken), path) << url;
  // The number starts at how many paths are taken, two here, and rises until the name is free. So
  // the result is 3, though 1-pack.zip would be free.
  EXPECT_EQ(ArchivePath("/t", "https://x/pack.zip", {"/t/pack.zip", "/t/2-pack.zip"}), "/t/3-pack.zip");
}

}  // namespace
}  // namespace App::Main
