/*
 * Downloads sub-apps with the real ModularSubAppDownloader from a test server and compares what is
 * left: files, integrity markers, error text, requests and analytics. A test alters what the
 * catalog or the server says, starts modules through Start or Run, and waits through Outcome.
 * ModularDownload looks at transfers and their failures, ModulesOfACatalog at what a later run
 * keeps or fetches again. Runs within a test share folder, catalog and request log, so their order
 * counts.
 */
#include <regex>

#include "modular_fixture.h"

namespace App::Main {
namespace {

// Ends a run that found nothing to fetch: all is up to date, or the segment asked for is unknown
// or has no address.
constexpr const char* kNothing = "[DataEmpty] 没有下载任何内容";

class ModularDownload : public ModularTest {
 public:
  /// With the main archive half there, `reaction` follows.
  Text Interrupted(const Action<ModularSubAppDownloader&>& reaction) {
    // 50 of the 100 bytes come and then the server falls silent, so the download can't finish
    // before the reaction.
    server.Serve("/main.zip", {.body = Noise(100), .stallAfter = 50});
    const auto download = Start({MainPart()});
    EXPECT_TRUE(Becomes([&] { return download->Progress() > 0; }));
    reaction(*download);
    return Outcome(download);
  }
};

TEST_F(ModularDownload, InstallsASubApp) {
  const auto download = Start({MainPart()});
  std::vector<float> progress;
  download->AddOnProgress([&](float value) { progress.push_back(value); });
  EXPECT_EQ(Outcome(download), nullptr);
  EXPECT_EQ(download->Status(), Status::Success);
  EXPECT_EQ(Installed("res/a"), "one");
  EXPECT_TRUE(manager->IsInstalled("s1"));
  EXPECT_FALSE(manager->NeedsUpdateSync("s1"));
  EXPECT_THAT(Names(archives), IsEmpty());
  EXPECT_TRUE(std::ranges::is_sorted(progress));
  EXPECT_FLOAT_EQ(progress.back(), 1);

  std::vector<std::string> keys;
  const auto event = LastEvent();
  for (const auto& entry : *event) keys.push_back(entry.key.String());
  EXPECT_THAT(keys, ElementsAre("eventType", "projectCode", "subAppId", "from", "duration", "region", "network", "lang",
                                "modules", "filesCount", "sizeTotal", "spec"));
  EXPECT_EQ(Told("eventType"), "SUCCESS");
  EXPECT_EQ(Told("region"), "CN");
  EXPECT_EQ(Run({MainPart()}), kNothing);
}

TEST_F(ModularDownload, CountsEachRunOfAModuleAnew) {
  // The same module object serves two downloads. If it kept the files counted in the first, the
  // second run would not end with kNothing.
  const ModulePtr module = MainPart();
  EXPECT_EQ(Run({module}), nullptr);
  EXPECT_EQ(Run({module}), kNothing);
}

TEST_F(ModularDownload, TriesEachAddressOnce) {
  offered->DefaultResource->DownloadUrls = {server.Url("/gone"), server.Url("/gone2"), server.Url("/main.zip")};
  EXPECT_EQ(Run({MainPart()}), nullptr);
  EXPECT_THAT(Asked("HEAD"), ElementsAre("/gone", "/gone2", "/main.zip", "/code.zip"));

  PublishMain("2.0.0", "two");
  // The new version has only a dead address, so there is nothing to fall back on. The failure
  // comes before unpacking, which is why the marker of the installed version is still there.
  offered->DefaultResource->DownloadUrls = {server.Url("/gone")};
  EXPECT_THAT(Run({MainPart()}).String(), testing::StartsWith("[HttpError] "));
  EXPECT_EQ(Told("eventType"), "ERROR");
  EXPECT_EQ(Told("errorType"), "HttpError");
  EXPECT_EQ(Told("stage"), "downloading");
  EXPECT_EQ(Told("currentModule"), "MainPart");
  EXPECT_TRUE(HasMarker());
}

TEST_F(ModularDownload, EndsWithTheNetworkOrWhenItIsStopped) {
  EXPECT_EQ(
      Interrupted([&](auto&) { device->network = Sys::NetworkInfoValue::Disconnected; }), "[NetworkError] 网络被关闭");
  EXPECT_EQ(Told("eventType"), "ERROR");
  device->network = Sys::NetworkInfoValue::Local;
  EXPECT_EQ(Interrupted([](auto& download) { download.Stop(); }), "The operation was canceled.");
  EXPECT_EQ(Told("eventType"), "CANCEL");
  EXPECT_EQ(Told("errorType"), "OperationCanceledException");
  EXPECT_EQ(Interrupted([](auto& download) {
              download.Interrupt();
              download.Dispose();
            }),
            "The operation was canceled.");
  // Three runs ended but only two events were sent: the one that was interrupted and then disposed
  // of reports nothing.
  EXPECT_EQ(shell->calls.size(), 2u);
}

TEST_F(ModularDownload, TellsItsListenersInOrder) {
  const auto owner = std::make_shared<Lumora::Corla::SimpleDestroyable>();
  std::vector<std::string> told;
  const auto listen = [&](ModularSubAppDownloader& download) {
    download.SetCallbacks(owner, nullptr, [&](bool success) { told.push_back(success ? "success" : "failure"); });
  };
  const auto download = Start({MainPart()});
  download->AddComplete([&] { told.push_back("complete"); });
  listen(*download);
  EXPECT_THROW(download->AddModule(MainPart()), InvalidOperationException);
  EXPECT_EQ(Outcome(download), nullptr);
  listen(*download);
  // The success callback precedes the complete listener although that was added first. The third
  // word comes from the second listen call, which finds the download over and is answered at once.
  EXPECT_THAT(told, ElementsAre("success", "complete", "success"));
  owner->Dispose();
  listen(*download);
  EXPECT_EQ(told.size(), 3u);
  EXPECT_EQ(Run({}), "[DataEmpty] 没有可以执行的下载模块");
}

TEST_F(ModularDownload, HasAnotherKeyEachTime) {
  const ModularSubAppDownloader download("s1");
  const Text key = download.Key();
  EXPECT_NE(key, download.Key());
  // The third group starts with 4 and the fourth with 8, 9, a or b, as in a random UUID of version
  // 4.
  EXPECT_TRUE(std::regex_match(
      key.String(), std::regex("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}")));
}

TEST_F(ModularDownload, LeavesTheOldVersionAloneWhenAnArchiveIsNoGood) {
  EXPECT_EQ(Run({MainPart()}), nullptr);
  // The sound entry comes first and the one that climbs out of the folder second. That res/a still
  // says "one" shows that the bad name is noticed before any file is changed.
  offered->DefaultResource = server.Publish("/evil.zip", {{"res/a", "evil"}, {"../../evil", "evil"}});
  EXPECT_THAT(Run({MainPart()}).String(), HasSubstr("is no name"));
  EXPECT_EQ(Installed("res/a"), "one");
  EXPECT_TRUE(HasMarker());
  EXPECT_THAT(Names(archives), IsEmpty());
}

class ModularDownloadOnAFullDisk : public ModularDownload {
 public:
  void SetUp() override {
    if (!FillDisk()) GTEST_SKIP() << "A disk can't be mounted here.";
    ModularDownload::SetUp();
    PublishMain("1.0.0", Noise(200'000));
  }
};

TEST_F(ModularDownloadOnAFullDisk, LeavesNothing) {
  EXPECT_THAT(Run({MainPart()}).String(), testing::StartsWith("[StorageIOError] Disk full"));
  EXPECT_FALSE(Files::DirectoryExists(archives));
  PublishMain("1.0.0", "small");
  EXPECT_EQ(Run({MainPart()}), nullptr);
}

TEST_F(ModularDownload, TakesNoMoreThanTheCatalogSays) {
  // The server announces more bytes than the catalog's FileSize, so the run ends before any GET,
  // which is what Asked lists by default.
  server.Serve("/main.zip", {.body = Noise(100'000)});
  EXPECT_THAT(Run({MainPart()}).String(), testing::StartsWith("[ChecksumMismatch] The server announces 100000 bytes"));
  EXPECT_THAT(Asked(), IsEmpty());
  // This body has just the length that the catalog gives, so the size passes and only the checksum
  // can tell that the content is wrong.
  server.Serve("/main.zip", {.body = Noise(static_cast<size_t>(offered->DefaultResource->FileSize))});
  EXPECT_EQ(Run({MainPart()}), "[ChecksumMismatch] 校验码验证失败");
  EXPECT_THAT(Names(archives), IsEmpty());
}

TEST_F(ModularDownload, TrustsNoArchiveWithoutAChecksumThatCameByHttp) {
  offered->SegmentResources = {PublishSegment("extra", "good")};
  EXPECT_EQ(Run({MainPart()}), nullptr);
  offered->SegmentResources[0]->FileHash = "";
  EXPECT_THAT(Run({Segments({"extra"})}).String(), HasSubstr("may only come by https"));
  EXPECT_EQ(Installed("extra.txt"), "no file");
}

TEST_F(ModularDownload, CountsWhatItUnpacked) {
  offered->DefaultResource = server.Publish("/1/x.zip", {{"a", "1"}});
  // The archives hold 1 + 3 = 4 entries, but "a" is in both, so only three files can come out and
  // the count fails. By then the marker has already been removed.
  offered->CodeResource = server.Publish("/2/x.zip", {{"a", "2"}, {"b", "2"}, {"c", "2"}});
  EXPECT_EQ(Run({MainPart()}), "[FileNumberMismatch] 解压后文件数量不匹配");
  EXPECT_FALSE(HasMarker());
  EXPECT_THAT(Names(archives), IsEmpty());

  offered->CodeResource = server.Publish("/2/x.zip", {{"b", "2"}});  // of the same name, but with other files
  EXPECT_EQ(Run({MainPart()}), nullptr);
  // "12" is "a" from the first archive and "b" from the second, so the two archives named x.zip
  // didn't get in each other's way.
  EXPECT_EQ(Installed("a") + Installed("b"), "12");
}

TEST_F(ModularDownload, RunsOnceAtATimeForEachFolder) {
  const auto first = Start({MainPart()});
  // Both are started before either is waited for. The second finds the work of the first done, so
  // each archive is asked for once.
  const auto second = Start({MainPart()});
  EXPECT_EQ(Outcome(first), nullptr);
  EXPECT_EQ(Outcome(second), kNothing);
  EXPECT_THAT(Asked(), ElementsAre("/main.zip", "/code.zip"));
}

class ModulesOfACatalog : public ModularTest {};

TEST_F(ModulesOfACatalog, ReplaceADefectiveSubAppWhole) {
  EXPECT_EQ(Run({MainPart()}), nullptr);
  Put(folder + "/old");
  // Without this file the sub-app is defective. The folder is then replaced as a whole and not
  // patched, so the stray file "old" goes too.
  Files::DeleteFile(folder + "/hotfix.dll.bytes");
  EXPECT_EQ(Run({MainPart()}), nullptr);
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
  EXPECT_EQ(Installed("old"), "no file");
}

TEST_F(ModulesOfACatalog, TakeNothingHalfNewForOld) {
  const auto old = offered->DefaultResource;
  EXPECT_EQ(Run({MainPart()}), nullptr);

  offered->DefaultResource = server.Publish("/new.zip", {{"res/a", "two"}});
  const auto update = Start({MainPart()});
  StopAtUnpacking(update);
  EXPECT_EQ(Outcome(update), "The operation was canceled.");
  Put(folder + "/res/a", "half");
  SubAppCacheInfoCenter::Purge();  // as in the next run of the app

  offered->DefaultResource = old;  // meanwhile the server has taken the update back
  EXPECT_EQ(Run({MainPart()}), nullptr);
  EXPECT_EQ(Installed("res/a"), "one");
  EXPECT_TRUE(HasMarker());
  // The second /main.zip shows that the old version isn't taken for installed although the catalog
  // offers it again: the folder may hold files of the update. The code archive had not changed and
  // isn't fetched twice.
  EXPECT_THAT(Asked(), ElementsAre("/main.zip", "/code.zip", "/new.zip", "/main.zip"));
}

TEST_F(ModulesOfACatalog, TakeNothingForWholeThatAManagersDownloadLeftHalf) {
  const auto offerLanguages = [&](const Text& content) {
    offered->LangResources = {
        server.Publish("/zh.zip", "zh", {{"zh", content}}), server.Publish("/en.zip", "en", {{"en", content}})};
    offered->SegmentResources = {PublishSegment("a", content)};
  };
  offerLanguages("1");
  EXPECT_EQ(Run({MainPart(), Segments({"a"})}), nullptr);

  offerLanguages("2");
  const auto update = std::dynamic_pointer_cast<BundleSubAppDownloader>(manager->Download("s1", true));
  StopAtUnpacking(update);
  // With the language changed, the run completes the main part in English, while the zh pack and
  // segment "a" stay as the stopped update left them. So the sub-app counts as installed now, but
  // no longer after the change back to zh.
  device->language = "en";
  EXPECT_EQ(Run({MainPart()}), nullptr);
  EXPECT_TRUE(manager->IsInstalled("s1"));
  EXPECT_FALSE(manager->IsInstalled("s1", "a"));
  device->language = "zh";
  manager->InvalidateCache();  // as in the next run of the app
  EXPECT_FALSE(manager->IsInstalled("s1"));
}

TEST_F(ModulesOfACatalog, BeginAnewWhenOnlyTheMarkerIsMissing) {
  offered->SegmentResources = {PublishSegment("a", "1"), PublishSegment("b", "1")};
  EXPECT_EQ(Run({MainPart(), Segments({"a", "b"})}), nullptr);
  SubAppManageUtil::RemoveIntegrityFile(folder);
  // The markers of the main part and of "a" are removed, that of "b" stays. So both main archives
  // and /a.zip are fetched again, while "b" outlives the new main install and isn't asked for.
  SubAppManageUtil::RemoveIntegrityFile(folder, "a");
  SubAppCacheInfoCenter::Purge();
  EXPECT_EQ(Run({MainPart()}), nullptr);
  EXPECT_TRUE(HasMarker());
  EXPECT_EQ(Run({Segments({"a", "b"})}), nullptr);
  EXPECT_TRUE(manager->IsInstalled("s1", "a") && manager->IsInstalled("s1", "b"));
  EXPECT_THAT(Asked(), ElementsAre("/main.zip", "/code.zip", "/a.zip", "/b.zip", "/main.zip", "/code.zip", "/a.zip"));
}

TEST_F(ModulesOfACatalog, GoOnWithWhatAnInterruptedRunLeftAlone) {
  offered->SegmentResources = {PublishSegment("a", "1")};
  EXPECT_EQ(Run({MainPart(), Segments({"a"})}), nullptr);
  PublishMain("2.0.0", "two");
  const auto update = Start({MainPart()});
  StopAtUnpacking(update);
  EXPECT_EQ(Outcome(update), "The operation was canceled.");

  EXPECT_EQ(Run({MainPart()}), nullptr);
  EXPECT_EQ(Installed("res/a"), "two");
  EXPECT_TRUE(manager->IsInstalled("s1", "a"));
  EXPECT_THAT(Asked(), ElementsAre("/main.zip", "/code.zip", "/a.zip", "/main.zip", "/main.zip"));
}

TEST_F(ModulesOfACatalog, KeepWhatElseIsInstalled) {
  offered->SegmentResources = {PublishSegment("a", "1"), PublishSegment("b", "1")};
  EXPECT_EQ(Run({MainPart(), Segments({"a", "b"})}), nullptr);
  EXPECT_TRUE(manager->IsInstalled("s1", "a") && manager->IsInstalled("s1", "b"));

  PublishMain("2.0.0", "two");
  EXPECT_EQ(Run({MainPart()}), nullptr);
  EXPECT_TRUE(manager->IsInstalled("s1", "a") && manager->IsInstalled("s1", "b"));
  EXPECT_FALSE(manager->NeedsUpdateSegmentSync("s1", "a"));

  offered->SegmentResources.Set(0, PublishSegment("a", "2"));
  // Odd content shows whether "b" is installed again, since a new install would write its own text
  // over it.
  Put(SubAppManageUtil::GetIntegrityFileName(folder, "b"), "untouched");
  EXPECT_EQ(Run({Segments({"a", "b"})}), nullptr);
  EXPECT_EQ(Installed("a.txt"), "2");
  EXPECT_EQ(Installed(".integrity_b"), "untouched");
  EXPECT_THAT(Asked(), ElementsAre("/main.zip", "/code.zip", "/a.zip", "/b.zip", "/main.zip", "/a.zip"));
  EXPECT_EQ(Run({Segments({"a", "none"})}), kNothing);
}

TEST_F(ModulesOfACatalog, InstallEverySegmentWithTheMainPart) {
  offered->SegmentResources = {PublishSegment("a", "1")};
  EXPECT_EQ(Run({MainPart(true)}), nullptr);
  EXPECT_EQ(Installed("a.txt"), "1");
  EXPECT_TRUE(HasMarker(SubAppManageUtil::ALL_SEGMENTS));
  EXPECT_TRUE(manager->IsInstalled("s1", "a"));
}

TEST_F(ModulesOfACatalog, DontCountASegmentAsInstalledThatHasNoAddress) {
  const auto a = PublishSegment("a", "1"), b = PublishSegment("b", "1");
  // Segment "a" is in the catalog but can't be fetched. "b" is installed all the same, but the
  // marker for all segments must stay away, or "a" would count as installed.
  const auto addresses = std::exchange(a->DownloadUrls, {});
  offered->SegmentResources = {a, b};
  EXPECT_EQ(Run({MainPart(true)}), nullptr);
  EXPECT_EQ(Installed("b.txt"), "1");
  EXPECT_FALSE(HasMarker(SubAppManageUtil::ALL_SEGMENTS));
  EXPECT_EQ(Run({Segments({"a"})}), kNothing);
  EXPECT_FALSE(HasMarker("a"));

  a->DownloadUrls = addresses;
  EXPECT_EQ(Run({Segments({"a"})}), nullptr);
  EXPECT_EQ(Installed("a.txt"), "1");
}

TEST_F(ModulesOfACatalog, FindExtraSegmentsOnceTheSubAppIsThere) {
  const auto extra = [] {
    return std::make_shared<SubAppExtraSegmentsDownloader>("s1", SegmentsDownloadPolicy::Minimal);
  };
  offered->SegmentResources = {PublishSegment("x", "1")};
  // The list of base segments is inside the code archive. Alone, the extra module finds nothing to
  // fetch; behind the main part it sees the launch options that were just installed and finds "x".
  offered->CodeResource = server.Publish(
      "/code.zip", {{"hotfix.dll.bytes", ""}, {"launchOptions.json", R"({"subAppBaseSegments":["x"]})"}});
  EXPECT_EQ(Run({extra()}), kNothing);
  EXPECT_EQ(Run({MainPart(), extra()}), nullptr);
  EXPECT_EQ(Installed("x.txt"), "1");
  EXPECT_TRUE(HasMarker("x"));
}

TEST_F(ModulesOfACatalog, RefuseWhatCannotNameAFolder) {
  for (const char* id : {"", " ", "..", "a/b"}) {
    EXPECT_THROW(SubAppMainPartDownloader(id, false), ArgumentException) << id;
  }
  EXPECT_THROW(Segments({}), ArgumentNullException);
}

}  // namespace
}  // namespace App::Main
