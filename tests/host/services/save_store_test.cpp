/*
 * Puts values into regions of the save store, forces a save, a restart or a failure, and compares
 * the text on disk and the console lines with what is expected. A changed region stays in memory
 * until a Save, a Dispose or the saving policy writes it, so what Has and RegionNames answer
 * depends on where in that path a test stands. The restarts matter because only a region opened
 * anew shows what the disk holds.
 */
#include <csignal>
#include <random>

#include <sys/mman.h>
#include <sys/wait.h>

#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "host/services/save_fixture.h"
#include "support/cheat_buttons.h"
#include "support/new_process.h"
#include "support/small_disk.h"
#include "support/turns.h"

using namespace Engine;
using namespace std::literals;
using namespace Pivra;
using Policy = Save::SavingPolicy;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

TEST_F(SaveTest, FileIsPlainJson) {
  Region()->IntValue()["a"] = 5;
  Region()->FloatValue()["f"] = 2;
  Region()->StringValue()["s"] = "x";
  Region()->TListValue<int>()["l"] = std::vector{1, 2};
  SaveAndRestart();
  EXPECT_EQ(Read("a.kmsf"), R"({"a":5,"f":2.0,"s":"x","l":[1,2]})");
  EXPECT_EQ(Read("a.kmsf.tmp"), Read("a.kmsf"));
  EXPECT_EQ(Files::List(folder / "appdata", false).size(), 2u);
}

TEST_F(SaveTest, DamagedFileGivesAnEmptyRegionAndOneLine) {
  const std::string empty = "Exception: 读取的数据为空，可能被损坏或上次保存失败导致，重置存储内容，涉及对象：";
  const std::string damaged = "Exception: 无法序列化对象，可能被损坏或上次保存失败导致，重置存储内容，涉及对象：";
  // Text that isn't JSON is reported, with a line of its own for a file of no bytes, while sound
  // JSON of the wrong kind, such as [1] or null, gives an empty region silently.
  const std::vector<std::pair<std::string, std::string>> cases{
      {"", empty}, {"{", damaged}, {" \n", damaged}, {"abc", damaged}, {"[1]", ""}, {"5", ""}, {"null", ""}};
  for (size_t i = 0; i < cases.size(); ++i) {
    const auto& [content, line] = cases[i];
    std::string name = "r" + std::to_string(i);
    Write(name + ".kmsf", content);
    EXPECT_THAT(Region(name)->Keys(), IsEmpty());
    EXPECT_THAT(console.Take(), line.empty() ? std::vector<std::string>() : std::vector{line + name}) << content;
    // Opening a damaged file is no change, so a save leaves its bytes alone; the first key set
    // afterwards replaces them.
    Forget(Save::Provider()->Save());
    EXPECT_EQ(Read(name + ".kmsf"), content);
    Region(name)->BoolValue()["k"] = true;
    Forget(Save::Provider()->Save());
    EXPECT_EQ(Read(name + ".kmsf"), R"({"k":true})");
  }
}

// Log and store call each other here: CreateLogger opens a region, and opening that damaged region
// has to log, which needs a logger. Whichever side is touched first, the damage must be told once
// and before the message.
TEST_F(SaveTest, LogMayKeepItsLevelsInADamagedRegion) {
  struct Leveled : ConsoleLog {
    std::shared_ptr<Log::ILogger> CreateLogger(const Text& name, Log::LogLevel logLevel) override {
      settings = Region("appLoggerSettings");
      if (settings->Has("__default__")) logLevel = Log::LogLevel(settings->IntValue()["__default__"].Get());
      return ConsoleLog::CreateLogger(name, logLevel);
    }
    Save::IRegionPtr settings;
  };
  auto life = [this](bool isLogFirst) {
    Write("appLoggerSettings.kmsf", "{");
    Log::GetLogger("starts the module");
    auto factory = std::make_shared<Leveled>();
    Log::SetInstance(std::shared_ptr<Log::ILoggerFactory>(factory));
    if (!isLogFirst) Region("appLoggerSettings");
    Log::Info("started");
    EXPECT_THAT(
        console.Take(),
        ElementsAre(
            "Exception: 无法序列化对象，可能被损坏或上次保存失败导致，重置存储内容，涉及对象：appLoggerSettings",
            "Info: started"));
    EXPECT_EQ(factory->settings, Region("appLoggerSettings"));
  };
  InNewProcess([&] { life(true); });
  InNewProcess([&] { life(false); });
}

TEST_F(SaveTest, RegionNameCantLeaveTheFolder) {
  // The sv suffix keeps the length, so a\0b arrives as three characters instead of ending at the
  // null. x/../a would stay inside the folder, yet it is refused too: one segment that is empty or
  // just dots is enough.
  for (std::string_view name : {"../x"sv, ".."sv, "/tmp/x"sv, "a/../../x"sv, "x/../a"sv, "./a"sv, "a//b"sv, "a\0b"sv}) {
    EXPECT_THROW(Region(name), ArgumentException) << name;
    EXPECT_THROW(Save::Provider()->DeleteRegion(name), ArgumentException) << name;
    EXPECT_THROW(Save::Provider()->WarmRegionAsync(name).Wait(), ArgumentException) << name;
  }
  for (const char* name : {".nimbra", "__ue__", "故事 1", "..x", "group/a"}) Region(name)->Set("k", 1);
  SaveAndRestart();
  for (const char* name : {".nimbra", "__ue__", "故事 1", "..x", "group/a"}) EXPECT_TRUE(Region(name)->Has("k"));
  for (const Text& name : {Text(), Text(""), Text(" ")}) EXPECT_THROW(Region(name), ArgumentNullException);
}

TEST_F(SaveTest, DeletedFilesLeaveOpenedRegions) {
  auto provider = Save::Provider();
  for (const char* name : {"a", "b", "c"}) Region(name)->IntValue()["n"] = 1;
  // RegionNames lists what is on disk, so three open but unsaved regions don't show; Has also
  // counts the open ones.
  EXPECT_THAT(provider->RegionNames(), IsEmpty());
  Forget(provider->Save());
  EXPECT_THAT(provider->RegionNames(), ElementsAre("a", "b", "c"));
  provider->DeleteRegion("a");
  EXPECT_THAT(provider->RegionNames(), ElementsAre("b", "c"));
  EXPECT_TRUE(provider->Has("a"));
  provider->DeleteAll();
  EXPECT_THAT(provider->RegionNames(), IsEmpty());
  // Only a has changed since the files went, so the save writes it whole, with the old n beside
  // the new m, and b and c don't return.
  Region()->IntValue()["m"] = 2;
  Forget(provider->Save());
  EXPECT_EQ(Read("a.kmsf"), R"({"n":1,"m":2})");
  Restart();
  EXPECT_TRUE(Save::Regions()->Has("a"));
  EXPECT_FALSE(Save::Regions()->Has("b"));
}

TEST_F(SaveTest, CheatDeletesTheFiles) {
  InNewProcess([&] {
    CheatButtons::Register();
    Impl::Save::Bootstrapper().Execute();
    Region()->Set("k", 1);
    Forget(Save::Provider()->Save());
    EXPECT_TRUE(Cheat::Invoke("NIMBRA", "删除Save"));
    EXPECT_FALSE(Files::FileExists(PathOf("a.kmsf")));
  });
}

TEST_F(SaveTest, CachedChangesWaitForTheClockThePauseOrTheNextScene) {
  const std::vector<std::pair<std::string, Action<>>> triggers{
      {"clock",
       [] {
         for (int i = 0; i < 11; ++i) Frame::Step(1);
       }},
      {"pause", [] { Frame::Pause(true); }},
      {"scene", [] { Scene::SetActive(Scene::Create("next")); }}};
  Frame::Step(0);  // the saver starts
  for (Policy policy : {Policy::Cached, Policy::Manual}) {
    Save::Provider()->SetSavingPolicy(policy);
    for (const auto& [name, trigger] : triggers) {
      std::string region = name + std::to_string(static_cast<int>(policy));
      Region(region)->Set("k", 1);
      // At scale 0 even a step of 20, more than the 11 steps of 1 in the clock case, must not
      // write. Pause(false) also ends the pause left by the previous case, and resuming must not
      // write either.
      Time::SetScale(0);
      Frame::Step(20);
      Time::SetScale(1);
      Frame::Pause(false);
      EXPECT_FALSE(Files::FileExists(PathOf(region + ".kmsf"))) << region;
      trigger();
      // The clock and the next scene leave the disk to a worker.
      const auto isWritten = [&] { return Files::FileExists(PathOf(region + ".kmsf")); };
      // The pause is checked at once, without RunUntil, because it has to finish writing before it
      // returns.
      if (policy == Policy::Cached && name != "pause") EXPECT_TRUE(RunUntil(isWritten)) << region;
      else EXPECT_EQ(isWritten(), policy == Policy::Cached) << region;
    }
  }
  Forget(Save::Provider()->Save());
  EXPECT_EQ(Save::Provider()->RegionNames().size(), 6u);
}

TEST_F(SaveTest, OnlyAWorkerWaitsForTheDiskWhileTheGameGoesOn) {
  Region()->Set("k", 1);
  Files::CreateDirectories(PathOf("a.kmsf.tmp"));  // so it can't be written
  // Each failed write prints one line on the thread that tried it, so the ids tell who touched the
  // disk.
  std::vector<std::thread::id> writers;
  const auto before = Console::SetOutput([&](const Console::Line&) { writers.push_back(std::this_thread::get_id()); });
  Save::Provider()->SaveInBackground();
  // Save waits for the worker's write before its own, which fixes the order of the two ids and
  // keeps two threads from pushing at once.
  Forget(Save::Provider()->Save());
  Console::SetOutput(before);
  ASSERT_EQ(writers.size(), 2u);
  EXPECT_NE(writers[0], std::this_thread::get_id());
  EXPECT_EQ(writers[1], std::this_thread::get_id());
  Files::DeleteTree(PathOf("a.kmsf.tmp"));
  // Deleting right behind a started save must not let the worker bring the file back.
  Save::Provider()->SaveInBackground();
  Save::Provider()->DeleteAll();
  EXPECT_FALSE(Files::FileExists(PathOf("a.kmsf")));
}

TEST_F(SaveTest, ImmediateChangesAreWrittenInsideTheCall) {
  Save::Provider()->SetSavingPolicy(Policy::Immediate);
  Region()->Delete("missing");
  EXPECT_FALSE(Files::FileExists(PathOf("a.kmsf")));
  Region()->IntValue()["a"] = 1;
  EXPECT_EQ(Read("a.kmsf"), R"({"a":1})");
  Region()->Delete("a");
  EXPECT_EQ(Read("a.kmsf"), "{}");
  Save::Provider()->DeleteAll();
  Forget(Save::Provider()->Save());
  EXPECT_FALSE(Files::FileExists(PathOf("a.kmsf")));
}

TEST_F(SaveTest, DisposedRegionIsWrittenAndForgotten) {
  Save::IRegionPtr first = Region();
  first->Dispose();
  EXPECT_EQ(Read("a.kmsf"), "{}");
  Save::IRegionPtr second = Region();
  EXPECT_NE(first, second);
  second->Set("k", "new");
  // The disposed object still takes values, but they no longer reach the disk, neither by Save nor
  // by a second Dispose, so the new region's file stays as it is.
  first->Set("k", "old");
  Forget(Save::Provider()->Save());
  first->Dispose();
  EXPECT_EQ(Read("a.kmsf"), R"({"k":"new"})");
}

TEST_F(SaveTest, FullDiskKeepsTheOldFileAndTheChange) {
  bool ran = WithSmallDisk(folder.Path(), [&] {
    Region()->Set("k", "old");
    Forget(Save::Provider()->Save());
    for (size_t size : {100'000, 40'000}) {  // too large for one file, and for its copy
      Region()->Set("k", std::string(size, 'x'));
      Region("small")->Set("k", size);
      Forget(Save::Provider()->Save());
      EXPECT_THAT(console.Take(), ElementsAre(StartsWith("Error: Disk full"))) << size;
      EXPECT_EQ(Read("a.kmsf"), R"({"k":"old"})");
      EXPECT_EQ(Read("small.kmsf"), fmt::format(R"({{"k":{}}})", size));
    }
    // A Dispose that can't write keeps the region and its change: the next Set fails again because
    // the long k is still there, and deleting k makes the rest fit.
    Region()->Dispose();
    EXPECT_THAT(console.Take(), ElementsAre(StartsWith("Error: Disk full")));
    Save::Provider()->SetSavingPolicy(Policy::Immediate);
    Region()->Set("more", 1);
    EXPECT_THAT(console.Take(), ElementsAre(StartsWith("Error: Disk full")));
    Region()->Delete("k");
    EXPECT_EQ(Read("a.kmsf"), R"({"more":1})");
    EXPECT_THAT(console.Take(), IsEmpty());
  });
  if (!ran) GTEST_SKIP() << "no right to mount a disk";
}

TEST_F(SaveTest, ReadOnlyFolderCostsOneLineASave) {
  auto saveIn = [&](const Text& locked) {
    std::filesystem::permissions(locked.View(), std::filesystem::perms(0555));
    bool isRoot = geteuid() == 0;  // to whom permissions mean nothing
    // Root would pass the 0555 folder, so the effective user is switched for the save. It has to
    // be switched back before the permissions are restored, since only the owner or root may
    // change them.
    if (isRoot) EXPECT_EQ(seteuid(65534), 0);
    Region()->Set("k", 1);
    Forget(Save::Provider()->Save());
    EXPECT_THAT(Save::Provider()->RegionNames(), IsEmpty());
    if (isRoot) EXPECT_EQ(seteuid(0), 0);
    std::filesystem::permissions(locked.View(), std::filesystem::perms(0755));
    return console.Take();
  };
  auto denied = [](const Text& path) {
    return ElementsAre("Exception: Access to the path \"" + path + "\" is denied");
  };
  // With the outer folder locked the store can't create its own and names that one; with its own
  // folder there but locked, the .tmp file is what it fails on.
  EXPECT_THAT(saveIn(folder.Path()), denied(PathOf("")));
  Files::CreateDirectories(PathOf(""));
  EXPECT_THAT(saveIn(PathOf("")), denied(PathOf("a.kmsf.tmp")));
  SaveAndRestart();
  EXPECT_EQ(Region()->IntValue()["k"], 1);
}

TEST_F(SaveTest, ValueThatCantBeWrittenCostsOnlyItsOwnKey) {
  auto list = std::make_shared<std::vector<Value>>();
  Region()->Set("k", list);
  Region()->Set("n", 1);
  Forget(Save::Provider()->Save());
  list->push_back(list);
  Region()->Set("n", 2);
  Region()->Set("new", Value(1));
  // A value that already contains itself is refused when set; the one under k got in because it
  // was still empty then.
  EXPECT_THROW(Region()->Set("other", list), InvalidOperationException);
  Forget(Save::Provider()->Save());
  EXPECT_THAT(console.Take(), ElementsAre("Exception: 无法json序列化当前文档: a.k"));
  // k falls back to the text of its last good save, [], while n and new are written as usual.
  EXPECT_EQ(Read("a.kmsf"), R"({"k":[],"n":2,"new":1})");
  // Replacing the contents breaks the cycle. No Set follows, yet the save notices that the held
  // list has changed.
  list->assign({5});
  Forget(Save::Provider()->Save());
  EXPECT_EQ(Read("a.kmsf"), R"({"k":[5],"n":2,"new":1})");
}

TEST_F(SaveTest, WhatIsSetWhileAGamesObjectsAreReleasedStays) {
  const auto diary = std::make_shared<Diary>();
  Region()->TValue<std::shared_ptr<Diary>>()["k"] = diary;
  // The hook sets the same key in the middle of the release, which must drop the diary without
  // taking the 7 that replaced it.
  diary->onRead = [] { Region()->IntValue()["k"] = 7; };
  Save::Provider()->Release([](const Value& value) { return value.Is<std::shared_ptr<Diary>>(); });
  EXPECT_EQ(Region()->IntValue()["k"], 7);
}

namespace {

/// A state that tells whether it is whole: every item is its number.
void SetState(int number) {
  for (const char* name : {"plain", "secret"}) {
    auto region = SaveTest::Region(name);
    region->SetEncrypt(name == std::string("secret"));
    // The length varies with the number, from 100 to 199, so a file changes size between states:
    // 205 gives 105 items of 205. A mixture of two states then shows in the count or in an item.
    region->TListValue<int>()["items"] = std::vector(static_cast<size_t>(100 + number % 100), number);
    region->IntValue()["number"] = number;
  }
}
int StateIn(const char* name) {
  auto region = SaveTest::Region(name);
  int number = region->IntValue()["number"];
  auto items = region->TListValue<int>()["items"].Get();
  EXPECT_TRUE(items && *items == std::vector(static_cast<size_t>(100 + number % 100), number)) << name;
  return number;
}

}  // namespace

// Takes seconds: a process for every kill.
TEST_F(SaveTest, KilledSaveLeavesTheOldRegionOrTheNew) {
  // Shared memory carries the count from the child to the parent and survives the kill. An
  // anonymous mapping starts zeroed, which matches SetState(0).
  auto* saved = static_cast<std::atomic<int>*>(
      mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  std::mt19937 random(std::random_device{}());
  SetState(0);
  Forget(Save::Provider()->Save());
  for (int kill = 0; kill < 200 && !HasFailure(); ++kill) {
    const int before = *saved;
    const pid_t process = fork();
    if (process == 0) {
      while (true) {
        SetState(*saved + 1);
        if (*saved % 2) Save::Provider()->SaveInBackground();
        Forget(Save::Provider()->Save());  // waits for what the worker writes
        // Counting comes after the save, so state *saved is already on disk while *saved + 1 may
        // or may not be.
        ++*saved;
      }
    }
    while (*saved == before) usleep(50);
    usleep(std::uniform_int_distribution<useconds_t>(0, 3000)(random));
    ::kill(process, SIGKILL);
    waitpid(process, nullptr, 0);

    // The child is gone once waitpid returns, and Restart drops the parent's regions, so the
    // states below are read from disk.
    Restart();
    for (const char* name : {"plain", "secret"}) {
      int number = StateIn(name);
      // With *saved at 7, each region must hold 7 whole or 8 whole; the two needn't agree, since
      // the kill can fall between their files.
      EXPECT_GE(number, *saved);
      EXPECT_LE(number, *saved + 1);
    }
  }
  EXPECT_THAT(console.Take(), IsEmpty());
  EXPECT_LE(Files::List(folder / "appdata", false).size(), 6u);  // nothing piles up
  munmap(saved, sizeof(int));
}
