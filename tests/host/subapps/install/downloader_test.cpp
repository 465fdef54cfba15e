/*
 * Checks the installation of sub-apps and segments against a local server, from the offered
 * catalog entry to the files, the record and the marker on disk. A test changes what is offered or
 * served, runs a download with Install and compares the outcome as text. The marker is what makes
 * a folder count as installed, and the record of archive hashes decides what the next update
 * fetches. After a failure the tests look for the old version intact or no valid one, and for a
 * next attempt that succeeds.
 */
#include "host/subapps/installations.h"

namespace App::Main {
namespace {

struct Owner : Lumora::Corla::SimpleDestroyable {};

TEST_F(InstallTest, BringsEverythingTheMarkerLast) {
  // Two languages are offered, but only the files of the current one, zh, are fetched, and the
  // record below lists just that one.
  offered->LangResources = {server.Publish("/zh.zip", "zh", {{"res#lang_zh/b", "zh"}}),
                            server.Publish("/en.zip", "en", {{"res#lang_en/b", "en"}})};
  Run("main");
  const auto download = NewDownload();
  const auto owner = std::make_shared<Owner>();
  std::vector<std::string> told;
  std::vector<float> progress;
  // Reads the marker at the moment of completion, which shows that it is already written when
  // listeners are told. The callback with the result comes after them.
  download->AddComplete([&] { told.push_back("complete " + Content(folder + "/.integrity").substr(0, 2)); });
  download->SetCallbacks(
      owner, [&](float value) { progress.push_back(value); },
      [&](bool success) { told.push_back(success ? "done" : "failed"); });

  EXPECT_EQ(Install(download), "Success");
  EXPECT_THAT(Names(folder), ElementsAre(".integrity", "app.version.json", "catalog.json", "download_cache.dat",
                                         "entries.json", "hotfix.dll.bytes", "res/a", "res#lang_zh/b"));
  EXPECT_THAT(told, ElementsAre("complete 20", "done"));
  EXPECT_TRUE(std::ranges::is_sorted(progress));
  EXPECT_EQ(download->Progress(), 1);
  // The archives may be deleted a little after the download has ended, so the test waits for it.
  EXPECT_TRUE(RunUntil([&] { return Names(archives).empty(); }));

  const auto record = LMJson::Deserialize(Record())->To<SubAppModelPtr>();
  EXPECT_EQ(record->Id, "s1");
  EXPECT_EQ(record->CodeResource->FileHash, offered->CodeResource->FileHash);
  EXPECT_EQ(record->LangResources.Length(), 1);
  ASSERT_EQ(shell->calls.size(), 1);
  EXPECT_THAT(shell->calls[0],
              testing::MatchesRegex(R"(analysis/orvaneRecordEvent \{"eventName":"NIMBRA_SADL","customMap":\{)"
                                    R"("eventType":"SUCCESS","subAppId":"s1","from":"main","duration":[0-9]+,)"
                                    R"("region":"CN","lang":"zh","sizeTotal":0,"network":2,"spec":1\}\})"));

  bool hasSucceeded = false;
  // A callback set after the end is called at once with the result, so nobody waits for an end
  // that has passed.
  download->SetCallbacks(nullptr, nullptr, [&](bool success) { hasSucceeded = success; });
  EXPECT_TRUE(hasSucceeded);
  // What is offered is already installed, so there is nothing to fetch. This is reported as a
  // failure, but the installation stays valid.
  EXPECT_EQ(Install(), "Failed: [DataEmpty] 没有可以下载的内容");
  EXPECT_THAT(shell->calls[1], HasSubstr(R"("eventType":"ERROR")"));
  EXPECT_THAT(shell->calls[1], HasSubstr(R"("errorType":"DataEmpty","region":"CN","network":2,"progress":0,)"
                                         R"("sizeTotal":0,"stage":"downloadFilesCheck","filesCount":0,"filesLeft":0,)"
                                         R"("spec":1,"lang":"zh"})"));
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
}

TEST_F(InstallTest, AnUpdateFetchesOnlyWhatChangedAndForgetsNothing) {
  offered->SegmentResources = {server.Publish("/bonus.zip", "zh[s$bonus]", {{"res/bonus", "bonus"}})};
  ASSERT_EQ(Install(NewDownload(SegmentsDownloadPolicy::All)), "Success");
  EXPECT_TRUE(SubAppManageUtil::CheckIntegrity(folder, "bonus"));
  // Only the code archive changes below, so the update may add exactly one request to this number.
  const size_t before = server.Requests("GET").size();

  // While it downloads, the memory of records ends, and the server offers something newer still.
  offered->CodeResource = server.Publish("/code.zip", {{"hotfix.dll.bytes", "code two"}});
  const Text two = offered->CodeResource->FileHash;
  const auto download = NewDownload();
  const auto owner = std::make_shared<Owner>();
  download->SetCallbacks(
      owner,
      [&](float) {
        SubAppCacheInfoCenter::Purge();
        // Copies both the entry and its code resource, so the models the running download holds
        // aren't changed. The hash "three" must not get into the record, which has to describe
        // what was really unpacked.
        const auto newer = std::make_shared<SubAppModel>(*offered);
        newer->CodeResource = std::make_shared<Model::ResourceModel>(*offered->CodeResource);
        newer->CodeResource->FileHash = "three";
        catalog->byId.Set("s1", newer);
      },
      nullptr);
  ASSERT_EQ(Install(download), "Success");
  EXPECT_EQ(server.Requests("GET").size(), before + 1);
  EXPECT_EQ(Content(folder + "/hotfix.dll.bytes"), "code two");
  EXPECT_EQ(Content(folder + "/res/a"), "one");
  const auto record = LMJson::Deserialize(Record())->To<SubAppModelPtr>();
  EXPECT_EQ(record->CodeResource->FileHash, two);
  // The update didn't ask for the segment, yet the record still has to list it.
  EXPECT_EQ(record->SegmentResources.Length(), 1);
}

TEST_F(InstallTest, ARecordOfFilesThatAreGoneIsNotBelieved) {
  ASSERT_EQ(Install(), "Success");
  // The marker and the record still claim a complete installation. If the record were believed,
  // this install would end with DataEmpty and the files would stay missing.
  Files::DeleteFile(folder + "/entries.json");
  Files::DeleteFile(folder + "/res/a");
  EXPECT_EQ(Install(), "Success");
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
  EXPECT_EQ(Content(folder + "/res/a"), "one");
}

TEST_F(InstallTest, ASegmentHasItsOwnMarker) {
  ASSERT_EQ(Install(), "Success");
  // The key names both the language and, behind "s$", the segment. The downloader below gets only
  // "bonus" and has to find it.
  offered->SegmentResources = {server.Publish("/bonus.zip", "zh[s$bonus]", {{"res/bonus", "bonus"}})};
  const auto segment = std::make_shared<BundleSubAppDownloaderSegment>(nullptr, "s1", folder, "bonus");
  EXPECT_EQ(segment->Key(), "s1~bonus");
  EXPECT_EQ(Install(segment), "Success");
  EXPECT_TRUE(Files::FileExists(folder + "/.integrity_bonus"));
  EXPECT_FALSE(SubAppManageUtil::CheckIntegrity(folder, "other"));
  EXPECT_EQ(Content(folder + "/res/bonus"), "bonus");
}

TEST_F(InstallTest, ASegmentStaysAsItIsUntilItsSubAppIsRenewed) {
  const auto offer = [&](const Text& version) {
    PublishMain(version, version);
    offered->SegmentResources = {server.Publish("/bonus.zip", "zh[s$bonus]", {{"res/bonus", version}})};
  };
  const auto installBonus = [&] {
    return Install(std::make_shared<BundleSubAppDownloaderSegment>(nullptr, "s1", folder, "bonus"));
  };
  offer("1.0.0");
  ASSERT_EQ(Install(), "Success");
  ASSERT_EQ(installBonus(), "Success");
  offer("1.1.0");
  // The offered segment belongs to 1.1.0, but the sub-app on disk is still 1.0.0. Mixing the two
  // is avoided by treating the segment as having nothing to fetch.
  EXPECT_THAT(installBonus(), HasSubstr("DataEmpty"));
  EXPECT_EQ(Content(folder + "/res/bonus"), "1.0.0");
  ASSERT_EQ(Install(), "Success");
  // Renewing the sub-app doesn't touch the segment's files, but from now on the new segment may be
  // installed.
  EXPECT_EQ(Content(folder + "/res/bonus"), "1.0.0");
  EXPECT_EQ(installBonus(), "Success");
  EXPECT_EQ(Content(folder + "/res/bonus"), "1.1.0");
}

TEST_F(InstallTest, DeletesWhatEarlierVersionsHaveLeft) {
  for (const char* name : {"main-1a2b.zip", "main-1a2b.zip.part", "code.zip"}) Put(archives + "/" + name, "half");
  // The main archive can't be fetched, so this shows that the old files are deleted even in a run
  // that fails.
  server.Serve("/main.zip", {.status = 404});
  EXPECT_THAT(Install(), HasSubstr("HttpError"));
  EXPECT_THAT(Names(archives), ElementsAre("code.zip"));  // this download may go on
}

TEST_F(InstallTest, TriesEachAddressThreeTimes) {
  auto& urls = offered->CodeResource->DownloadUrls;
  urls = {server.Url("/missing.zip"), server.Url("/code.zip")};
  ASSERT_EQ(Install(), "Success");
  std::vector<std::string> tries;
  for (const std::string& line : console.Take()) {
    // Keeps the text behind the last slash of a log line, such as "missing.zip, try: 1".
    if (line.find("downloading code") != line.npos) tries.push_back(line.substr(line.rfind('/') + 1));
  }
  EXPECT_THAT(
      tries, ElementsAre("missing.zip, try: 1", "missing.zip, try: 2", "missing.zip, try: 3", "code.zip, try: 1"));
}

TEST_F(InstallTest, ArchivesOfOneNameDontReplaceEachOther) {
  // The main archive is called main.zip too. In one folder the second would overwrite the first if
  // it weren't given another name.
  offered->CodeResource = server.Publish("/code/main.zip", {{"hotfix.dll.bytes", "code"}});
  EXPECT_EQ(Install(), "Success");
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
}

/// What goes wrong with the second archive, after one version is installed.
struct Fault {
  const char* name;
  // Runs when the first version is installed and 2.0.0 is already offered, so it can spoil either
  // archive.
  std::function<void(InstallTest&)> arrange;
  // Only the start of the outcome, as the rest may vary.
  const char* outcome;
  // False where the fault shows only during the unpacking, when old files have already been
  // replaced.
  bool staysInstalled = true;
};

class FailedUpdate : public InstallTest, public testing::WithParamInterface<Fault> {};

TEST_P(FailedUpdate, LeavesTheOldVersionOrNone) {
  ASSERT_EQ(Install(), "Success");
  // Lists the whole folder of sub-apps, so temporary files left beside the sub-app would show as
  // well.
  const auto before = Names(At("subapp"));
  const Text record = Record();
  PublishMain("2.0.0", "two");
  GetParam().arrange(*this);
  EXPECT_THAT(Install(), testing::StartsWith(GetParam().outcome));

  EXPECT_EQ(SubAppManageUtil::IsValid(folder, false), GetParam().staysInstalled);
  if (GetParam().staysInstalled) {
    EXPECT_EQ(Record(), record.String());
    EXPECT_EQ(Names(At("subapp")), before);
    EXPECT_EQ(Content(folder + "/res/a"), "one");
  }
  // This is where "../outside" would lead from the sub-app's folder.
  EXPECT_FALSE(Files::FileExists(At("subapp/outside")));

  // With a good archive, the next attempt ends well.
  device->network = Sys::NetworkInfoValue::Local;
  PublishMain("3.0.0", "three");
  offered->CodeResource = server.Publish("/code.zip", {{"hotfix.dll.bytes", "code three"}});
  EXPECT_EQ(Install(), "Success");
  EXPECT_EQ(SubAppManageUtil::LoadVersion(folder)->Version(), "3.0.0");
  EXPECT_EQ(Content(folder + "/hotfix.dll.bytes"), "code three");
}

void OfferCode(InstallTest& test, PackageServer::Entries entries) {
  test.offered->CodeResource = test.server.Publish("/code.zip", entries);
}

/// An archive that says another size of its first entry than it has.
Text LyingArchive() {
  std::string archive = PackageServer::Archive({{"hotfix.dll.bytes", std::string(100'000, 'x')}}).String();
  // The uncompressed size stands at byte 22 of a ZIP's local header and at byte 24 of its central
  // entry. Its lowest byte becomes 1, which turns 100,000 (0x186A0) into 99,841 (0x18601). Both
  // places change alike, so they don't contradict each other.
  for (const auto& [header, offset] : {std::pair{"PK\x03\x04", 22}, {"PK\x01\x02", 24}}) {
    archive[archive.find(header) + static_cast<size_t>(offset)] = 1;
  }
  return archive;
}

// Bad names and a broken archive are noticed before the old version is touched. A wrong size is
// found only while unpacking, so that case alone ends without a valid installation. Losing the
// network ends as stopped, not as failed.
INSTANTIATE_TEST_SUITE_P(
    , FailedUpdate,
    testing::Values(
        Fault{"NamesThatClimb", [](auto& test) { OfferCode(test, {{"a", "a"}, {"../outside", "x"}}); }, "Failed: "},
        Fault{"AbsoluteNames", [](auto& test) { OfferCode(test, {{"/tmp/outside", "x"}}); }, "Failed: "},
        Fault{"NoArchive", [](auto& test) { test.offered->CodeResource = test.server.PublishFile("/code.zip", "PK"); },
              "Failed: "},
        Fault{"SizesThatLie",
              [](auto& test) { test.offered->CodeResource = test.server.PublishFile("/code.zip", LyingArchive()); },
              "Failed: ", false},
        Fault{"OtherContent", [](auto& test) { test.server.Serve("/main.zip", {.body = "other"}); },
              "Failed: [ChecksumMismatch]"},
        Fault{"NoAddress",
              [](auto& test) {
                test.offered->SegmentResources = nullptr;
                OfferCode(test, {{"a", "new"}});
                test.server.Serve("/code.zip", {.status = 404});
              },
              "Failed: [HttpError]"},
        Fault{"NoNetwork",
              [](auto& test) {
                // The answer never gets going, so the download is still open when the missing
                // network is noticed.
                test.server.Serve("/main.zip", {.body = "x", .stallAfter = 0});
                test.device->network = Sys::NetworkInfoValue::Disconnected;
              },
              "Stopped: [NetworkError] 网络被关闭"}),
    [](const auto& test) { return test.param.name; });

TEST_F(InstallTest, MissesFilesThatReplacedEachOther) {
  // The main archive has a res/a too, so one file fewer is on disk than the archives hold. Neither
  // a marker nor a record may be left to vouch for it.
  offered->CodeResource = server.Publish("/code.zip", {{"hotfix.dll.bytes", "code"}, {"res/a", "a"}});
  EXPECT_EQ(Install(), "Failed: [FileNumberMismatch] 解压后文件数量不匹配");
  EXPECT_FALSE(SubAppManageUtil::IsValid(folder, true));
  EXPECT_FALSE(Files::FileExists(folder + "/download_cache.dat"));
}

TEST_F(InstallTest, AnUpdateThatDoesntFitLeavesTheOldVersion) {
  Files::CreateDirectories(At("subapp"));
  if (!MountSmallDisk(At("subapp"))) GTEST_SKIP() << "A disk can't be mounted here.";
  ASSERT_EQ(Install(), "Success");
  // Noise hardly compresses, so the archive is about as big as the file and both need room.
  offered->CodeResource = server.Publish("/code.zip", {{"hotfix.dll.bytes", Noise(200'000)}});
  console.Take();
  EXPECT_THAT(Install(), testing::StartsWith("Failed: Disk full"));
  EXPECT_THAT(console.Take(), Contains(testing::StartsWith("Error: Disk full")));
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
  EXPECT_EQ(Content(folder + "/hotfix.dll.bytes"), "code one");
  EXPECT_THAT(Names(archives), IsEmpty());

  const size_t before = server.Requests().size();
  // The shortage is now known in advance, so these attempts fail without a single request to the
  // server.
  for (int i = 0; i < 2; ++i) EXPECT_THAT(Install(), testing::StartsWith("Failed: Disk full"));
  EXPECT_EQ(server.Requests().size(), before) << "nobody waits for what won't fit";
  // Enlarges the disk without emptying it. The refusal isn't for good: room is measured again at
  // the next attempt.
  ASSERT_EQ(mount("disk", At("subapp").CString(), nullptr, MS_REMOUNT, "size=1m"), 0);
  EXPECT_EQ(Install(), "Success");
}

TEST_F(InstallTest, NeedsNoMoreRoomAfterEachFailure) {
  Files::CreateDirectories(At("subapp"));
  if (!MountSmallDisk(At("subapp"))) GTEST_SKIP() << "A disk can't be mounted here.";
  const Text archive = PackageServer::Archive({{"hotfix.dll.bytes", Noise(20'000)}});
  const Text path = archives + "/code.zip", others = At("subapp/others");
  // If a failure raised the room thought to be needed, Expect would throw in a later round, though
  // the archive is always of the same size.
  for (int i = 0; i < 4; ++i) {
    DiskRoom room(folder, archives);
    EXPECT_NO_THROW(room.Expect({server.PublishFile("/code.zip", archive)})) << "after failure " << i;
    Put(path, archive);
    // Takes the room away between the estimate and the check, so Expect passes and Check fails.
    Files::Open(others, Files::Mode::Create, Files::Access::Write)->Write(BytesOf(Noise(50'000)).Span());
    const auto arrived = std::make_shared<Archives>(std::vector<Text>{path});
    EXPECT_THROW(Finished(room.Check(arrived)).Wait(), IOException);
    Finished(room.Free()).Wait();
    Files::DeleteFile(others);
  }
}

TEST_F(InstallTest, ADownloadThatFillsTheDiskLeavesNothing) {
  if (!FillDisk()) GTEST_SKIP() << "A disk can't be mounted here.";
  // Here the disk fills while the archive is being written, before the unpacking, and the error
  // carries a code of its own. Both folders have to go, so that the smaller version fits
  // afterwards.
  EXPECT_THAT(Install(), testing::StartsWith("Failed: [StorageIOError] Disk full"));
  EXPECT_FALSE(Files::DirectoryExists(archives));
  EXPECT_FALSE(Files::DirectoryExists(folder));
  PublishMain("1.0.0", "small");
  EXPECT_EQ(Install(), "Success");
}

TEST_F(InstallTest, StoppingEndsItAtOnce) {
  server.Serve("/main.zip", {.body = Noise(100), .stallAfter = 10});
  const auto download = NewDownload();
  const auto owner = std::make_shared<Owner>();
  std::vector<bool> told;
  download->SetCallbacks(owner, nullptr, [&](bool success) { told.push_back(success); });
  const Task<> run = download->StartDownload();
  // Waits until the server has the request, so that Stop meets a download that hangs after ten
  // bytes.
  ASSERT_TRUE(Becomes([&] { return server.OpenRequests() > 0; }));
  download->Stop();
  // Stop itself sets the status, calls the callback and reports the event, without waiting for the
  // run. When the run ends later, it must not report a second time.
  EXPECT_TRUE(download->IsDone());
  EXPECT_EQ(download->Status(), Status::Stopped);
  EXPECT_THAT(told, ElementsAre(false));
  EXPECT_THAT(shell->calls.back(), HasSubstr(R"("eventType":"CANCEL")"));
  Finished(run).Wait();
  EXPECT_EQ(shell->calls.size(), 1);
}

TEST_F(InstallTest, StoppingBeforeTheUnpackingLeavesTheOldVersion) {
  ASSERT_EQ(Install(), "Success");
  const Text record = Record();
  const Text archive = PackageServer::Archive({{"res/a", "two"}});
  offered->DefaultResource = server.PublishFile("/main.zip", archive);
  Put(archives + "/main.zip", archive);  // as an earlier run has left it, so nothing is downloaded
  MainThread::RunPosted();               // the first run gives its folder free
  const auto download = NewDownload();
  const Task<> run = download->StartDownload();
  // With the archive already there, the run has no download to break off, so it must notice the
  // stop before it replaces files.
  download->Stop();
  Finished(run).Wait();
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
  EXPECT_EQ(Record(), record.String());
}

TEST_F(InstallTest, StoppingAfterTheEndIsToldNobodyAgain) {
  const auto download = NewDownload();
  int ends = 0;
  download->AddComplete([&] { ++ends; });
  ASSERT_EQ(Install(download), "Success");
  download->Stop();
  // Stopping late changes the status and the exception, but neither the listeners nor the analysis
  // hear of a second end, and the files stay.
  EXPECT_EQ(download->Status(), Status::Stopped);
  EXPECT_EQ(download->Exception()->Message(), "[Cancelled] 下载被主动取消");
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(shell->calls.size(), 1);
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
}

TEST_F(InstallTest, FetchesNoArchiveTwice) {
  // Only the code archive has a bad address, so the main one arrives before the run fails. It is
  // kept, and the second run fetches just the code.
  const auto published = std::exchange(offered->CodeResource->DownloadUrls, {server.Url("/missing.zip")});
  EXPECT_THAT(Install(), testing::StartsWith("Failed: [HttpError]"));
  offered->CodeResource->DownloadUrls = published;
  EXPECT_EQ(Install(), "Success");
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
  EXPECT_EQ(server.Requests("GET").size(), 2u);  // one for each archive
}

TEST_F(InstallTest, RunsForOneFolderFollowEachOther) {
  const auto first = NewDownload(), second = NewDownload();
  // Both start before either has installed anything. The second waits for the folder and only then
  // looks at what is installed, so it finds nothing left to do instead of unpacking over the
  // first.
  const Task<> one = first->StartDownload(), two = second->StartDownload();
  Finished(one).Wait();
  Finished(two).Wait();
  EXPECT_EQ(first->Status(), Status::Success);
  EXPECT_EQ(second->Exception()->Message(), "[DataEmpty] 没有可以下载的内容");
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
}

TEST_F(InstallTest, NamesFromOutsideNeverBecomePaths) {
  // Ids and segment names become parts of paths and file names, so the constructors refuse an
  // empty one, a climbing one and one with a slash before anything is created.
  for (const char* id : {"", "..", "a/b"}) {
    EXPECT_THROW(BundleSubAppDownloader(nullptr, id, folder, false), ArgumentException) << id;
  }
  EXPECT_THROW(BundleSubAppDownloaderSegment(nullptr, "s1", folder, ".."), ArgumentException);
}

}  // namespace
}  // namespace App::Main
