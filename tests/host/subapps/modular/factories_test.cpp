/*
 * Runs the two factories that turn download options into a downloader, and then the scheduler that
 * uses one of them. The modular factory builds a chain of modules, the default one goes through
 * the manager's downloads, and both are judged by the error they end with, null for success, and
 * by the files and markers they leave. The scheduler's tests add repeated tries, pauses and a
 * deletion in the middle of an update.
 */
#include "host/subapps/modular/factories.h"

#include "host/subapps/modular/bundle_super_downloader.h"
#include "host/subapps/schedule/super_download_man.h"
#include "host/subapps/schedule/super_download_provider.h"
#include "modular_fixture.h"

namespace App::Main {
namespace {

class Factories : public ModularTest {
 public:
  ModularSuperDownloaderFactory modular;
  DefaultSuperDownloaderFactory bundle;
};

TEST_F(Factories, MakeAModuleOfEachWish) {
  // With no archive on offer the modules have nothing to fetch, so the run ends in DataEmpty and
  // still reports which modules were made.
  offered->DefaultResource = offered->CodeResource = nullptr;
  offered->Tags = {"额外片段"};
  const auto options = DownloadOptions::ForSubApp(
      "s1", false, SubAppDownloadMode::Manual, nullptr, nullptr, SegmentsDownloadPolicy::Minimal);
  options->SetCorrelateOptions(DownloadOptions::ForBoth("B", {"x"}));
  const auto info = std::make_shared<Dictionary<Text, Value>>(Dictionary<Text, Value>{{"from", "shop"}});
  EXPECT_EQ(Outcome(modular.CreateDownloader(options, info)), "[DataEmpty] 没有下载任何内容");
  // The sub-app's own modules come first, then those of the correlated B, which wants its main
  // part and the segment "x".
  EXPECT_EQ(Told("modules"), "MainPart,ExtraSegments,MainPart,Segments");
  EXPECT_EQ(Told("from"), "shop");
  EXPECT_EQ(Told("downloadMode"), "1");
  EXPECT_THAT(console.Take(), Contains(HasSubstr("正在添加关联子包下载,ID: B")));

  const auto unknown = DownloadOptions::ForBoth("C", nullptr, {}, SegmentsDownloadPolicy::Optional);
  // Thrown while the downloader is being made, not reported as its outcome.
  EXPECT_THROW(modular.CreateDownloader(unknown), NullReferenceException);
}

TEST_F(Factories, CanUseTheManagersDownloads) {
  offered->SegmentResources = {PublishSegment("a", "1"), PublishSegment("b", "1")};
  EXPECT_EQ(Outcome(bundle.CreateDownloader(DownloadOptions::ForBoth("s1", {"b", "a"}))), nullptr);
  EXPECT_TRUE(manager->IsInstalled("s1", "a") && manager->IsInstalled("s1", "b"));
  EXPECT_EQ(Installed("a.txt"), "1");
  // The segments are sorted in the key, so "b", "a" and "a", "b" are the same download.
  EXPECT_EQ(BundleSubAppSuperDownloader(DownloadOptions::ForSegments("s1", {"b", "a"}), folder).Key(), "s1~a|b");
  EXPECT_THROW(BundleSubAppSuperDownloader(DownloadOptions::ForSubApp("s1"), folder), ArgumentNullException);

  PublishMain("2.0.0", "two");
  const auto update = bundle.CreateDownloader(DownloadOptions::ForSubApp("s1"));
  int ends = 0;
  update->AddComplete([&] { ++ends; });
  // Nothing has ended the download yet, so disposing cancels it. The callback runs at once, before
  // any turn has passed, and only once.
  update->Dispose();
  EXPECT_EQ(ends, 1);
  EXPECT_TRUE(update->Destroyed());
  EXPECT_EQ(Outcome(update), "[Cancelled] 下载被主动取消");
}

TEST_F(Factories, LeaveTheMainPartAloneWhenOnlySegmentsAreWanted) {
  offered->SegmentResources = {PublishSegment("a", "1")};
  // Makes a new downloader each time, so every call decides afresh from what is on disk and on the
  // server.
  const auto segments = [&] { return Outcome(bundle.CreateDownloader(DownloadOptions::ForSegments("s1", {"a"}))); };
  EXPECT_EQ(segments(), nullptr);
  EXPECT_FALSE(HasMarker());  // the main part was never there
  EXPECT_TRUE(HasMarker("a"));

  EXPECT_EQ(Run({MainPart()}), nullptr);
  // This text would be lost if fetching a segment wrote the main part's marker again.
  Put(SubAppManageUtil::GetIntegrityFileName(folder), "untouched");
  offered->SegmentResources = {PublishSegment("a", "2")};
  EXPECT_EQ(segments(), nullptr);
  EXPECT_EQ(Installed("a.txt") + Installed(".integrity"), "2untouched");

  SubAppManageUtil::RemoveIntegrityFile(folder, "a");  // as after a kill before the marker was written
  // The files are already up to date and only the marker is missing, so the same request has to
  // put it back.
  EXPECT_EQ(segments(), nullptr);
  EXPECT_TRUE(HasMarker("a"));
}

/// The scheduler with a factory for modules.
class Scheduler : public ModularTest {
 public:
  Scheduler() {
    // The scheduler is declared below, but members are initialized before this body runs.
    SubAppSuperDownloadMan::Initialize([&](const auto& system) {
      IOCShellExtensions::SetProvider(system, scheduler);
      IOCShellExtensions::SetFactory(system, std::make_shared<ModularSuperDownloaderFactory>());
    });
  }
  auto Request() const { return scheduler->AddDownload(DownloadOptions::ForSubApp("s1")); }

  const std::shared_ptr<SubAppSuperDownloadProvider> scheduler = std::make_shared<SubAppSuperDownloadProvider>();
};

TEST_F(Scheduler, TriesAgainAndCanBePaused) {
  server.Serve("/main.zip", {.status = 500});
  const auto failing = Request();
  EXPECT_TRUE(Becomes([&] { return failing->IsDone(); }));
  // Four requests for one entry: a failed fetch is repeated before the entry gives up.
  EXPECT_EQ(server.Requests().size(), 4u);

  PublishMain("1.0.0", "one");
  const auto entry = Request();
  EXPECT_TRUE(Becomes([&] { return entry->Progress() > 0.5f; }));
  // No turn passes between pausing and resuming, and the download must still end without an error.
  scheduler->SetIsPaused(true);
  scheduler->SetIsPaused(false);
  EXPECT_TRUE(Becomes([&] { return entry->IsDone(); }));
  EXPECT_EQ(entry->Exception(), nullptr);
  EXPECT_TRUE(manager->IsInstalled("s1"));

  PublishMain("2.0.0", "two");
  const auto update = Request();
  // No archives left at this progress means that they have been used up and the last steps are
  // under way.
  EXPECT_TRUE(Becomes([&] { return update->Progress() > 0.8f && Names(archives).empty(); }));
  scheduler->SetIsPaused(true);  // too late, because the last steps can't be stopped
  scheduler->SetIsPaused(false);
  EXPECT_TRUE(Becomes([&] { return update->IsDone(); }));
  EXPECT_EQ(update->Exception(), nullptr);
}

/// A child deletes a game while the app updates it, and wants it back at once.
TEST_F(Scheduler, FetchesADeletedSubAppAtOnce) {
  // Version 1.0.0 has to be installed first, so that the next request is an update.
  ASSERT_EQ(Run({MainPart()}), nullptr);
  PublishMain("2.0.0", "two");
  const auto update = Request();
  EXPECT_TRUE(Becomes([&] { return update->Progress() > 0; }));
  manager->Delete("s1");
  const auto wanted = Request();
  EXPECT_TRUE(Becomes([&] { return wanted->IsDone(); }));
  EXPECT_EQ(wanted->Exception(), nullptr);
  // A hundred more turns give the interrupted update and the deletion time to finish, and neither
  // may take away what was fetched anew.
  int turns = 100;
  EXPECT_TRUE(Becomes([&] { return --turns == 0; }));
  EXPECT_TRUE(manager->IsInstalled("s1"));
  // Main content from 2.0.0 and the unchanged code: the deleted folder has come back whole.
  EXPECT_EQ(Installed("res/a") + Installed("hotfix.dll.bytes"), "twocode one");
}

}  // namespace
}  // namespace App::Main
