#include "host/net/download/download_manager.h"

#include "host/net/download/fixture.h"
#include "host/net/download/simple/web_request_downloader.h"

namespace Pivra::Impl::DL::Default {
namespace {

using Mode = DL::CleanMode;
using Status = DL::DownloadStatus;

/// Keeps the status that it is given until it is disposed.
struct Download : WebRequestDownloader {
  Download(Text url, DL::DownloadStatus status) : WebRequestDownloader(std::move(url), DLType::Bytes), status(status) {}
  DL::DownloadStatus Status() const override { return IsDone() ? WebRequestDownloader::Status() : status; }
  DL::DownloadStatus status;
};

struct Manager : DownloadTest {
  DL::IDownloadDetailPtr Add(Text url, Status status = Status::Running) {
    auto download = std::make_shared<Download>(std::move(url), status);
    manager.Add(download);
    return download;
  }
  std::string Keys() const {
    std::string keys;
    for (auto& download : manager.All()) keys += download->Key() + " ";
    return keys;
  }

  DownloadManager manager;
};

TEST_F(Manager, FindsTheNewestWithExactlyThatKey) {
  Add("a");
  auto newer = Add("b");
  newer->SetKey("a");
  Add("A");
  EXPECT_EQ(manager.GetByKey("a"), newer);
  EXPECT_EQ(manager.GetByKey("b"), nullptr);
}

TEST_F(Manager, DisposesAndForgetsByStatus) {
  const std::pair<Mode, const char*> cases[] = {
      {Mode{}, "Ready Running Success Failed Stopped "}, {Mode::Success, "Ready Running Failed Stopped "},
      {Mode::Failed, "Ready Running Success Stopped "},  {Mode::Running, "Ready Success Failed Stopped "},
      {Mode::DoneAndStopped, "Ready Running "},          {Mode::All, "Ready "},
  };
  for (auto [mode, left] : cases) {
    DownloadManager own;
    for (Status status : {Status::Ready, Status::Running, Status::Success, Status::Failed, Status::Stopped}) {
      own.Add(std::make_shared<Download>(Value(status).ToText(), status));
    }
    const auto before = own.All();
    own.Clean(mode);
    std::string kept;
    for (auto& download : before) {
      if (own.GetByKey(download->Key())) kept += download->Key() + " ";
      EXPECT_EQ(download->IsDone(), !own.GetByKey(download->Key()));
    }
    EXPECT_EQ(kept, left);
  }
}

TEST_F(Manager, LetsListenersCleanAndAddWhileItCleans) {
  Add("first");
  Add("second")->AddComplete([this] {
    manager.Clean(Mode::All);
    Add("again");
  });
  manager.Clean(Mode::All);
  EXPECT_EQ(Keys(), "again ");
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
