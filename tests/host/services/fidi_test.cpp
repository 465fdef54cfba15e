/*
 * Runs the FiDi functions on the data folder: building paths, reading and writing whole files,
 * streams, folders, listing, sizes and hashes. Most tests use the fixture's watched provider; the
 * first needs FiDi without a service, and one installs a provider whose Open gives null. Blocking
 * calls throw directly, tasks mostly carry their errors until Finish, and callbacks need the main
 * thread to turn, which RunUntil does.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/services/fidi_fixture.h"
#include "support/new_process.h"

using namespace Engine;
using namespace Pivra;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;
using enum FiDi::PathType;

TEST(FiDiWithoutService, AnswersWithNothingAndCallsEveryCallbackOnce) {
  // Services are set for the whole process, so one installed by another test would answer here.
  InNewProcess([] {
    EXPECT_FALSE(FiDi::Exists("a"));
    EXPECT_EQ(FiDi::ReadAllText("a"), nullptr);
    EXPECT_EQ(FiDi::ReadAllBytesAsync("a").Result(), nullptr);
    EXPECT_EQ(FiDi::GetFiles("a"), nullptr);
    EXPECT_EQ(FiDi::GetFileSize("a"), 0);
    EXPECT_EQ(FiDi::Open("a"), nullptr);
    // Paths aren't checked without a service; with one, an empty path is an ArgumentNullException.
    FiDi::CopyAsync("", "").Wait();
    int calls = 0;
    auto count = [&] { ++calls; };
    // Adds only for a null result, so the 12 below is made of seven plain calls and five that
    // deliver null.
    auto countNull = [&](const auto& result) { calls += result == nullptr; };
    FiDi::CopyCallback("a", "b", count);
    FiDi::MoveCallback("a", "b", count);
    FiDi::ReadAllLinesCallback("a", countNull);
    FiDi::WriteAllLinesCallback("a", {}, count);
    FiDi::AppendAllLinesCallback("a", {}, count);
    FiDi::ReadAllBytesCallback("a", countNull);
    FiDi::WriteAllBytesCallback("a", {}, count);
    FiDi::ReadAllTextCallback("a", countNull);
    FiDi::WriteAllTextCallback("a", "x", count);
    FiDi::AppendAllTextCallback("a", "x", count);
    FiDi::GetHashCallback("a", countNull);
    FiDi::GetHashCallback(OpenMemory(), countNull);
    EXPECT_EQ(calls, 12);
  });
}

TEST_F(FiDiTest, FindsRootsByTheirKind) {
  EXPECT_EQ(FiDi::GetAbsolutePath("a/b.txt", PersistantPath), App::PersistentDataPath() + "/a/b.txt");
  // The parts are only joined: backslashes, dots and the closing slash stay as they are.
  EXPECT_EQ(FiDi::GetAbsolutePath("a\\.././/", TempPath), App::TemporaryCachePath() + "/a\\.././/");
  EXPECT_EQ(FiDi::GetAbsolutePath("a", StreamingAssets), App::StreamingAssetsPath() + "/a");
  EXPECT_EQ(FiDi::GetAbsolutePath("a/b.txt"), "a/b.txt");
  EXPECT_THROW(FiDi::GetAbsolutePath(""), ArgumentNullException);
  EXPECT_THROW(FiDi::GetAbsolutePath("a", static_cast<FiDi::PathType>(9)), NotSupportedException);
  // A drive letter makes a path absolute just as a leading slash does.
  for (const char* path : {"/x", "c:/x"}) {
    EXPECT_THAT([&] { FiDi::GetAbsolutePath(path, TempPath); },
                ThrowsMessage<Exception>("System.ArgumentException: " + Text(path) +
                                         "已经是绝对路径，无法继续进行路径拼装\nParameter name: path"));
  }
  EXPECT_TRUE(FiDi::IsStreamingAssetPath(App::StreamingAssetsPath()));
  // The same beginning isn't enough: with a 2 after it, this is a neighbouring folder and not one
  // inside.
  EXPECT_FALSE(FiDi::IsStreamingAssetPath(App::StreamingAssetsPath() + "2/x"));
}

TEST_F(FiDiTest, WritesAndReadsWholeFiles) {
  // The longer text goes first, so that leftovers would show if the second write didn't cut the
  // file. The folder a is made on the way.
  FiDi::WriteAllText("a/t", "longer than the next", PersistantPath);
  FiDi::WriteAllText("a/t", "x", PersistantPath);
  // Text is written with a line end, which is why the text appended next starts on a line of its
  // own.
  EXPECT_EQ(FiDi::ReadAllText("a/t", PersistantPath), "x\n");
  FiDi::AppendAllText("a/t", "y", PersistantPath);
  EXPECT_EQ(FiDi::ReadAllText("a/t", PersistantPath), "x\ny\n");

  FiDi::WriteAllLines("l", {"a", "b"}, PersistantPath);
  FiDi::AppendAllLines("l", {"", "c"}, PersistantPath);
  EXPECT_EQ(FiDi::ReadAllText("l", PersistantPath), "a\nb\n\nc\n");
  EXPECT_THAT(ListOf(FiDi::ReadAllLines("l", PersistantPath)), ElementsAre("a", "b", "", "c"));
  // No lines make an empty file, and an empty file reads back as no lines.
  FiDi::WriteAllLines("l", {}, PersistantPath);
  EXPECT_EQ(FiDi::GetFileSize("l", PersistantPath), 0);
  EXPECT_EQ(FiDi::ReadAllLines("l", PersistantPath).Length(), 0u);

  // The byte order mark is 3 bytes and the text 4, which makes the 7 below. ReadAllLines drops the
  // mark and takes \r\n as one line end. The literal is split because \xBF would otherwise take
  // the a as another hex digit.
  FiDi::WriteAllBytes("b",
                      BytesOf("\xEF\xBB\xBF"
                              "a\r\nb"),
                      PersistantPath);
  EXPECT_EQ(FiDi::ReadAllBytes("b", PersistantPath).Length(), 7u);
  EXPECT_THAT(ListOf(FiDi::ReadAllLines("b", PersistantPath)), ElementsAre("a", "b"));
  EXPECT_THROW(FiDi::WriteAllBytes("b", nullptr, PersistantPath), ArgumentNullException);
  // The null was refused before the file was touched, so the 7 bytes are still there.
  EXPECT_EQ(FiDi::GetFileSize("b", PersistantPath), 7);
}

TEST_F(FiDiTest, TasksWorkBesideTheMainThread) {
  Finish(FiDi::WriteAllLinesAsync("l", {"a"}, PersistantPath));
  EXPECT_FALSE(provider->openedOnMain);
  Finish(FiDi::AppendAllTextAsync("l", "b", PersistantPath));
  // Appending text opens its file on the main thread, while writing and reading lines open theirs
  // on another.
  EXPECT_TRUE(provider->openedOnMain);
  Finish(FiDi::AppendAllLinesAsync("l", {"c"}, PersistantPath));
  EXPECT_THAT(ListOf(Finish(FiDi::ReadAllLinesAsync("l", PersistantPath))), ElementsAre("a", "b", "c"));
  EXPECT_FALSE(provider->openedOnMain);
  EXPECT_EQ(Finish(FiDi::ReadAllTextAsync("l", PersistantPath)), "a\nb\nc\n");

  Finish(FiDi::WriteAllTextAsync("l", "d", PersistantPath));
  Finish(FiDi::WriteAllBytesAsync("b", Finish(FiDi::ReadAllBytesAsync("l", PersistantPath)), PersistantPath));
  EXPECT_EQ(FiDi::ReadAllText("b", PersistantPath), "d\n");
}

TEST_F(FiDiTest, TasksCarryTheErrorsOfWholeFileWork) {
  const Text missing = At("none");
  for (const Text& path : {missing, Text("")}) {
    // Built outside EXPECT_THROW, because these calls must not throw themselves; their errors come
    // out of the task. Tasks of different results convert to Task<>, so one loop can check them.
    const std::vector<Task<>> tasks = {
        FiDi::ReadAllTextAsync(path), FiDi::ReadAllBytesAsync(path), FiDi::ReadAllLinesAsync(path)};
    for (const Task<>& task : tasks) {
      if (path == missing) EXPECT_THROW(Finish(task), FileNotFoundException);
      else EXPECT_THROW(Finish(task), ArgumentNullException);
    }
  }
  // These throw in the call itself, before there is a task, so no Finish is needed.
  EXPECT_THROW((void)FiDi::DeleteAsync(""), ArgumentNullException);
  EXPECT_THROW((void)FiDi::CopyAsync("a", ""), ArgumentNullException);
  EXPECT_THROW((void)FiDi::GetHashAsync(missing), FileNotFoundException);
}

TEST_F(FiDiTest, CallbacksComeOnTheMainThreadAndOnlyForSuccess) {
  FiDi::WriteAllText("t", "x", PersistantPath);
  Text read;
  bool onMain = false;
  FiDi::ReadAllTextCallback(
      "t",
      [&](const Text& text) {
        onMain = MainThread::IsCurrent();
        read = text;
      },
      PersistantPath);
  // A Text starts out null, so this waits until the callback has stored something.
  EXPECT_TRUE(RunUntil([&] { return read != nullptr; }));
  EXPECT_TRUE(onMain);

  int calls = 0, errors = 0;
  // Held in a variable because -= below needs the same action. It has to be removed, since it
  // refers to a local of this test.
  Action<ErrorPtr> count = [&](const ErrorPtr&) { ++errors; };
  UnhandledError() += count;
  FiDi::ReadAllTextCallback("none", [&](const Text&) { ++calls; }, PersistantPath);
  FiDi::ReadAllLinesCallback("none", [&](const FiDi::Texts&) { ++calls; }, PersistantPath);
  FiDi::CopyCallback("", "b", [&] { ++calls; });
  // Each failure reaches UnhandledError once and prints one line; the callbacks themselves are
  // never run. The empty path fails in this way too, where CopyAsync would throw at once.
  EXPECT_TRUE(RunUntil([&] { return errors == 3; }));
  UnhandledError() -= count;
  EXPECT_EQ(calls, 0);
  EXPECT_EQ(console.Take().size(), 3u);
}

TEST_F(FiDiTest, OpensAFileForOneWriterAtATime) {
  StreamPtr file = FiDi::Open("a/b", true, PersistantPath);
  file->Write(BytesOf("abc").Span());
  // The first stream is still open for writing, so a second open is refused until Close.
  EXPECT_THAT([] { FiDi::Open("a/b", false, PersistantPath); }, ThrowsMessage<IOException>(HasSubstr("Sharing")));
  file->Close();
  EXPECT_EQ(FiDi::Open("a/b", false, PersistantPath)->Length(), 3);
  EXPECT_THROW(FiDi::Open("c/d", false, PersistantPath), FileNotFoundException);
  // The failed open has made the parent folder all the same.
  EXPECT_TRUE(FiDi::Exists("c", PersistantPath).IsDirectory());
  EXPECT_THROW(FiDi::Open("c", false, PersistantPath), NotSupportedException);
}

TEST_F(FiDiTest, MakesEmptiesAndDeletesFolders) {
  FiDi::CreateParentDirectory("a/b/c.txt", PersistantPath);
  EXPECT_EQ(FiDi::Exists("a/b", PersistantPath).ToText(), "Overall: True, IsFile: False, IsDirectory: True");
  FiDi::Create("a/b/c.txt", PersistantPath);
  // Creating a file that already exists is allowed.
  FiDi::Create("a/b/c.txt", PersistantPath);
  EXPECT_TRUE(FiDi::Exists("a/b/c.txt", PersistantPath).IsFile());

  FiDi::ClearDirectory("a", PersistantPath);
  EXPECT_EQ(FiDi::GetDirectories("a", PersistantPath).Length(), 0u);
  // Clearing a folder that doesn't exist creates it.
  FiDi::ClearDirectory("new", PersistantPath);
  EXPECT_TRUE(FiDi::Exists("new", PersistantPath));
  provider->canDelete = false;
  // Delete now does nothing and says nothing, so ClearDirectory has to see for itself that the
  // folder wasn't removed.
  EXPECT_THROW(FiDi::ClearDirectory("new", PersistantPath), IOException);
  provider->canDelete = true;

  FiDi::Create("f", PersistantPath);
  EXPECT_THROW(FiDi::ClearDirectory("f", PersistantPath), IOException);
  FiDi::Delete("f", PersistantPath);
  // Deleting what is already gone is no error and, as the last check shows, prints nothing.
  FiDi::Delete("f", PersistantPath);
  Finish(FiDi::DeleteAsync("a", PersistantPath));
  EXPECT_FALSE(FiDi::Exists("f", PersistantPath));
  EXPECT_FALSE(FiDi::Exists("a", PersistantPath));
  EXPECT_TRUE(console.Take().empty());
}

TEST_F(FiDiTest, ListsByPatternAndDepth) {
  for (const char* path : {"f/a.txt", "f/b.png", "f/sub/c.txt", "f/sub/deep/d.txt"}) FiDi::Create(path, PersistantPath);
  using Lumora::Corla::SearchOption;
  EXPECT_THAT(ListOf(FiDi::GetFiles("f", PersistantPath)), ElementsAre(At("f/a.txt"), At("f/b.png")));
  // The ? stands for exactly one character, so a.txt, c.txt and d.txt match at any depth.
  EXPECT_THAT(ListOf(FiDi::GetFiles("f", "?.txt", SearchOption::AllDirectories, PersistantPath)),
              ElementsAre(At("f/a.txt"), At("f/sub/c.txt"), At("f/sub/deep/d.txt")));
  EXPECT_THAT(ListOf(FiDi::GetDirectories("f", "*", SearchOption::AllDirectories, PersistantPath)),
              ElementsAre(At("f/sub"), At("f/sub/deep")));
  // A missing folder is an error when listing files, but gives an empty list when listing folders.
  EXPECT_THROW(FiDi::GetFiles("none", PersistantPath), DirectoryNotFoundException);
  EXPECT_EQ(FiDi::GetDirectories("none", PersistantPath).Length(), 0u);
}

TEST_F(FiDiTest, TellsSizesInWholeUnits) {
  // 1536 bytes are 1.5 kilobytes; larger units are rounded down, so this gives 1 KB and 0 MB.
  FiDi::WriteAllBytes("f", Bytes(1536), PersistantPath);
  EXPECT_EQ(FiDi::GetFileSize("f", PersistantPath), 1536);
  EXPECT_EQ(FiDi::GetFileSize("f", PersistantPath, SizeUnit::KiloBytes), 1);
  EXPECT_EQ(FiDi::GetFileSize("f", PersistantPath, SizeUnit::MegaBytes), 0);
  // Missing files and folders both have size 0, so a 0 doesn't prove that there is an empty file.
  EXPECT_EQ(FiDi::GetFileSize("none", PersistantPath), 0);
  EXPECT_EQ(FiDi::GetFileSize(App::PersistentDataPath()), 0);
}

TEST_F(FiDiTest, MissesFilesThatAProviderGivesNullFor) {
  struct EmptyShelf : Impl::FiDi::Default::FileDirectoryProvider {
    StreamPtr Open(const Text&, Files::Mode, Files::Access) override { return nullptr; }
  };
  FiDi::SetInstance(std::make_shared<EmptyShelf>());
  // A null stream is treated as a missing file, even for writing, where a file would normally be
  // created.
  EXPECT_THROW(FiDi::ReadAllText("f", PersistantPath), FileNotFoundException);
  EXPECT_THROW(Finish(FiDi::ReadAllBytesAsync("f", PersistantPath)), FileNotFoundException);
  EXPECT_THROW(FiDi::WriteAllText("f", "text", PersistantPath), FileNotFoundException);
  EXPECT_THROW(FiDi::GetHash("f", FiDi::FileHashType::MD5, PersistantPath), FileNotFoundException);
}

TEST_F(FiDiTest, HashesFromWhereAStreamStandsAndClosesIt) {
  FiDi::WriteAllBytes("f", BytesOf("xabc"), PersistantPath);
  StreamPtr stream = FiDi::Open("f", false, PersistantPath);
  // Skips the x, so only "abc" is hashed.
  stream->SetPosition(1);
  EXPECT_EQ(FiDi::GetHash(stream), "900150983CD24FB0D6963F7D28E17F72");
  // GetHash has closed the caller's stream, so it can't be used again.
  EXPECT_FALSE(stream->CanRead());

  FiDi::WriteAllBytes("f", BytesOf("abc"), PersistantPath);
  EXPECT_EQ(FiDi::GetHash("f", FiDi::FileHashType::SHA1, PersistantPath), "A9993E364706816ABA3E25717850C26C9CD0D89D");
  EXPECT_EQ(
      Finish(FiDi::GetHashAsync("f", FiDi::FileHashType::MD5, PersistantPath)), "900150983CD24FB0D6963F7D28E17F72");
  // The value 2 names no kind of hash that GetHash knows.
  EXPECT_THROW(FiDi::GetHash("f", static_cast<FiDi::FileHashType>(2), PersistantPath), NotSupportedException);
  EXPECT_EQ(Finish(FiDi::GetHashAsync(stream)), "");  // closed, so there is nothing to read
}
