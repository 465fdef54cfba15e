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

class VerifierAdaptor : public Adaptor, public IChecksumVerifier {
  void Write(const Bytes& buffer, int32_t offset, int32_t count) override { _write(buffer, offset, count); }
  Text GetResult() override { return _getResult(); }

  Bound<void(Bytes, int32_t, int32_t)> _write{*this, "Write"};
  Bound<Text()> _getResult{*this, "GetResult"};
};

TEST(HotCode, FetchesAndBringsItsOwnChecksum) {
  const Installation app;
  AppStartup::RegisterServices();
  Guest guest(CompileFiles("-target:library tests/host/launch/Downloads.cs " + ReferenceTo("Nimbra.Reference.dll")));
  guest.RegisterAdaptor<VerifierAdaptor, IChecksumVerifier>();

  WebServer server;
  server.Serve("/news", {.body = "café"});
  const auto fetched = guest.Call("Fetcher", "Fetch", {server.Url("/news")}).As<Task<Text>>();
  ASSERT_TRUE(RunUntil([&] { return fetched.IsCompleted(); }));
  EXPECT_EQ(fetched.Result(), "café; café; Success; [HttpError] http请求错误");

  guest.Call("Fetcher", "Register");
  const Text path = app.folder / "file";
  const Task<Text> checksum = OnDisk(path, [&] {
    NormalDownloadStream stream(path, "v1", 3);
    stream.Write(Bytes{1, 20});
    stream.SetChecksumVerifier(ChecksumVerifyRegistry::GetVerifier("sum"));
    stream.Write(Bytes{100});
    return stream.Finish();
  });
  EXPECT_EQ(checksum.Result(), "121");
}

}  // namespace
}  // namespace Engine::Hot
