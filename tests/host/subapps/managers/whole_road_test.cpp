/*
 * Takes one sub-app through its whole life with the app's real services: catalog, installation,
 * update, change of language, segment and deletion. A busybox web server in a child process serves
 * a temporary folder, into which the fixture writes the archives and the catalog's answer as plain
 * files. PublishVersion changes what the server says, but the app learns of it only through
 * AskForCatalog, so the two go together. Archives are deleted from the server along the way, which
 * makes any needless download fail.
 */
#include <csignal>

#include <netinet/in.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/files/digest.h"
#include "engine/tasks/manual_clock.h"
#include "host/launch/app_startup.h"
#include "host/product/native/native_message_handler_ctrl.h"
#include "host/subapps/managers/bundle_sub_app_manager.h"
#include "host/subapps/sub_apps.h"
#include "shell/device_shell.h"
#include "support/make_archive.h"
#include "support/turns.h"

namespace App::Main {
namespace {

using testing::UnorderedElementsAreArray;

/// A plain web server that isn't ours, busybox's, on a folder. It ends with this, or with the test's process.
class FolderServer {
 public:
  FolderServer() {
    // The port stays bound here, without listening, so that only a program which shares it on purpose can have it.
    const int yes = 1;
    setsockopt(_port, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    socklen_t size = sizeof _address;
    // Port 0 lets the system choose a free port. getsockname writes the choice back into the
    // address, from which both the URL and Answers take it.
    if (bind(_port, Address(), size) != 0 || getsockname(_port, Address(), &size) != 0) {
      throw std::runtime_error("There is no free port.");
    }
    const std::string place = fmt::format("127.0.0.1:{}", ntohs(_address.sin_port));
    _url = "http://" + place + "/";
    const Text root = folder.Path();
    _process = fork();
    // The texts for the child are made before the fork, so it only has to call exec. If that
    // fails, _exit leaves without running the test's own clean-up in the child.
    if (_process == 0) {
      // Without this, a test process that is killed would leave the server running, since no
      // destructor would run.
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      execlp("busybox", "busybox", "httpd", "-f", "-p", place.c_str(), "-h", root.CString(), nullptr);
      _exit(127);
    }
  }
  FolderServer(const FolderServer&) = delete;
  ~FolderServer() {
    // The child must be dead before waitpid, which would otherwise wait for a server that never
    // ends by itself. waitpid then collects it, so that no zombie is left.
    kill(_process, SIGKILL);
    waitpid(_process, nullptr, 0);
    close(_port);
  }

  bool Answers() {
    const int client = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // The test's own socket on this port doesn't listen, so a connection succeeds only once
    // busybox does. Each try takes a new socket.
    const bool answers = connect(client, Address(), sizeof _address) == 0;
    close(client);
    return answers;
  }
  Text Url(std::string_view name = "") const { return fmt::format("{}{}", _url, name); }

  // Destroyed after the destructor's body, so the folder outlives the process that serves it.
  const TemporaryFolder folder;

 private:
  sockaddr* Address() { return reinterpret_cast<sockaddr*>(&_address); }

  sockaddr_in _address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
  const int _port = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  std::string _url;
  pid_t _process = 0;
};

/// The app with its own services and a shell, on a device that the test rules.
struct WholeRoad : SubAppTest {
  void SetUp() override {
    // The server starts in its own time, so the first request has to wait for it. A failure here
    // ends the test before anything else is set up.
    ASSERT_TRUE(RunUntil([&] { return server.Answers(); })) << "Is busybox installed?";
    // Set before the services are registered, so that they find this server whenever they read it.
    setenv("NIMBRA_PACKAGE_SERVER", server.Url().CString(), 1);
    ::AppStartup::RegisterServices();
    device = TestDevice::Install();
    Native::Install(std::make_shared<::Shell::DeviceShell>());
    Lumora::Nimbra::Product::NativeMessageHandlerCtrl::Startup();
    manager = std::make_shared<BundleSubAppManager>();
    SubAppSystem::Configure([&](const auto& shell) { SubAppSystemIOCExtensions::SetSubAppManager(shell, manager); });
  }

  /// Puts an archive on the server. Gives what the catalog says of it, in members whose names begin with `kind`.
  std::string Publish(const std::string& name, std::initializer_list<std::pair<Text, Text>> files,
                      const char* kind = "file") const {
    const Text path = server.folder / name;
    MakeArchive(path, files);
    const Bytes archive = Files::ReadAll(path);
    // Hash and size come from the file as written, so the catalog agrees with what is served. The
    // kind "codeFile", for example, gives codeFileMD5, codeFileSize and codeFileUrlData.
    return fmt::format(
        R"("{0}MD5":"{1}","{0}Size":{2},"{0}UrlData":[{{"fileUrl":"{3}"}}])", kind,
        Digest::Hex(Digest::Of(Digest::Kind::Md5, archive.Span()).Span()), archive.Length(), server.Url(name));
  }
  /// Publishes a version that has code of its own, and for the rest the same archives as any other.
  void PublishVersion(const std::string& version, const char* code) const {
    // The version file travels with the code and not in the main archive, so a new version can
    // leave the main archive's hash as it is.
    const std::string codeArchive =
        Publish("code-" + version + ".zip",
                {{"app.version.json", R"({"version":")" + version + "\"}"}, {"hotfix.dll.bytes", code}}, "codeFile");
    // The file lies where the app's request for the catalog leads, so a server that knows only
    // files can answer it.
    Put(server.folder / "QuarvelPackage/GetQuarvelSubPackageData",
        fmt::format(R"({{"resultCode":0,"resultMessage":"","data":{{"subPackageData":[{{"packageIdent":"s1",
                       "clientTag":"","subPackageFileInfo":{{"subPackageVerCode":"{}",{},{}}},
                       "subPackageLangFileData":[{{"lang":"zh",{}}},{{"lang":"en",{}}}],
                       "subPackageAncillaryFileData":[{{"ancillaryCode":"default[s$bonus]",{}}}]}}]}}}})",
                    version, main, codeArchive, chinese, english, bonus));
  }
  /// Time stands still meanwhile: a busy machine may take as long as it likes.
  static bool AskForCatalog() {
    const ManualClock clock;
    const Task<bool> answer = SubAppDataService::Current()->RequestAsync();
    return RunUntil([&] { return answer.IsCompleted(); }) && answer.Result() &&
           SubAppDataService::Current()->HasServerData();
  }
  static std::string Outcome(const ISubAppDownloadDetailPtr& download) {
    EXPECT_TRUE(RunUntil([&] { return download->IsDone(); }));
    return download->Exception() ? download->Exception()->Message().String()
                                 : Value(download->Status()).ToText().String();
  }
  /// What lies in the sub-app's folder, "name: content", without the installation's own files.
  std::vector<std::string> Installed() const {
    std::vector<std::string> files;
    for (const auto& entry : Files::List(folder, true)) {
      const std::string name(entry.path.View().substr(folder.Length() + 1));
      // Markers begin with a dot and the record has a fixed name; both would otherwise turn up in
      // every comparison.
      if (!entry.isDirectory && !name.starts_with(".") && name != "download_cache.dat") {
        files.push_back(name + ": " + Content(entry.path));
      }
    }
    return files;
  }

  // Must stay above the archives below: their initializers write into its folder and need its URL,
  // and members are initialized in the order of their declaration.
  FolderServer server;
  std::shared_ptr<BundleSubAppManager> manager;
  const Text folder = At("subapp/s1");

  const std::string main =
      Publish("main.zip", {{"entries.json", "[]"}, {"catalog.json", "{}"}, {"res/picture", "a cat"}});
  const std::string chinese = Publish("zh.zip", {{"zh/hello", "你好"}});
  const std::string english = Publish("en.zip", {{"en/hello", "hello"}});
  const std::string bonus = Publish("bonus.zip", {{"bonus/level", "ten"}});
};

TEST_F(WholeRoad, LeadsFromTheCatalogToTheDeletion) {
  PublishVersion("1.0.0", "old code");
  ASSERT_TRUE(AskForCatalog());
  EXPECT_FALSE(manager->IsInstalled("s1"));

  EXPECT_EQ(Outcome(manager->Download("s1")), "Success");
  // The order matters only to this test, which replaces the version at 4 and the code at 5 after
  // the update. The comparison ignores it.
  std::vector<std::string> files{
      "entries.json: []",
      "catalog.json: {}",
      "res/picture: a cat",
      "zh/hello: 你好",
      R"(app.version.json: {"version":"1.0.0"})",
      "hotfix.dll.bytes: old code"};
  EXPECT_THAT(Installed(), UnorderedElementsAreArray(files));
  EXPECT_TRUE(manager->IsInstalled("s1"));
  EXPECT_FALSE(manager->NeedsUpdateSync("s1"));

  // Only the code is new. The server has lost what else is installed, so nobody can fetch that again.
  PublishVersion("1.1.0", "new code");
  for (const char* name : {"main.zip", "zh.zip", "code-1.0.0.zip"}) Files::DeleteFile(server.folder / name);
  ASSERT_TRUE(AskForCatalog());
  EXPECT_TRUE(manager->NeedsUpdateSync("s1"));
  EXPECT_EQ(Outcome(manager->Download("s1")), "Success");
  files[4] = R"(app.version.json: {"version":"1.1.0"})";
  files[5] = "hotfix.dll.bytes: new code";
  EXPECT_THAT(Installed(), UnorderedElementsAreArray(files));
  EXPECT_TRUE(manager->IsInstalled("s1"));
  EXPECT_FALSE(manager->NeedsUpdateSync("s1"));
  // Now no code archive is left on the server either, so the change of language has to get by with
  // en.zip alone.
  Files::DeleteFile(server.folder / "code-1.1.0.zip");

  device->language = "en";
  ASSERT_TRUE(AskForCatalog());
  // The version is current, but the English archive isn't there yet.
  EXPECT_FALSE(manager->IsInstalled("s1"));
  EXPECT_EQ(Outcome(manager->Download("s1")), "Success");
  // The Chinese files stay beside the English ones.
  files.emplace_back("en/hello: hello");
  EXPECT_THAT(Installed(), UnorderedElementsAreArray(files));
  EXPECT_TRUE(manager->IsInstalled("s1"));

  EXPECT_FALSE(manager->IsInstalled("s1", "bonus"));
  EXPECT_EQ(Outcome(manager->DownloadSegment("s1", "bonus")), "Success");
  files.emplace_back("bonus/level: ten");
  EXPECT_THAT(Installed(), UnorderedElementsAreArray(files));
  EXPECT_TRUE(manager->IsInstalled("s1", "bonus"));

  manager->Delete("s1");
  EXPECT_FALSE(Files::DirectoryExists(folder));
  EXPECT_FALSE(manager->IsInstalled("s1"));
  // The segment was installed a moment ago, so a remembered answer would show here.
  EXPECT_FALSE(manager->IsInstalled("s1", "bonus"));
}

}  // namespace
}  // namespace App::Main
