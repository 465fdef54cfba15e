#include <csignal>
#include <filesystem>
#include <optional>
#include <random>
#include <thread>

#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include "host/subapps/install/main_sub_app_ctrl.h"
#include "host/subapps/installations.h"
#include "host/subapps/managers/bundle_sub_app_manager.h"

namespace {

/// How many files this process may still delete, rename or replace. The next one kills it; without a number, none does.
std::optional<int> changesLeft;

void DieInTime() {
  if (changesLeft && (*changesLeft)-- == 0) raise(SIGKILL);
}

}  // namespace

// These two take the place of the standard library's.
extern "C" int unlink(const char* path) noexcept {
  DieInTime();
  return static_cast<int>(syscall(SYS_unlink, path));
}
extern "C" int renameat2(int from, const char* source, int to, const char* target, unsigned how) noexcept {
  DieInTime();
  return static_cast<int>(syscall(SYS_renameat2, from, source, to, target, how));
}

namespace App::Main {
namespace {

namespace fs = std::filesystem;

constexpr int kKills = 12;
constexpr int kLeastAtWork = 4;  // of the kills; without them the test would show nothing
constexpr int kFiles = 40;

using Work = void (*)(class KilledInstallation&);

/// What the app does when it is killed, from the same state each time.
struct Scenario {
  const char* name;
  Work arrange;
  Work work;
};

/// Every file of version n says n, so that a folder's content tells which versions it is made of.
class KilledInstallation : public InstallTest {
 public:
  using File = std::pair<Text, Text>;

  void SetUp() override { Prepare(); }
  static std::vector<File> FilesOf(const Text& version, const std::string& root = "") {
    std::vector<File> files;
    for (int i = 0; i < kFiles; ++i) files.emplace_back(fmt::format("{}res/{}/{}", root, i % 7, i), version);
    for (const char* name : {"entries.json", "catalog.json", "hotfix.dll.bytes"})
      files.emplace_back(root + name, version);
    files.emplace_back(root + "app.version.json", R"({"version":")" + version + "\"}");
    return files;
  }
  static void PutFiles(const Text& place, const Text& version) {
    for (const auto& [name, content] : FilesOf(version)) {
      Files::CreateParent(place + "/" + name);
      Files::Open(place + "/" + name, Files::Mode::Create, Files::Access::Write)->Write(BytesOf(content).Span());
    }
    Put(place + "/.integrity");
  }
  void Ship(const Text& version) {
    std::vector<File> all{{"assets/corla.cfg", "[app]\n"}};
    for (const char* root : {"assets/app-launch/", "assets/subapp/s1/"}) {
      for (File& file : FilesOf(version, root)) all.push_back(std::move(file));
    }
    MakeArchive(app.folder / "base.apk", all);
    Lumora::Corla::KelvaneLoader::ReInitialize();
  }
  void Offer(const Text& version) {
    const TemporaryFolder made;
    MakeArchive(made / "archive", FilesOf(version));
    offered->VersionCode = version;
    offered->DefaultResource = server.PublishFile("/main.zip", ViewOf(Files::ReadAll(made / "archive")));
    offered->CodeResource = server.Publish("/code.zip", {{"code-of-its-own", version}});
  }
  /// The segment has one archive of its own, and one that it shares with "ep2".
  void OfferSegment(const Text& version) {
    offered->SegmentResources = Array<Model::KeyResourceModelPtr>(size_t{3});
    for (size_t i = 0; const char* name : {"ep1", "_segment", "ep2"}) {
      std::vector<File> files;
      for (int file = 0; file < kFiles; ++file) files.emplace_back(fmt::format("{}/{}", name, file), version);
      const TemporaryFolder made;
      MakeArchive(made / "archive", files);
      offered->SegmentResources.Set(
          i++, Model::KeyResourceModel::From(
                   fmt::format("default[s${}]", name),
                   server.PublishFile(fmt::format("/{}.zip", name), ViewOf(Files::ReadAll(made / "archive")))));
    }
  }

  /// Fails unless the folder is no valid one, or of one version.
  static void Check(const Text& place) {
    if (!SubAppManageUtil::IsValid(place, false)) return;
    const Text version = SubAppManageUtil::LoadVersion(place)->Version();
    for (const auto& [name, content] : FilesOf(version)) {
      ASSERT_EQ(Content(place + "/" + name), content.String()) << place.View() << "/" << name.View();
    }
  }

  /// Fails when a segment counts as installed whose files are of two versions.
  void CheckSegments() {
    BundleSubAppManager manager;
    SubAppDataService::SetCurrent(catalog);
    for (const char* segment : {"ep1", "ep2"}) {
      if (!manager.IsInstalled("s1", segment)) continue;
      for (const char* name : {segment, "_segment"}) {
        const std::string version = Content(fmt::format("{}/{}/0", folder, name));
        for (int file = 0; file < kFiles; ++file) {
          ASSERT_EQ(Content(fmt::format("{}/{}/{}", folder, name, file)), version) << name;
        }
      }
    }
  }

  /// A process that does the work and ends. This one has no threads but the server's, so that it can be copied.
  pid_t Begin(Work work) {
    const pid_t child = fork();
    if (child == 0) {
      clock.emplace();
      work(*this);
      _exit(HasFailure());
    }
    return child;
  }
  static int End(pid_t child, bool kills) {
    if (kills) kill(child, SIGKILL);
    int status = -1;
    waitpid(child, &status, 0);
    return status;
  }
  void Restore() const {
    fs::remove_all(data);
    fs::copy(before, data, fs::copy_options::recursive);
  }

  const fs::path data = Engine::App::PersistentDataPath().String(), before = (app.folder / "before").String();
};

void InstallIt(KilledInstallation& test) {
  EXPECT_THAT(test.Install(), testing::AnyOf("Success", HasSubstr("DataEmpty")));
}

TEST_F(KilledInstallation, KeepsTheOldVersionUntilItsMarkerGoes) {
  Offer("1.0.0");
  ASSERT_EQ(End(Begin(&InstallIt), false), 0);
  Offer("2.0.0");
  fs::rename(data, before);
  int changes = 0;
  do {
    Restore();
    changesLeft = changes++;
    const pid_t update = Begin(&InstallIt);
    changesLeft.reset();
    ASSERT_TRUE(WIFSIGNALED(End(update, false)));
    Check(folder);
    const pid_t next = Begin([](auto& test) {
      BundleSubAppManager manager;
      SubAppDataService::SetCurrent(test.catalog);
      EXPECT_EQ(manager.IsInstalled("s1"), SubAppManageUtil::IsValid(test.folder, false));
    });
    ASSERT_EQ(End(next, false), 0) << "after " << changes << " changes";
  } while (Content(folder + "/res/0/0") == "1.0.0");
  EXPECT_FALSE(SubAppManageUtil::IsValid(folder, false));
}

class KilledAtAnyTime : public KilledInstallation, public testing::WithParamInterface<Scenario> {};

TEST_P(KilledAtAnyTime, LeavesNothingHalf) {
  GetParam().arrange(*this);
  Put(At("saves/progress"), "level 7");
  fs::rename(data, before);

  Restore();
  const auto began = std::chrono::steady_clock::now();
  ASSERT_EQ(End(Begin(GetParam().work), false), 0);
  const auto duration = std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - began);

  std::mt19937_64 random{std::random_device()()};
  const auto untouched = Names(before.string());
  int atWork = 0, kills = 0;
  for (; (kills < kKills || atWork < kLeastAtWork) && kills < 10 * kKills && !HasFailure(); ++kills) {
    Restore();
    const pid_t child = Begin(GetParam().work);
    std::this_thread::sleep_for(std::chrono::microseconds(random() % static_cast<uint64_t>(duration.count())));
    atWork += WIFSIGNALED(End(child, true)) && Names(data.string()) != untouched;
    for (const char* place : {"subapp/s1", "app-launch"}) Check(At(place));
    EXPECT_EQ(End(Begin([](auto& test) { test.CheckSegments(); }), false), 0);
    EXPECT_EQ(Content(At("saves/progress")), "level 7");
    if (kills % 10 != 0) continue;
    ASSERT_EQ(End(Begin(GetParam().work), false), 0) << "the attempt after a kill";
    for (const char* place : {"subapp/s1", "app-launch"}) Check(At(place));
  }
  EXPECT_GE(atWork, kLeastAtWork) << "of " << kills << " kills, in work that takes " << duration.count() << " us";
}

void StartApp(KilledInstallation& test) {
  test.Finished(MainSubAppCtrl::Initialize()).Wait();
  EXPECT_FALSE(MainSubAppCtrl::UseStreamingAssetsPath());
  EXPECT_EQ(MainSubAppCtrl::Version()->Version(), "2.0.0");
}

INSTANTIATE_TEST_SUITE_P(
    , KilledAtAnyTime,
    testing::Values(
        Scenario{"Install", [](auto& test) { test.Offer("1.0.0"); }, &InstallIt},
        Scenario{"Update",
                 [](auto& test) {
                   test.PutFiles(test.folder, "1.0.0");
                   test.Offer("2.0.0");
                 },
                 &InstallIt},
        Scenario{"UpdateOfASegment",
                 [](auto& test) {
                   test.Offer("1.0.0");
                   test.OfferSegment("1");
                   const pid_t installing = test.Begin([](auto& test) {
                     EXPECT_EQ(test.Install(test.NewDownload(SegmentsDownloadPolicy::All)), "Success");
                   });
                   ASSERT_EQ(test.End(installing, false), 0);
                   test.OfferSegment("2");
                 },
                 [](auto& test) {
                   const auto segment =
                       std::make_shared<BundleSubAppDownloaderSegment>(nullptr, "s1", test.folder, "ep1");
                   EXPECT_THAT(test.Install(segment), testing::AnyOf("Success", HasSubstr("DataEmpty")));
                 }},
        Scenario{"FirstCopy", [](auto& test) { test.Ship("2.0.0"); }, &StartApp},
        Scenario{"CopyOfANewApp",
                 [](auto& test) {
                   test.PutFiles(test.At("app-launch"), "1.0.0");
                   test.PutFiles(test.folder, "1.0.0");
                   test.Ship("2.0.0");
                 },
                 &StartApp},
        Scenario{"Swap",
                 [](auto& test) {
                   test.PutFiles(test.At("app-launch"), "1.0.0");
                   test.PutFiles(test.At("app-launch.new"), "2.0.0");
                   test.Ship("1.0.0");
                 },
                 &StartApp}),
    [](const auto& test) { return test.param.name; });

}  // namespace
}  // namespace App::Main
