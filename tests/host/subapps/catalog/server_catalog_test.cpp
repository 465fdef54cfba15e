/*
 * Checks the two services that get the catalog from the maker's server, one for the bundle app and
 * one for a standalone app, and keep it in subapp/server.dat for the next run. TestBridge takes
 * the place of the native network: it writes down each request as one line and answers from a list
 * before the call returns. Ask clears those lines, sets the answers and runs one request to its
 * end. The tests then compare the lines, the result, the data in memory and the stored file.
 */
#include "engine/tasks/manual_clock.h"
#include "host/net/request/bootstrapper.h"
#include "host/net/request/native_bridge.h"
#include "host/subapps/catalog/server/bundle_sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_data_helper.h"
#include "host/subapps/catalog/whereabouts.h"
#include "support/turns.h"

namespace App::Launcher {
namespace {

using namespace Main;

/// Answers for the maker's server: a code other than 0 is a failure.
struct TestBridge : Impl::Request::INativeBridge {
  // The data is parsed only when the code is 0, so the tests of failures leave it out.
  struct Answer {
    int32_t code;
    Text data;
  };
  void Get(ServerRequest request, const Request::Pairs& query) override {
    std::string line = request.baseUrl + request.apiUrl;
    // Parameters are added in the order of the query, so the tests compare their order too.
    for (const auto& [key, value] : *query) line += fmt::format(" {}={}", key, value);
    Take(std::move(request), line);
  }
  void Post(ServerRequest request, const Text& json) override {
    const std::string line = request.baseUrl + request.apiUrl + " " + json;
    Take(std::move(request), line);
  }
  void Take(ServerRequest request, const std::string& line) {
    asked.push_back(line);
    // The last answer serves for further requests: with one answer, the third request takes index
    // min(3, 1) - 1 = 0. An empty list makes at() throw. The answer is copied, so the hook below
    // may change the list.
    const Answer answer = answers.at(std::min(asked.size(), answers.size()) - 1);
    // The hook runs while the request is still open, so a test can let time pass or drop the
    // service before the answer arrives.
    if (onRequest) onRequest();
    if (answer.code == 0) request.onSuccess(LMJson::Deserialize(answer.data));
    else request.onFailed({answer.code, "no"});
  }
  Request::ProtocolReply OpenProtocol(const Text&, const Value&) override { return {}; }

  std::vector<std::string> asked;
  std::vector<Answer> answers;
  Action<> onRequest;
};

// One sub-app with the awkward forms in one place: addresses relative to the server, a full
// address with a space, empty parts between the tags, a blank version, a size beyond 32 bits and
// empty lists of addresses.
constexpr const char* kPackages = R"({"packageID":"1","subPackageData":[{
    "subPackageID":"g1","packageIdent":"p.main","packageScence":"scene","name":"Main","coverUrl":"../covers/1.png",
    "clientTag":"a,,b,",
    "subPackageFileInfo":{"subPackageVerCode":" ","minGEVerCode":"1.0.0","fileMD5":"d","fileSize":5000000000,
      "fileUrlData":[{"fileUrl":"../archives/1.zip"},{"fileUrl":"http://other/1 a.zip"}],"codeFileMD5":"c","codeFileSize":3,"codeFileUrlData":[]},
    "subPackageLangFileData":[{"lang":"zh","fileMD5":"z","fileSize":1,"fileUrlData":[{"fileUrl":"/u3"}]}],
    "subPackageAncillaryFileData":[{"ancillaryCode":"zh[s$x]","fileMD5":"s","fileSize":2,"fileUrlData":[]}]}]})";

struct ServerCatalogTest : SubAppTest {
  ServerCatalogTest()
      : SubAppTest({{"assets/corla.cfg", "[app]\nproject_code = p\ncode_name = p.main\npackage_server = example.org\n"},
                    {"assets/app-launch/app.version.json", R"({"version":"3.2.57"})"}}) {
    Bootstrapper::AddBootstrapper("Request", std::make_shared<Impl::Request::Bootstrapper>());
    Impl::Request::INativeBridge::Install(bridge);
  }
  // The result may be read only once the request is complete, so turns are run until then.
  static bool ResultOf(const Task<bool>& request) {
    EXPECT_TRUE(RunUntil([&] { return request.IsCompleted(); }));
    return request.Result();
  }
  bool Ask(ISubAppDataService& service, std::vector<TestBridge::Answer> answers) {
    bridge->asked.clear();
    bridge->answers = std::move(answers);
    return ResultOf(service.RequestAsync());
  }

  ManualClock clock;
  const std::shared_ptr<TestBridge> bridge = std::make_shared<TestBridge>();
};

TEST_F(ServerCatalogTest, BecomesTheLocalOne) {
  BundleSubAppDataService service;
  device->performance = Sys::PerfLevel::Poor;
  EXPECT_TRUE(Ask(service, {{0, kPackages}}));
  EXPECT_THAT(bridge->asked, ElementsAre("https://example.org/QuarvelPackage/GetQuarvelSubPackageData "
                                         "PackageCode=com.lumora.nimbra DimensionID=2 GeEngine3DVerCode=3.2.50 "
                                         "ResourceTypeCode=X2 Lang=zh"));
  EXPECT_TRUE(service.HasServerData());
  // The configured code name is p.main, so the bundle's service finds that sub-app under "main"
  // too, while its record keeps the Id p.main.
  const auto main = service.GetData("main");
  ASSERT_TRUE(main);
  EXPECT_EQ(
      LMJson::Serialize(Value(main)),
      R"({"Guid":"g1","Id":"p.main","Name":"Main","CoverImageUrl":"https://example.org/covers/1.png","Entry":"scene","VersionCode":"0.0.0",)"
      R"("LowestMainVersion":"1.0.0","DefaultResource":{"FileHash":"d","FileSize":5000000000,)"
      R"("DownloadUrls":["https://example.org/archives/1.zip","http://other/1 a.zip"]},"CodeResource":{"FileHash":"c","FileSize":3,"DownloadUrls":[]},)"
      R"("LangResources":[{"Key":"zh","FileHash":"z","FileSize":1,"DownloadUrls":["https://example.org/u3"]}],)"
      R"("SegmentResources":[{"Key":"zh[s$x]","FileHash":"s","FileSize":2,"DownloadUrls":[]}],"Tags":["a","b"]})");
  EXPECT_FALSE(service.GetData("p.other"));

  BundleSubAppDataService next;  // of the next run
  // A new service starts with what the last one stored. That counts as data, but not as the
  // server's until its own request has succeeded.
  EXPECT_TRUE(next.GetData("main"));
  EXPECT_FALSE(next.HasServerData());
}

TEST_F(ServerCatalogTest, OnlyTheServersOwnRefusalIsFinal) {
  // The standalone service needs a sub-app manager and throws without one.
  Whereabouts::Install();
  struct Case {
    int32_t code;
    bool bundle, standalone;
  };
  // True means that asking is over, not that there is data. Codes 1 and 899 are final for both
  // services and -1 only for the bundle's. With 900, 991 and -2, both report false.
  for (const Case& c :
       {Case{1, true, true},
        {899, true, true},
        {-1, true, false},
        {900, false, false},
        {991, false, false},
        {-2, false, false}}) {
    BundleSubAppDataService bundle;
    bundle.SetFailRetryTimes(3);
    EXPECT_EQ(Ask(bundle, {{c.code}}), c.bundle) << c.code;
    // A final refusal ends after one request. Other codes use up the three attempts allowed above.
    EXPECT_EQ(bridge->asked.size(), c.bundle ? 1 : 3) << c.code;
    EXPECT_FALSE(bundle.HasData());
    StandaloneSubAppDataService standalone;
    EXPECT_EQ(Ask(standalone, {{c.code}}), c.standalone) << c.code;
  }
}

TEST_F(ServerCatalogTest, StandaloneAppAsksForItsOwnSubApp) {
  StandaloneSubAppDataService service;
  EXPECT_THROW(Ask(service, {{0, "{}"}}), NullReferenceException);  // without a sub-app manager
  Whereabouts::Install();
  const std::string package = std::string(kPackages);
  // Cuts the single package out of its list, from behind the first "[" to the last "]", because
  // the standalone answer holds one object instead of an array.
  const size_t begin = package.find('[') + 1, end = package.rfind(']');
  EXPECT_TRUE(Ask(service, {{0, R"({"packageData":)" + package.substr(begin, end - begin) + "}"}}));
  // The version 1.2.3 is the one that Whereabouts gives for each sub-app.
  EXPECT_THAT(bridge->asked, ElementsAre("https://example.org/QuarvelPackage/GetMaterialsSubPackageVerData "
                                         R"({"PackageIdent":"p.main","DimensionID":2,"PackageVerCode":"1.2.3",)"
                                         R"("ResourceTypeCode":"X4","Lang":"zh"})"));
  ASSERT_TRUE(service.GetData("p.main"));
  EXPECT_EQ(service.GetData("p.main")->DefaultResource->DownloadUrls[0], "https://example.org/archives/1.zip");
  // Unlike the bundle's service, this one doesn't know its sub-app as "main".
  EXPECT_FALSE(service.GetData("main"));
  EXPECT_TRUE(StandaloneSubAppDataService().HasData());
  // A package that is null is a valid answer: it clears the data and is stored as well, so the old
  // catalog doesn't return with the next run.
  EXPECT_TRUE(Ask(service, {{0, R"({"packageData":null})"}}));
  EXPECT_FALSE(service.HasData());
  EXPECT_EQ(Content(At("subapp/server.dat")), "null");
}

TEST_F(ServerCatalogTest, GivesUpAfterFiveSecondsInAll) {
  BundleSubAppDataService service;
  service.SetFailRetryTimes(9);
  // Each request takes two seconds. After the third, six have passed, which is over the limit of
  // five, so the nine attempts allowed are not used up.
  bridge->onRequest = [&] { clock.Advance(2); };
  EXPECT_FALSE(Ask(service, {{990}}));
  EXPECT_EQ(bridge->asked.size(), 3);
  device->network = Sys::NetworkInfoValue::Disconnected;
  // Without a network the bridge isn't even asked, though a good answer is ready.
  EXPECT_FALSE(Ask(service, {{0, kPackages}}));
  EXPECT_THAT(bridge->asked, IsEmpty());
}

TEST_F(ServerCatalogTest, MayBeReplacedWhileItAsks) {
  Whereabouts::Install();
  std::shared_ptr<ISubAppDataService> service;
  bridge->answers = {{0, kPackages}};
  // Drops the test's only reference in the middle of the request. The request itself has to keep
  // the service alive until it has dealt with the answer.
  bridge->onRequest = [&] { service = nullptr; };
  service = std::make_shared<BundleSubAppDataService>();
  EXPECT_TRUE(ResultOf(service->RequestAsync()));
  bridge->answers = {{0, R"({"packageData":null})"}};
  service = std::make_shared<StandaloneSubAppDataService>();
  EXPECT_TRUE(ResultOf(service->RequestAsync()));
}

TEST_F(ServerCatalogTest, AnAnswerOfAnotherFormChangesNothing) {
  BundleSubAppDataService service;
  ASSERT_TRUE(Ask(service, {{0, kPackages}}));
  const std::string stored = Content(At("subapp/server.dat"));
  for (const char* missing : {"packageIdent", "clientTag", "fileUrlData", "subPackageFileInfo",
                              "subPackageLangFileData", "subPackageAncillaryFileData", "subPackageData"}) {
    std::string answer = kPackages;
    // Spoils the first place where the key stands by changing one letter, as in "XackageIdent".
    // The JSON stays valid and only the key is missing.
    answer.replace(answer.find(missing), 1, "X");
    EXPECT_THROW(Ask(service, {{0, answer}}), NullReferenceException) << missing;
  }
  // A bare number is valid JSON but no catalog. It gives false instead of an exception, and what
  // was there before stays in memory and in the file.
  EXPECT_FALSE(Ask(service, {{0, "7"}}));
  EXPECT_TRUE(service.HasData());
  EXPECT_EQ(Content(At("subapp/server.dat")), stored);
  // An empty list has the right form, so it does replace the old data.
  EXPECT_TRUE(Ask(service, {{0, R"({"subPackageData":[]})"}}));
  EXPECT_FALSE(service.HasData());
}

TEST_F(ServerCatalogTest, AMistakeInOneSubAppCostsNoOther) {
  std::string answer = kPackages;
  // The broken package comes first, so the good one is reached only if the error doesn't end the
  // loop over them.
  answer.insert(answer.find('[') + 1, R"({"packageIdent":"broken"},)");
  BundleSubAppDataService service;
  EXPECT_TRUE(Ask(service, {{0, answer}}));
  EXPECT_TRUE(service.GetData("main"));
  EXPECT_FALSE(service.GetData("broken"));
}

}  // namespace
}  // namespace App::Launcher
