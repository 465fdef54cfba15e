/*
 * Asks a BundleSubAppManager about sub-apps that lie in real folders on the test device, in the
 * shipped package and on a local package server, and lets it download, stop and delete them. The
 * fixture makes the manager the app's own and writes folders and a download record by hand, so
 * many tests begin with a state on disk and not with a download. Answers are remembered between
 * questions, so a test that changes a record or an offer after asking calls Forget before it asks
 * again.
 */
#include "engine/scene/frame.h"
#include "host/subapps/files/folder_lock.h"
#include "host/subapps/installations.h"
#include "host/subapps/managers/bundle_sub_app_manager.h"
#include "host/subapps/managers/content_catalogs.h"

namespace App::Main {
namespace {

// The language key is upper case here and lower case in some records, and the tests expect the two
// to match. The segment has the hash b2, so a record that holds b1 for it is out of date.
constexpr const char* kOffered = R"({"Id":"s1","VersionCode":"1.1.0","LowestMainVersion":"0.5.0",
    "LangResources":[{"Key":"ZH"}],"SegmentResources":[
    {"Key":"zh[s$bonus]","FileHash":"b2","FileSize":1,"DownloadUrls":["u"]}],"Tags":["额外片段"]})";

/// A sub-app "s1" on the device, another that ships in the package, and "main" in use.
struct BundleManagerTest : InstallTest {
  BundleManagerTest()
      : InstallTest({{"assets/corla.cfg", "[app]\nproject_code = p\n"},
                     {"assets/subapp/inside/app.version.json", R"({"version":"1.0.0"})"},
                     {"assets/subapp/inside/entries.json", "[]"},
                     {"assets/subapp/inside/catalog.json", "{}"},
                     {"assets/subapp/inside/hotfix.dll.bytes", ""}}) {}
  // The base goes first, because it starts the clock and fills the catalog that is emptied here.
  // PutRecord goes last, because it ends in Forget, which needs the manager.
  void SetUp() override {
    InstallTest::SetUp();
    manager = std::make_shared<BundleSubAppManager>();
    SubAppSystem::Configure([&](const auto& shell) { SubAppSystemIOCExtensions::SetSubAppManager(shell, manager); });
    SubAppDataService::SetCurrent(catalog);
    // The base has offered s1. With that gone, each test names its own offer, and having no offer
    // at all is a case too.
    catalog->byId.Clear();
    PutSubApp(At("app-launch"), "1.0.0");
    MainSubAppFolder::SetIsBuiltIn(false);
    PutSubApp(folder, "1.0.0");
    PutRecord(R"({"Id":"s1","DefaultResource":{},"CodeResource":{},"LangResources":[{"Key":"zh"}]})");
  }
  void PutRecord(std::string_view json) {
    Put(folder + "/download_cache.dat", json);
    Forget();
  }
  // Two caches stand between the files and an answer, the shared one for records and the manager's
  // own, so both are dropped.
  void Forget() {
    SubAppCacheInfoCenter::Purge();
    manager->InvalidateCache();
  }

  std::shared_ptr<BundleSubAppManager> manager;
};

TEST_F(BundleManagerTest, InstalledMeansUsableInThisLanguage) {
  struct Case {
    const char *record, *offered;
    bool isInstalled;
  };
  // A record that lacks the device's language fails if the offer has that language or if there is
  // no offer, but passes if the offer names no languages. A null language list passes without an
  // offer. A record with only a version passes though it names no resource, while an empty one
  // fails.
  const Case cases[] = {
      {R"({"DefaultResource":{},"CodeResource":{},"LangResources":[{"Key":"ZH"}]})", kOffered, true},
      {R"({"DefaultResource":{},"CodeResource":{},"LangResources":[{"Key":"en"}]})", kOffered, false},
      {R"({"DefaultResource":{},"CodeResource":{},"LangResources":[{"Key":"en"}]})", R"({"Id":"s1"})", true},
      {R"({"DefaultResource":{},"CodeResource":{},"LangResources":[{"Key":"en"}]})", nullptr, false},
      {R"({"DefaultResource":{},"CodeResource":{},"LangResources":null})", nullptr, true},
      {R"({"DefaultResource":{}})", kOffered, false},
      {R"({"VersionCode":"1.0.0"})", kOffered, true},
      {"{}", nullptr, false},
  };
  for (const Case& c : cases) {
    catalog->byId.Clear();
    if (c.offered) catalog->Offer(c.offered);
    PutRecord(c.record);
    // The offer may be null here, which the test library prints as "(null)".
    EXPECT_EQ(manager->IsInstalled("s1"), c.isInstalled) << c.record << c.offered;
    // The second question may be answered from the cache, and that answer has to be the same as
    // the computed one.
    EXPECT_EQ(manager->IsInstalled("s1"), c.isInstalled) << "remembered";
  }
  // No record was written for this one; being complete in the package is enough.
  EXPECT_TRUE(manager->IsInstalled("inside"));
  EXPECT_FALSE(manager->IsInstalled("nowhere"));
  // An id that would lead out of the sub-apps' folder gets a plain no, not an exception.
  EXPECT_FALSE(manager->IsInstalled(".."));
  EXPECT_TRUE(manager->IsInstalled("main"));
  MainSubAppFolder::SetIsBuiltIn(true);
  EXPECT_FALSE(manager->IsInstalled("main"));
}

TEST_F(BundleManagerTest, ServerDecidesAboutUpdates) {
  EXPECT_FALSE(manager->NeedsUpdateSync("s1"));
  struct Case {
    const char *main, *lowest, *version;
    bool needsUpdate;
  };
  // The installed version is 1.0.0 throughout. The third and fourth rows both have a main app
  // below the lowest version, yet 0.4.3 asks for an update to the same 1.0.0, while 0.5.0 refuses
  // even 9.0.0. So the lowest version is more than a simple barrier. One that can't be read,
  // "none", holds nothing back, and a "-beta" version isn't taken as an update.
  for (const Case& c :
       {Case{"1.0.0", "0.5.0", "1.1.0", true},
        {"1.0.0", "0.5.0", "1.0.0", false},
        {"0.4.3", "0.5.0", "1.0.0", true},
        {"0.5.0", "0.6.0", "9.0.0", false},
        {"1.0.0", "none", "1.1.0", true},
        {"1.0.0", "0.5.0", "1.2.0-beta", false}}) {
    PutSubApp(At("app-launch"), c.main);
    catalog->Offer(fmt::format(R"({{"Id":"s1","LowestMainVersion":"{}","VersionCode":"{}"}})", c.lowest, c.version));
    Forget();
    EXPECT_EQ(manager->NeedsUpdateSync("s1"), c.needsUpdate) << c.main << c.version;
    EXPECT_EQ(manager->NeedsUpdateSync("s1", SegmentsDownloadPolicy::Minimal), c.needsUpdate);
  }
  // The package has 1.0.0, so 1.0.1 is newer although the device has no copy yet.
  catalog->Offer(R"({"Id":"inside","VersionCode":"1.0.1"})");
  EXPECT_TRUE(manager->NeedsUpdateSync("inside"));
}

TEST_F(BundleManagerTest, ALanguageIsRenewedAfterAnUpdateInAnother) {
  PutRecord(R"({"Id":"s1","DefaultResource":{},"CodeResource":{},"LangResources":[
      {"Key":"zh","FileHash":"new"},{"Key":"en","FileHash":"old"}]})");
  std::string languages;
  for (const char* key : {"zh", "en", "ja"})
    languages += fmt::format(R"({{"Key":"{}","FileHash":"new","FileSize":1,"DownloadUrls":["u"]}},)", key);
  catalog->Offer(
      R"({"Id":"s1","LowestMainVersion":"0.5.0","VersionCode":"1.0.0","LangResources":[)" + languages + "]}");
  // The version is the same on both sides, so only the hashes decide. For zh they are equal, for
  // en "old" differs from "new", and ja isn't in the record, so there is nothing to renew.
  for (const auto& [language, needsUpdate] : {std::pair{"zh", false}, {"en", true}, {"ja", false}}) {
    device->language = language;
    // Only the language has changed, not the record, so the manager's own cache is enough.
    manager->InvalidateCache();
    EXPECT_EQ(manager->NeedsUpdateSync("s1"), needsUpdate) << language;
  }
}

TEST_F(BundleManagerTest, ASegmentNeedsItsMarkerAndItsEntry) {
  catalog->Offer(kOffered);
  // Equal to the installed version, so that the sub-app itself needs no update and the question
  // about its segment isn't cut short.
  catalog->byId.Get("s1")->VersionCode = "1.0.0";
  const char* record = R"({"DefaultResource":{},"CodeResource":{},"LangResources":[{"Key":"zh"}],
      "SegmentResources":[{"Key":"zh[s$bonus]","FileHash":"b1"}]})";
  PutRecord(record);
  EXPECT_FALSE(manager->IsInstalled("s1", "bonus"));
  // The question itself has struck the segment from the record on disk, because its marker is
  // missing. That is why the record is written again below.
  EXPECT_THAT(Record().String(), Not(HasSubstr("bonus")));

  PutRecord(record);
  Put(folder + "/.integrity_bonus");
  // The ".." must not make the whole list fail; its own answer isn't checked.
  const auto answers = manager->IsInstalled("s1", std::vector<Text>{"other", "bonus", ".."});
  EXPECT_FALSE(answers.Get("other"));
  EXPECT_TRUE(answers.Get("bonus"));
  // The record has b1 and the server b2.
  EXPECT_TRUE(manager->NeedsUpdateSegmentSync("s1", "bonus"));
  // Minimal is content with "bonus", which is installed. "other" isn't, and it makes only Optional
  // fail. All passes too, since "bonus" is the one segment on offer.
  Put(folder + "/launchOptions.json", R"({"subAppBaseSegments":["bonus"],"otherBaseSegments":["other"]})");
  EXPECT_TRUE(manager->IsInstalled("s1", SegmentsDownloadPolicy::Minimal));
  EXPECT_FALSE(manager->IsInstalled("s1", SegmentsDownloadPolicy::Optional));
  EXPECT_TRUE(manager->IsInstalled("s1", SegmentsDownloadPolicy::All));

  catalog->byId.Get("s1")->VersionCode = "2.0.0";
  Forget();
  EXPECT_FALSE(manager->NeedsUpdateSegmentSync("s1", "bonus"));  // first the sub-app
}

TEST_F(BundleManagerTest, AShippedSubAppIsThePackagesUntilItsCopyIsComplete) {
  const Text place = At("subapp/inside"), shipped = InPackage("subapp/inside");
  // A version file alone doesn't make a copy. Reading stays with the package, while downloads
  // already go to the device. There is no Forget in this test: the root and the version have to
  // follow the files at once.
  Put(place + "/app.version.json", "half");
  EXPECT_EQ(manager->GetSubAppResourceRoot("inside"), shipped);
  EXPECT_EQ(manager->GetResourceDownloadPath("inside"), place);
  EXPECT_EQ(manager->GetVersion("inside")->Version(), "1.0.0");
  PutSubApp(place, "1.1.0");
  EXPECT_EQ(manager->GetSubAppResourceRoot("inside"), place);
  EXPECT_EQ(manager->GetVersion("inside")->Version(), "1.1.0");
  // One missing file is enough to fall back to the package.
  Files::DeleteFile(place + "/catalog.json");
  EXPECT_EQ(manager->GetSubAppResourceRoot("inside"), shipped);
  manager->Delete("inside");
  EXPECT_EQ(manager->GetSubAppResourceRoot("inside"), shipped);
  // With nothing in either place, the answer is the folder on the device.
  EXPECT_EQ(manager->GetSubAppResourceRoot("nowhere"), At("subapp/nowhere"));
}

TEST_F(BundleManagerTest, SegmentsStayWhileTheirSubAppIsReadFromThePackage) {
  catalog->byId.Set("inside", offered);
  const auto offer = [&](const char* content) {
    // The names stay the same in each round and only the content changes, so a second call makes
    // the installed segments outdated by their hashes.
    offered->SegmentResources = {server.Publish("/bonus.zip", "zh[s$bonus]", {{"bonus", content}}),
                                 server.Publish("/more.zip", "zh[s$more]", {{"more", content}})};
    Forget();
  };
  const auto outcome = [&](const ISubAppDownloadDetailPtr& download) {
    EXPECT_TRUE(Becomes([&] { return download->IsDone(); }));
    return download->Exception() ? download->Exception()->Message() : "";
  };
  offer("one");
  EXPECT_EQ(outcome(manager->DownloadSegment("inside", "bonus")), "");
  EXPECT_EQ(outcome(manager->DownloadSegment("inside", "more")), "");
  const auto isThere = [&] {
    return manager->IsInstalled("inside", "bonus") && manager->IsInstalled("inside", "more");
  };
  // Asking can strike a segment from the record, so one good answer isn't enough; the later ones
  // must not lose it.
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(isThere()) << i;

  offer("two");
  EXPECT_TRUE(manager->NeedsUpdateSegmentSync("inside", "more"));
  EXPECT_EQ(outcome(manager->DownloadSegment("inside", "more")), "");
  // Only "more" was fetched again, so "bonus" still has its first content: "one" and "two".
  EXPECT_EQ(Content(At("subapp/inside/bonus")) + Content(At("subapp/inside/more")), "onetwo");

  // This moves the root from the package to the device. The segments that were there before the
  // main part have to survive it.
  EXPECT_EQ(outcome(manager->Download("inside")), "");
  EXPECT_EQ(manager->GetSubAppResourceRoot("inside"), At("subapp/inside"));
  EXPECT_TRUE(isThere());
}

TEST_F(BundleManagerTest, DeletesOneSubAppAndNothingElse) {
  // Its name begins with "s1", so a deletion that compared only the beginnings of names or keys
  // would hit it as well.
  PutSubApp(At("subapp/s10"));
  const auto all = Names(At(""));
  // None of these names a sub-app's own folder, and the list of files must be the same afterwards.
  for (const char* id : {"", ".", "..", "../app-launch", "s1/"}) manager->Delete(id);
  EXPECT_EQ(Names(At("")), all);

  catalog->byId.Set("s10", offered);
  const auto other = manager->Download("s10");
  const auto segment = manager->DownloadSegment("s1", "bonus");
  manager->Delete("s1");
  EXPECT_FALSE(Files::DirectoryExists(folder));
  EXPECT_EQ(segment->Status(), Status::Stopped);
  EXPECT_NE(other->Status(), Status::Stopped);
  EXPECT_TRUE(Files::FileExists(At("subapp/s10/.integrity")));
  EXPECT_TRUE(Becomes([&] { return other->IsDone(); }));
}

TEST_F(BundleManagerTest, DeletesAlsoWhatAnUpdateStillWrites) {
  // The test holds the lock as a running update would. Delete has to return nevertheless, since
  // the lock is released further down on this same thread.
  auto update = FolderLock::Take(folder, {}).Result();
  manager->Delete("s1");
  Put(folder + "/hotfix.dll.bytes", "all that had changed");
  Put(folder + "/.integrity");
  Put(archives + "/main.zip", "half");
  // Releasing the lock lets the deletion finish, and it takes what was written after the call, the
  // archives included.
  update = nullptr;
  EXPECT_TRUE(RunUntil([&] { return !Files::DirectoryExists(folder) && !Files::DirectoryExists(archives); }));
}

TEST_F(BundleManagerTest, DownloadsOneAfterAnother) {
  for (const char* id : {"a", "b", "c"}) catalog->byId.Set(id, offered);
  const auto downloads = manager->DownloadManager();
  const auto a = manager->Download("a"), b = manager->Download("b");
  const auto c = manager->DownloadSegment("c", "x");
  // The same key gives the same download while it is still wanted.
  EXPECT_EQ(manager->Download("a"), a);
  EXPECT_EQ(downloads->GetByKey("c~x"), c);
  EXPECT_EQ(b->Status(), Status::Ready);
  // One runs and two wait, so there is nothing to clean.
  downloads->Clean(DL::CleanMode::DoneAndStopped);
  EXPECT_EQ(downloads->DownloadList().size(), 3);

  // Starting over stops the old download and puts the new one at the end of the queue, so b moves
  // up.
  const auto again = downloads->Download("a", true);
  EXPECT_EQ(a->Status(), Status::Stopped);
  EXPECT_EQ(b->Status(), Status::Running);  // it was asked for earlier
  EXPECT_EQ(again->Status(), Status::Ready);
  // The new one is last, so b and c have ended by then as well and the list is empty.
  EXPECT_TRUE(Becomes([&] { return again->IsDone(); }));
  EXPECT_EQ(b->Status(), Status::Success);
  EXPECT_EQ(again->Status(), Status::Success);
  EXPECT_THAT(downloads->DownloadList(), IsEmpty());
  EXPECT_TRUE(manager->IsInstalled("a"));
  EXPECT_THROW(manager->DownloadSegment("a", " "), Exception);
  EXPECT_THROW(manager->Download("../x"), ArgumentException);
}

TEST_F(BundleManagerTest, KeepsWhatWasStoppedBeforeItsTurn) {
  for (const char* id : {"a", "b"}) catalog->byId.Set(id, offered);
  const auto a = manager->Download("a"), stopped = manager->Download("b");
  stopped->Stop();
  const auto b = manager->Download("b");
  EXPECT_NE(b, stopped);
  // The running one leaves the list when it is stopped, and the turn passes over the stopped entry
  // to the new b. An entry that was stopped while it waited stays until Clean.
  a->Stop();
  EXPECT_EQ(b->Status(), Status::Running);
  EXPECT_EQ(manager->Download("b"), b);
  EXPECT_THAT(manager->DownloadManager()->DownloadList(), ElementsAre(stopped, b));
  manager->DownloadManager()->Clean(DL::CleanMode::DoneAndStopped);
  EXPECT_THAT(manager->DownloadManager()->DownloadList(), ElementsAre(b));
  EXPECT_TRUE(Becomes([&] { return b->IsDone(); }));
}

TEST_F(BundleManagerTest, FindsCatalogsOnTheDeviceAndInThePackage) {
  struct Catalogs : IContentCatalogs {
    Task<bool> Load(Text path, Text id, Text root) override {
      loaded.push_back(fmt::format("{} {} {}", id, path, root));
      return Task<bool>::Completed(true);
    }
    Task<bool> LoadSub(Text path, Text id, Text identifier, Text root) override {
      // Both kinds of loading end up in one list, told apart by the slash in the id.
      return Load(path, id + "/" + identifier, root);
    }
    bool Remove(const Text&) override { return true; }
    bool RemoveSub(const Text&, const Text&) override { return false; }
    std::vector<std::string> loaded;
  };
  const auto catalogs = std::make_shared<Catalogs>();
  IContentCatalogs::Install(catalogs);
  Put(folder + "/maps.catalog.json");
  const auto load = [&](Task<bool> task) {
    // Loading needs frames as well as turns, so each look at the task steps one frame of no
    // length.
    EXPECT_TRUE(RunUntil([&] { return Frame::Step(0), task.IsCompleted(); }));
    return task.Result();
  };
  EXPECT_TRUE(load(manager->LoadCatalog("s1")));
  EXPECT_TRUE(load(manager->LoadCatalog("inside")));
  // The identifier is "Maps" and the file "maps.catalog.json", so the name is looked up in lower
  // case.
  EXPECT_TRUE(load(manager->LoadSubCatalog("s1", "Maps")));
  EXPECT_FALSE(load(manager->LoadCatalog("nowhere")));
  EXPECT_FALSE(load(manager->LoadSubCatalog("s1", "")));
  EXPECT_THROW(load(manager->LoadSubCatalog("s1", "../x")), ArgumentException);
  // Three entries for six requests: the failed ones never got as far as the loader.
  EXPECT_THAT(catalogs->loaded, ElementsAre(fmt::format("s1 {0}/catalog.json {0}", folder),
                                            fmt::format("inside {0}/catalog.json {0}", InPackage("subapp/inside")),
                                            fmt::format("s1/Maps {0}/maps.catalog.json {0}", folder)));
}

}  // namespace
}  // namespace App::Main
