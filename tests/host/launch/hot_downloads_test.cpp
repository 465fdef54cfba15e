/*
 * Lets a C# guest download files from a local server and bring its own checksum verifier, which
 * the host calls through an adaptor. The fixture holds the installation, the guest and the server
 * for each test. Guest methods return tasks whose text sums up what happened, and the tests run
 * turns until these are completed.
 */
#include <gmock/gmock.h>

#include "engine/hot/guest.h"
#include "host/base/installation.h"
#include "host/launch/app_startup.h"
#include "host/net/download/files/normal_download_stream.h"
#include "host/net/download/files/on_disk.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Engine::Hot {
namespace {

using namespace Pivra::Impl::DL::Default;

// Stands for a guest object where the host expects a verifier. Its overrides pass the calls on to
// the guest's methods, which are bound by name.
class VerifierAdaptor : public Adaptor, public IChecksumVerifier {
  void Write(const Bytes& buffer, int32_t offset, int32_t count) override { _write(buffer, offset, count); }
  Text GetResult() override { return _getResult(); }

  Bound<void(Bytes, int32_t, int32_t)> _write{*this, "Write"};
  Bound<Text()> _getResult{*this, "GetResult"};
};

class HotDownloads : public testing::Test {
 protected:
  // The members are built before this body runs, so the guest already exists when the services and
  // the adaptor are registered.
  HotDownloads() {
    AppStartup::RegisterServices();
    guest.RegisterAdaptor<VerifierAdaptor, IChecksumVerifier>();
  }

  const Installation app;
  Guest guest{CompileGuestFiles("tests/host/launch/Downloads.cs")};
  WebServer server;
  // Must stay below app, from whose folder it is made.
  const Text path = app.folder / "file";
};

TEST_F(HotDownloads, FetchAndBringTheirOwnChecksum) {
  server.Serve("/news", {.body = "café"});
  for (const char* method : {"Fetch", "FetchElsewhere"}) {
    const auto fetched = guest.Call("Fetcher", method, {server.Url("/news")}).As<Task<Text>>();
    ASSERT_TRUE(RunUntil([&] { return fetched.IsCompleted(); }));
    EXPECT_EQ(fetched.Result(), "café; café; Success; [HttpError] http请求错误");
  }

  guest.Call("Fetcher", "Register");
  const Task<Text> checksum = OnDisk(path, [&] {
    NormalDownloadStream stream(path, "v1", 3);
    stream.Write(Bytes{1, 20});
    // The verifier arrives when two of the three bytes are written, yet the sum covers them too: 1
    // + 20 + 100 = 121.
    stream.SetChecksumVerifier(ChecksumVerifyRegistry::GetVerifier("sum"));
    stream.Write(Bytes{100});
    return stream.Finish();
  });
  EXPECT_EQ(checksum.Result(), "121");
}

TEST_F(HotDownloads, TellHowTheyAreOnOtherThreads) {
  server.Serve("/a", {.body = Noise(500'000)});
  for (int i = 0; i < 5; ++i) {
    // A folder for each round, so that no file of an earlier round is found.
    const auto folder = app.folder / std::to_string(i);
    const auto outcome = guest.Call("Fetcher", "Watch", {server.Url("/a"), Text(folder)}).As<Task<Text>>();
    ASSERT_TRUE(RunUntil([&] { return outcome.IsCompleted(); }));
    EXPECT_EQ(outcome.Result(), "Success Success Success Failed");
  }
}

TEST_F(HotDownloads, MayBeStoppedByCodeThatTheirVerifierWaitsFor) {
  // Says that it is not destroyed, so the stop must come from the guest's code and not from the
  // end of the owner.
  struct Owner : Lumora::Corla::IDestroyable {
    bool Destroyed() const override { return false; }
    void Dispose() override {}
  };
  const Lumora::Corla::IDestroyablePtr owner = std::make_shared<Owner>();
  server.Serve("/a", {.body = "abc"});
  const auto heard = guest.Call("Installer", "StopAndGoOn", {server.Url("/a"), path, owner}).As<Task<Text>>();
  ASSERT_TRUE(RunUntil([&] { return heard.IsCompleted(); }));
  EXPECT_EQ(heard.Result(), "Stopped; 1 True; Success; ");
  EXPECT_EQ(ViewOf(Files::ReadAll(path)), "abc");
}

}  // namespace
}  // namespace Engine::Hot
