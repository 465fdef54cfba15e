/*
 * Runs the file operations on real files in a temporary folder. The fixture writes, reads and
 * lists below that folder, and many tests end by comparing the whole listing, so a forgotten
 * temporary file fails them as surely as wrong content. The program also defines renameat2 itself,
 * so that one flag can make the system look like one that doesn't know the newer kinds of
 * renaming. Tests that need a full disk mount a small one and are skipped where that isn't
 * allowed.
 */
#include "engine/files/files.h"

#include <cerrno>
#include <cstdio>
#include <thread>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "engine/files/atomic_file.h"
#include "engine/files/temporary_folder.h"
#include "support/small_disk.h"

// Shared by the whole program. MovesFilesAndFolders sets it for its first round and clears it for
// the second, so the tests after it get the real behaviour again.
static bool hasOldKernel = false;

/// Takes the place of the system's own function in this program.
extern "C" int renameat2(int fromFolder, const char* from, int toFolder, const char* to, unsigned flags) noexcept {
  // Plain renames work on old kernels too, so only calls with flags are refused. The raw system
  // call is needed here, as calling renameat2 by name would end up in this function again.
  if (!hasOldKernel || flags == 0)
    return static_cast<int>(syscall(SYS_renameat2, fromFolder, from, toFolder, to, flags));
  errno = EINVAL;
  return -1;
}

namespace Engine {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::StartsWith;
using testing::ThrowsMessage;

// Each test gets a new fixture object and with it a folder of its own, so names such as "a" can be
// used again without clashes.
class FilesTest : public testing::Test {
 protected:
  TemporaryFolder folder;

  // Makes missing parent folders first, so a test can write "d/a" straight away. It goes through
  // Files::WriteAll, which makes it the operation under test wherever a write is expected to fail.
  Text Write(std::string_view name, std::string_view content) {
    Files::CreateParent(folder / name);
    Files::WriteAll(folder / name, BytesOf(content));
    return folder / name;
  }
  // The view points into the bytes that ReadAll returned, which are gone after this statement, so
  // the content is copied into a string.
  std::string Read(std::string_view name) { return std::string(ViewOf(Files::ReadAll(folder / name))); }

  /// Everything below the folder, so that a test sees what was left behind, too.
  std::vector<std::string> All() {
    std::vector<std::string> names;
    for (const Files::Entry& entry : Files::List(folder.Path(), true)) {
      // Cuts off the folder's own path and the slash behind it, hence the + 1. A directory gets a
      // slash at its end, so "a/" and "a" can't be confused.
      names.push_back(entry.path.String().substr(folder.Path().Length() + 1) + (entry.isDirectory ? "/" : ""));
    }
    return names;
  }
};

TEST_F(FilesTest, TellsWhatIsWrong) {
  Write("a", "abc");
  // The two differ in what is missing: for the first only the file, for the second its folder as
  // well. Each has its own exception type.
  Text missing = folder / "no", lost = folder / "no/a";
  EXPECT_THAT(
      [&] { Files::ReadAll(missing); },
      ThrowsMessage<FileNotFoundException>("System.IO.FileNotFoundException: Could not find file \"" + missing + "\""));
  EXPECT_THAT(FileNotFoundException("File not found", "a.cfg").ToText().String(),
              testing::StartsWith("System.IO.FileNotFoundException: File not found: a.cfg\n  at "));
  EXPECT_THROW(Files::Size(missing), FileNotFoundException);
  EXPECT_THROW(Files::Move(missing, folder / "b", true), FileNotFoundException);
  EXPECT_THROW(Files::ReadAll(lost), DirectoryNotFoundException);
  EXPECT_THROW(Files::WriteAll(lost, {}), DirectoryNotFoundException);
  // "a" is a file, so nothing can lie below it. That counts as a missing folder, not as a missing
  // file.
  EXPECT_THROW(Files::ReadAll(folder / "a/b"), DirectoryNotFoundException);
  EXPECT_THROW(Files::List(missing, false), DirectoryNotFoundException);
  EXPECT_THROW(Files::ReadAll(folder.Path()), UnauthorizedAccessException);
  EXPECT_THROW(Files::WriteAll(folder.Path(), {}), IOException);
  EXPECT_THROW(Files::CreateDirectories(folder / "a"), IOException);
  // The explicit length keeps the zero byte in the path. Taken as a C string it would end there
  // and silently name "a" instead.
  EXPECT_THROW(Files::ReadAll(std::string_view("a\0b", 3)), ArgumentException);
  EXPECT_THROW(Files::ReadAll(""), ArgumentException);
  // Questions about existence answer false for an empty path where the operations throw, and a
  // folder is no file.
  EXPECT_FALSE(Files::FileExists("") || Files::DirectoryExists("") || Files::FileExists(folder.Path()));
  // None of the refused calls may have made or removed anything.
  EXPECT_THAT(All(), ElementsAre("a"));
}

TEST_F(FilesTest, CreatesAndDeletesHarmlessly) {
  Files::CreateDirectories(folder / "a/b//c/");
  Files::CreateDirectories(folder / "a/b");
  // A bare name has no parent folder to make, which must not be an error.
  Files::CreateParent("name");
  Write("a/x", "1");
  std::filesystem::create_directory_symlink((folder / "a").View(), (folder / "link").View());
  // With the slash at its end the system would follow the link into "a". Only the link may go, and
  // the listing shows that everything in "a" is still there.
  Files::DeleteTree(folder / "link/");
  EXPECT_THAT(All(), ElementsAre("a/", "a/b/", "a/b/c/", "a/x"));
  Files::DeleteFile(folder / "a/x");
  // Deleting what is already gone succeeds quietly, for files here and for whole trees below.
  Files::DeleteFile(folder / "a/x");
  EXPECT_THROW(Files::DeleteFile(folder / "a"), UnauthorizedAccessException);
  Files::DeleteTree(folder / "a");
  Files::DeleteTree(folder / "a");
  EXPECT_THAT(All(), ElementsAre());
}

TEST_F(FilesTest, CopiesAndReplacesWholeFiles) {
  // The new content is shorter than the old, 3 bytes against 16, so an overwrite that forgot to
  // cut the rest would show.
  Text a = Write("a", "new"), b = Write("b", "a longer old one");
  EXPECT_THROW(Files::Copy(a, b, false), IOException);
  EXPECT_EQ(Read("b"), "a longer old one");
  Files::Copy(a, b, true);
  EXPECT_EQ(Read("b"), "new");

  std::filesystem::create_symlink("b", (folder / "link").View());
  // The write must reach "b" and leave the link a link. Renaming a finished file over the link's
  // own path would put a plain file in its place.
  Write("link", "through the link");
  EXPECT_EQ(Read("b"), "through the link");
  EXPECT_TRUE(std::filesystem::is_symlink((folder / "link").View()));
  // A missing source has to be noticed before the target is touched, or "b" would be lost for
  // nothing.
  EXPECT_THROW(Files::Copy(folder / "no", b, true), FileNotFoundException);
  EXPECT_EQ(Read("b"), "through the link");
  EXPECT_THAT(All(), ElementsAre("a", "b", "link"));
}

TEST_F(FilesTest, LosesNothingWhenSourceAndTargetAreOne) {
  Write("d/a", "abc");
  std::filesystem::create_symlink("d/a", (folder / "link").View());
  // Both paths lead to one file, spelled differently here and through a link in the next call.
  // Emptying the target before reading the source would destroy the only copy.
  Files::Copy(folder / "d/a", folder / "d/../d/./a", true);
  Files::Copy(folder / "link", folder / "d/a", true);
  Files::Move(folder / "d/a", folder / "d//a", true);
  Files::Move(folder / "d", folder / "d/", true);
  // A folder can't move into itself, nor take the place of the folder that holds it, and a file
  // can't replace its own folder. Clearing the target first would delete the source along with it.
  EXPECT_THROW(Files::Move(folder / "d", folder / "d/e", true), IOException);
  EXPECT_THROW(Files::Move(folder / "d", folder.Path(), true), IOException);
  EXPECT_THROW(Files::Move(folder / "d/a", folder / "d", true), IOException);
  EXPECT_EQ(Read("d/a"), "abc");
  EXPECT_THAT(All(), ElementsAre("d/", "d/a", "link"));
}

TEST_F(FilesTest, MovesFilesAndFolders) {
  Text a = Write("a", "1"), b = Write("b", "2");
  EXPECT_THROW(Files::Move(a, b, false), IOException);
  EXPECT_EQ(Read("b"), "2");
  Files::Move(a, b, true);
  Files::Move(b, folder / "c", false);
  EXPECT_EQ(Read("c"), "1");

  // Two rounds over the same steps: first with the flags of renameat2 refused, so that Move has to
  // manage without them, then with the real call. The break comes after the second round.
  for (hasOldKernel = true;; hasOldKernel = false) {
    Write("from/x", "new");
    // In the second round "to" still holds "x" from the first and gets "y" in addition.
    Write("to/y", "old");
    EXPECT_THROW(Files::Move(folder / "from", folder / "to", false), IOException);
    // "c" is a file, and a folder doesn't replace a file even when overwriting is allowed.
    EXPECT_THROW(Files::Move(folder / "from", folder / "c", true), IOException);
    Files::Move(folder / "from", folder / "to", true);
    // "y" is gone, so the old folder was replaced as a whole and not merged with the new one.
    EXPECT_THAT(All(), ElementsAre("c", "to/", "to/x"));
    if (!hasOldKernel) break;
  }
}

TEST_F(FilesTest, MovesBetweenDevices) {
  Write("here/sub/x", "content");
  // The link's target is relative to the link's own folder, so it leads to the right file after
  // the whole folder has moved.
  std::filesystem::create_symlink("sub/x", (folder / "here/link").View());
  Write("big", std::string(100'000, 'x'));
  Files::CreateDirectories(folder / "disk");
  // The small disk is another device, and the system can't rename from one device to another. Move
  // has to copy there and then delete the source.
  bool ran = WithSmallDisk(folder / "disk", [&] {
    Write("disk/there/old", "old");
    Files::Move(folder / "here", folder / "disk/there", true);
    EXPECT_THAT(
        All(), ElementsAre("big", "disk/", "disk/there/", "disk/there/link", "disk/there/sub/", "disk/there/sub/x"));
    EXPECT_EQ(Read("disk/there/link"), "content");
    EXPECT_THAT([&] { Files::Move(folder / "big", folder / "disk/big", true); },
                ThrowsMessage<IOException>("System.IO.IOException: Disk full. Path " + (folder / "disk/big")));
    // After the failed move the source is complete and no partial copy stays at the target.
    EXPECT_EQ(Read("big").size(), 100'000u);
    EXPECT_FALSE(Files::FileExists(folder / "disk/big"));
    // Moves back while the disk is still mounted, so the last listing finds the folder on the
    // first device and "disk/" empty.
    Files::Move(folder / "disk/there", folder / "here", false);
  });
  if (!ran) GTEST_SKIP() << "no right to mount a disk";
  EXPECT_THAT(All(), ElementsAre("big", "disk/", "here/", "here/link", "here/sub/", "here/sub/x"));
}

TEST_F(FilesTest, KeepsTheOldContentOnAFullDisk) {
  Text big = Write("big", std::string(100'000, 'x'));
  Files::CreateDirectories(folder / "disk");
  bool ran = WithSmallDisk(folder / "disk", [&] {
    Text path = Write("disk/a", "old");
    // The message has to name the path the caller gave, not that of a temporary file used on the
    // way.
    const auto isFull = ThrowsMessage<IOException>("System.IO.IOException: Disk full. Path " + path);
    EXPECT_THAT([&] { Files::Copy(big, path, true); }, isFull);
    EXPECT_THAT([&] { Write("disk/a", std::string(100'000, 'x')); }, isFull);
    EXPECT_EQ(Read("disk/a"), "old");
    // This stream writes into the existing file itself. A hundred writes of 1000 bytes are more
    // than the disk holds, so one of them must report it, and the old content is no longer
    // expected afterwards.
    StreamPtr stream = Files::Open(path, Files::Mode::Existing, Files::Access::Write);
    const auto writeOn = [&] {
      for (int i = 0; i < 100; ++i) stream->Write(std::vector<uint8_t>(1000));
    };
    EXPECT_THAT(writeOn, isFull);
    stream->Close();
    EXPECT_THAT(All(), ElementsAre("big", "disk/", "disk/a"));
  });
  if (!ran) GTEST_SKIP() << "no right to mount a disk";
}

TEST_F(FilesTest, IsDeniedInAReadOnlyFolder) {
  Text path = Write("a", "abc");
  // Takes away the right to write in the folder, while the file "a" keeps its own rights.
  // Creating, replacing and deleting all change the folder's entries, so all three are refused.
  std::filesystem::permissions(folder.Path().View(), std::filesystem::perms(0555));
  bool isRoot = geteuid() == 0;  // to whom permissions mean nothing
  // Permission checks don't hold root back, so the process gives up that role for the refused
  // calls and takes it back before reading.
  if (isRoot) ASSERT_EQ(seteuid(65534), 0);
  EXPECT_THAT([&] { Write("b", "x"); },
              ThrowsMessage<UnauthorizedAccessException>(
                  "System.UnauthorizedAccessException: Access to the path \"" + (folder / "b") + "\" is denied"));
  EXPECT_THROW(Files::WriteAll(path, {}), UnauthorizedAccessException);
  EXPECT_THROW(Files::DeleteFile(path), UnauthorizedAccessException);
  if (isRoot) ASSERT_EQ(seteuid(0), 0);
  EXPECT_EQ(Read("a"), "abc");
}

TEST_F(FilesTest, ShowsReadersOnlyWholeContents) {
  Text path = Write("a", std::string(1000, 'a'));
  std::atomic<bool> stop = false;
  std::jthread writer([&] {
    // Each content is one letter repeated, 1000 to 1029 times. A reader that sees fewer bytes, or
    // two different letters, has caught a half-written file.
    for (int i = 0; i < 30; ++i) Write("a", std::string(1000 + i, static_cast<char>('a' + i % 26)));
    stop = true;
  });
  // Runs until the writer is through. The writer is declared after the flag and joined by its
  // destructor, so the flag outlives it even when an assertion leaves the test early.
  while (!stop) {
    std::string content = Read("a");
    ASSERT_GE(content.size(), 1000u);
    ASSERT_EQ(content.find_first_not_of(content[0]), content.npos);
  }
}

TEST_F(FilesTest, WhatAKilledProcessLeavesGoesAtTheNextStart) {
  const Text path = Write("data/sub/a", "old"), work = folder / "data/unfinished";
  AtomicFile::SetWorkFolder(work);
  // Allocated and never deleted, so its destructor can't tidy up. That is the state a killed
  // process leaves: content begun but never put in place.
  static auto& neverEnds = *new AtomicFile(path);
  neverEnds.Content().Write(BytesOf("half"));
  EXPECT_THAT(All(), Contains(StartsWith("data/unfinished/.")));
  // Setting the work folder again stands for the next start. It empties the folder but keeps it,
  // and the target "a" still has its old content.
  AtomicFile::SetWorkFolder(work);
  EXPECT_THAT(All(), ElementsAre("data/", "data/sub/", "data/sub/a", "data/unfinished/"));
  EXPECT_EQ(Read("data/sub/a"), "old");
  Write("data/sub/a", "new");
  Write("elsewhere", "x");  // perhaps on another disk
  EXPECT_EQ(Read("data/sub/a"), "new");
  EXPECT_THAT(All(), ElementsAre("data/", "data/sub/", "data/sub/a", "data/unfinished/", "elsewhere"));
}

TEST_F(FilesTest, TheReasonOfAnErrorDoesNotDependOnThePath) {
  // Gives back two answers for one error: whether it means a full disk, and whether it means a
  // sharing violation. The paths below contain those very words, so a search through the whole
  // message would be misled.
  const auto reasons = [](int error, const char* path) {
    try {
      ThrowIOError(error, path);
    } catch (const Exception& thrown) {
      // Wrapped in another exception, the reason must still be found in the inner one.
      const Exception wrapped("The copy failed.", thrown.Share());
      EXPECT_EQ(IsDiskFull(wrapped), IsDiskFull(thrown));
      return std::pair(IsDiskFull(thrown), IsSharingViolation(thrown));
    }
  };
  for (const char* path : {"/x/sharing/y", "/x/disk full/y"}) {
    EXPECT_EQ(reasons(EIO, path), std::pair(false, false));
    EXPECT_EQ(reasons(ENOSPC, path), std::pair(true, false));
    EXPECT_EQ(reasons(ETXTBSY, path), std::pair(false, true));
  }
}

TEST_F(FilesTest, ListsByName) {
  Write("b/2", "");
  Write("b/10", "");
  Write("B", "");
  Write("a.txt", "");
  std::filesystem::create_directory_symlink(".", (folder / "b/loop").View());
  // Names are ordered by their bytes: "B" comes before "a.txt", and "10" before "2". The link to
  // its own folder is listed as a directory but not entered, as that would never end.
  EXPECT_THAT(All(), ElementsAre("B", "a.txt", "b/", "b/10", "b/2", "b/loop/"));
  // The slash at the end must not turn up doubled in the paths of the entries.
  auto flat = Files::List(folder.Path() + "/", false);
  ASSERT_EQ(flat.size(), 3u);
  EXPECT_EQ(flat[1].path, folder / "a.txt");
}

TEST(FileNames, MatchPatterns) {
  struct {
    const char* name;
    const char* pattern;
    bool matches;
  } cases[] = {
      {"a.txt", "*", true},
      {"", "*", true},
      {"", "?", false},
      {"a.txt", "*.txt", true},
      {"a.txt", "*.txt?", false},
      {"x1.txt", "x?.txt", true},
      {"x.txt", "x?.txt", false},
      {"x12.txt", "x?.txt", false},
      {"宝宝.png", "??.png", true},
      {"宝.png", "*??.png", false},
      {"aXbXc", "*X?", true},
      {"aab", "*ab", true},
      {"a.b", "a?b*", true},
      {"A.txt", "a*", false},
      {"abc", "a*c*d", false},
      {"abc", "", false},
  };
  for (const auto& [name, pattern, matches] : cases) {
    EXPECT_EQ(Files::Matches(name, pattern), matches) << name << " " << pattern;
  }
}

TEST_F(FilesTest, KnowsAFileByAnyPath) {
  Write("d/a", "");
  std::filesystem::create_directory_symlink("d", (folder / "link").View());
  Text real = Files::Canonical(folder / "d/a");
  // Links are followed and dots and double slashes removed, even after "no", which doesn't exist.
  for (const char* path : {"link/a", "d/./a", "no/../link/a", "d//a", "link/../d/a"}) {
    EXPECT_EQ(Files::Canonical(folder / path), real) << path;
  }
  // The part that exists is resolved, so "link" becomes "d". The rest is worked out from the text
  // alone: "new/x/../y/" becomes "new/y".
  EXPECT_EQ(Files::Canonical(folder / "link/new/x/../y/"), Files::Canonical(folder / "d") + "/new/y");
  EXPECT_EQ(Files::Canonical("nowhere"), Files::Canonical(".") + "/nowhere");

  EXPECT_TRUE(Files::IsInside(folder / "link/a", folder / "d"));
  EXPECT_TRUE(Files::IsInside(folder / "d", folder / "d/"));
  EXPECT_TRUE(Files::IsInside(folder / "d", "/"));
  // Whole names are compared, so "dd" isn't inside "d" though its path begins with the same
  // letters.
  EXPECT_FALSE(Files::IsInside(folder / "dd", folder / "d"));
  EXPECT_FALSE(Files::IsInside(folder / "d/../../x", folder.Path()));
}

TEST_F(FilesTest, KnowsThePathOfAFileThatComesAndGoes) {
  // Taken before "d" or "a" exist. The answer must be the same later, whether the file is there,
  // is missing, or vanishes while its path is being resolved.
  const Text real = Files::Canonical(folder / "d/a");
  std::atomic<bool> isOver = false;
  std::thread other([&] {
    while (!isOver) {
      Write("d/a", "");
      Files::DeleteFile(folder / "d/a");
    }
  });
  for (int i = 0; i < 2000; ++i) EXPECT_EQ(Files::Canonical(folder / "d/a"), real);
  // Must come before the join, since the other thread loops until it sees this. The checks above
  // don't leave the test when they fail, so the thread is joined in that case too.
  isOver = true;
  other.join();
}

}  // namespace
}  // namespace Engine
