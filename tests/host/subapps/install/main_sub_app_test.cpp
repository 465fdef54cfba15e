#include "host/subapps/catalog/sub_app_places.h"
#include "host/subapps/install/main_sub_app_ctrl.h"
#include "host/subapps/installations.h"

namespace App::Main {
namespace {

/// An app that ships "main" in version 1.2.0 (5), and "s1" in 1.0.0.
struct MainSubAppTest : InstallTest {
  MainSubAppTest()
      : InstallTest({{"assets/corla.cfg", "[app]\nproject_code = p\n"},
                     {"assets/app-launch/app.version.json", R"({"version":"1.2.0","revision":"5"})"},
                     {"assets/app-launch/entries.json", "[]"},
                     {"assets/app-launch/catalog.json", "{}"},
                     {"assets/app-launch/hotfix.dll.bytes", "built-in"},
                     {"assets/app-launch/res/a", "built-in"},
                     {"assets/subapp/s1/app.version.json", R"({"version":"1.0.0","revision":"0"})"},
                     {"assets/subapp/s1/entries.json", "[]"},
                     {"assets/subapp/s1/catalog.json", "{}"},
                     {"assets/subapp/s1/hotfix.dll.bytes", "built-in"},
                     {"assets/subapp/s1/res#segment_bonus/bonus.bundle", "built-in"}}) {}
  void Start() { Finished(MainSubAppCtrl::Initialize()).Wait(); }

  const Text main = At("app-launch"), update = At("app-launch.new"), backup = At("app-launch.old");
};

TEST_F(MainSubAppTest, FirstStartCopiesAllThatShips) {
  EXPECT_EQ(MainSubAppCtrl::ResourceRoot(), InPackage("app-launch"));
  Start();
  EXPECT_EQ(MainSubAppCtrl::ResourceRoot(), main);
  EXPECT_TRUE(MainSubAppCtrl::Updated());
  EXPECT_TRUE(SubAppManageUtil::IsValid(main, false));
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
  EXPECT_EQ(Content(main + "/res/a"), "built-in");
  const auto record = LMJson::Deserialize(Record())->To<SubAppModelPtr>();
  EXPECT_EQ(record->Id, "subapp/s1");
  EXPECT_EQ(record->VersionCode, "1.0.0");

  console.Take();
  Put(archives + "/main.zip", "half");
  Start();
  EXPECT_THAT(Names(archives), ElementsAre("main.zip"));
  EXPECT_THAT(
      console.Take(), Contains("Info: MainSubAppCtrl: 当前版本：1.2.0 (5), 包内版本：1.2.0 (5), doCopy: False"));
}

TEST_F(MainSubAppTest, CopiesOnlyWhatIsNewer) {
  struct Case {
    const char *version, *revision;
    bool isCopied;
  };
  for (const Case& c :
       {Case{"1.2.0", "5", false}, {"1.2.0", "4", true}, {"1.10.0", "0", false}, {"no version", "9", true}}) {
    PutSubApp(main, c.version, c.revision);
    Put(main + "/own", "kept");
    MainSubAppCtrl::SetUpdated(false);
    Start();
    EXPECT_EQ(MainSubAppCtrl::Updated(), c.isCopied) << c.version;
    EXPECT_EQ(Content(main + "/hotfix.dll.bytes"), c.isCopied ? "built-in" : "own") << c.version;
    EXPECT_EQ(Content(main + "/own"), "kept");
    EXPECT_FALSE(MainSubAppCtrl::UseStreamingAssetsPath());
  }
}

TEST_F(MainSubAppTest, ASpoiltFileIsReplacedByThePackages) {
  for (const char* spoilt : {"entries.json", "catalog.json", "hotfix.dll.bytes", "res/scenes.bundle"}) {
    for (const std::string& content : {std::string(), std::string(100, '\0')}) {
      PutSubApp(main, "1.2.0", "5");
      Put(main + "/" + spoilt, content);
      Start();
      EXPECT_EQ(Content(main + "/hotfix.dll.bytes"), "built-in") << spoilt;
      Files::DeleteTree(main);
    }
  }
}

TEST_F(MainSubAppTest, NeverReplacesANewerSubApp) {
  PutSubApp(folder, "1.1.0");
  Put(folder + "/download_cache.dat", R"({"Id":"s1","CodeResource":{"FileHash":"new"}})");
  Start();
  EXPECT_EQ(Content(folder + "/hotfix.dll.bytes"), "own");
  EXPECT_THAT(Record().String(), HasSubstr("new"));

  PutSubApp(folder, "0.9.0");
  Files::DeleteTree(main);
  SubAppCacheInfoCenter::Purge();
  Start();
  EXPECT_EQ(Content(folder + "/hotfix.dll.bytes"), "built-in");
  EXPECT_THAT(Record().String(), Not(HasSubstr("new")));
}

TEST_F(MainSubAppTest, WithoutRoomThePackageIsReadInPlace) {
  device->hasFreeDiskSpace = [] { return false; };
  Start();
  EXPECT_EQ(MainSubAppCtrl::ResourceRoot(), InPackage("app-launch"));
  EXPECT_FALSE(MainSubAppCtrl::Updated());
  EXPECT_EQ(MainSubAppCtrl::Version()->ToString(), "1.2.0 (5)");

  // What can't be written is no different.
  device->hasFreeDiskSpace = [] { return true; };
  for (const char* place : {"app-launch/res", "subapp/s1"}) {
    Put(At(place), "a file where a folder should be");
    Start();
    EXPECT_TRUE(MainSubAppCtrl::UseStreamingAssetsPath());
    EXPECT_FALSE(Files::DirectoryExists(main)) << "A part of a copy only takes room.";
  }
}

TEST_F(MainSubAppTest, SegmentsStayWhetherTheirSubAppCanBeCopiedOrNot) {
  Files::CreateDirectories(folder);
  if (!MountSmallDisk(folder)) GTEST_SKIP() << "A disk can't be mounted here.";
  Put(folder + "/.integrity_bonus");
  Put(folder + "/download_cache.dat", R"({"Id":"s1","SegmentResources":[{"Key":"zh[s$bonus]"}]})");
  const std::string bonus = "res#segment_bonus/bonus.bundle", content = Noise(60'000).String();
  Put(folder + "/" + bonus, content);
  Start();
  EXPECT_TRUE(MainSubAppCtrl::UseStreamingAssetsPath());
  EXPECT_THAT(Names(folder), ElementsAre(".integrity_bonus", "download_cache.dat", bonus));

  ASSERT_EQ(mount("disk", folder.CString(), nullptr, MS_REMOUNT, "size=1m"), 0);
  Start();
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
  EXPECT_TRUE(Content(folder + "/" + bonus) == content) << "The app package has an older one.";
  EXPECT_THAT(Record().String(), HasSubstr("bonus"));
}

TEST_F(MainSubAppTest, AnUpdateAfterACopyThatFailedIsWhole) {
  Files::CreateDirectories(folder);
  if (!MountSmallDisk(folder)) GTEST_SKIP() << "A disk can't be mounted here.";
  PublishMain("0.9.0", "old");
  ASSERT_EQ(Install(), "Success");
  Put(folder + "/.integrity_bonus");
  for (const char* name : {"entries.json", "catalog.json", "hotfix.dll.bytes"}) Files::DeleteFile(folder + "/" + name);
  Put(folder + "/bonus", Noise(std::filesystem::space(folder.View()).available - 4096));
  Start();
  EXPECT_EQ(SubAppPlaces::Of("s1").whole, InPackage("subapp/s1"));

  Files::DeleteFile(folder + "/bonus");
  PublishMain("1.1.0", "new");  // and the code is that of 0.9.0
  EXPECT_EQ(Install(), "Success");
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
}

TEST_F(MainSubAppTest, ArchivesGiveWayWhenTheDiskIsFull) {
  if (!FillDisk()) GTEST_SKIP() << "A disk can't be mounted here.";
  Put(archives + "/main.zip", "half");
  Start();
  EXPECT_THAT(Names(archives), IsEmpty());
}

TEST_F(MainSubAppTest, AnUpdateTakesItsPlaceAtTheNextStart) {
  Start();
  Put(main + "/own", "kept");
  PutSubApp(update, "1.3.0");
  Put(update + "/res/a", "update");
  MainSubAppCtrl::SetUpdated(false);
  Start();
  EXPECT_TRUE(MainSubAppCtrl::Updated());
  EXPECT_EQ(MainSubAppCtrl::Version()->Version(), "1.3.0");
  EXPECT_EQ(Content(main + "/res/a"), "update");
  EXPECT_EQ(Content(main + "/own"), "kept");
  EXPECT_FALSE(Files::DirectoryExists(backup));
  EXPECT_TRUE(Files::DirectoryExists(update));
  MainSubAppCtrl::SetUpdated(false);
  Start();
  EXPECT_FALSE(Files::DirectoryExists(update));
  EXPECT_FALSE(MainSubAppCtrl::Updated());
}

TEST_F(MainSubAppTest, AWorthlessUpdateIsDeleted) {
  Start();
  MainSubAppCtrl::SetUpdated(false);
  const std::function<void()> cases[] = {
      [&] { PutSubApp(update, "1.1.0"); },
      [&] { PutSubApp(update, "newest"); },
      [&] { Put(update + "/app.version.json", R"({"version":"9.0.0"})"); },
      [&] {
        PutSubApp(update, "9.0.0");
        Put(update + "/app.version.json", "{\"version\"");
      },
  };
  for (const auto& arrange : cases) {
    arrange();
    Start();
    EXPECT_FALSE(Files::DirectoryExists(update));
    EXPECT_EQ(MainSubAppCtrl::Version()->Version(), "1.2.0");
    EXPECT_FALSE(MainSubAppCtrl::Updated());
    EXPECT_FALSE(MainSubAppCtrl::UseStreamingAssetsPath());
  }
}

TEST_F(MainSubAppTest, ABackupIsPutBackUnlessTheSwapWasDone) {
  PutSubApp(main, "2.0.0");
  Put(main + "/res/a", "half new");
  PutSubApp(backup, "2.0.0");
  Put(backup + "/res/a", "whole");
  Start();
  EXPECT_EQ(Content(main + "/res/a"), "whole");
  EXPECT_FALSE(Files::DirectoryExists(backup));

  PutSubApp(main, "2.1.0");
  PutSubApp(backup, "2.0.0");
  Start();
  EXPECT_EQ(MainSubAppCtrl::Version()->Version(), "2.1.0");
  EXPECT_FALSE(Files::DirectoryExists(backup));

  Put(backup + "/res/a", "only a part");
  Start();
  EXPECT_EQ(MainSubAppCtrl::Version()->Version(), "2.1.0");
  EXPECT_FALSE(Files::DirectoryExists(backup));
  EXPECT_FALSE(MainSubAppCtrl::Updated());

  // The next version was complete, and only had to take its place.
  PutSubApp(backup, "2.2.0");
  PutSubApp(update, "2.2.0");
  Start();
  EXPECT_EQ(MainSubAppCtrl::Version()->Version(), "2.2.0");
  EXPECT_TRUE(MainSubAppCtrl::Updated());
}

TEST_F(MainSubAppTest, FetchesWhatTheServerHasNewer) {
  Start();
  offered->Id = "p.main";
  catalog->byId.Set("p.main", offered);
  catalog->byId.Set("main", offered);
  offered->VersionCode = "1.2.0";
  Finished(MainSubAppCtrl::CheckUpdateFromServer(false)).Wait();
  EXPECT_FALSE(Files::DirectoryExists(update));
  Finished(MainSubAppCtrl::CheckUpdateFromServer(true)).Wait();
  EXPECT_TRUE(SubAppManageUtil::IsValid(update, false));

  offered->VersionCode = "1.3.0";
  PublishMain("1.3.0", "from the server");
  device->language = "fr";  // which has the texts of another one
  const auto en = server.Publish("/en.zip", "en", {{"res#lang_en/b", "new"}});
  offered->LangResources = {
      server.Publish("/zh.zip", "zh", {{"res#lang_zh/b", "new"}}), en, Model::KeyResourceModel::From("fr", en),
      server.Publish("/id.zip", "id", {{"res#lang_in/b", "new"}}),  // under its older code
      server.Publish("/ja.zip", "ja", {{"res#lang_ja/b", "new"}})};
  const auto present = {"zh", "en", "in"};
  for (const char* language : present) Put(fmt::format("{}/res#lang_{}/b", main, language), "old");
  Finished(MainSubAppCtrl::CheckUpdateFromServer(false)).Wait();
  EXPECT_FALSE(Files::FileExists(update + "/download_cache.dat"));
  Start();
  EXPECT_EQ(Content(main + "/res/a"), "from the server");
  for (const char* language : present) EXPECT_EQ(Content(fmt::format("{}/res#lang_{}/b", main, language)), "new");
  EXPECT_FALSE(Files::DirectoryExists(main + "/res#lang_ja"));
  EXPECT_EQ(Content(main + "/hotfix.dll.bytes"), "code one");

  offered->VersionCode = nullptr;
  EXPECT_THROW(Finished(MainSubAppCtrl::CheckUpdateFromServer(false)).Wait(), ArgumentNullException);
}

}  // namespace
}  // namespace App::Main
