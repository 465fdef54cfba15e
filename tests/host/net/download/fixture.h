#pragma once

#include <gmock/gmock.h>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "host/net/download/bootstrapper.h"
#include "host/net/download/checksum/checksum_verifier.h"
#include "host/net/download/download_statistics.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

inline constexpr const char* kTag = "\"v1\"";  ///< Of the version that a server has.

/// A freshly installed download service, a server to ask and a folder to fill.
class DownloadTest : public testing::Test {
 public:
  /// What a download's callbacks belong to.
  struct Owner : Lumora::Corla::IDestroyable {
    bool Destroyed() const override { return isDestroyed; }
    void Dispose() override { isDestroyed = true; }
    bool isDestroyed = false;
  };

  /// Also for a process of its own, which has no fixture.
  static void InstallService() {
    ConsoleLog::Register();
    Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Impl::DL::Bootstrapper>());
    DL::Manager();  // its first use
    ChecksumVerifyRegistry::Purge();
    Impl::DL::Bootstrapper().Execute();
  }

  DownloadTest() {
    InstallService();
    console.Take();
    DownloadStatistics::Ins()->OnDataTraffic() += _count;
  }
  ~DownloadTest() override {
    DownloadStatistics::Ins()->OnDataTraffic() -= _count;
    DL::defaultRequestTimeout = _requestTimeout;
    DL::downloadBufferSize = _bufferSize;
  }

  static bool Finishes(const DL::IDownloadDetailPtr& download) {
    return RunUntil([&] { return download->IsDone(); });
  }
  /// "[HttpError] …", or none.
  static Text ErrorOf(const DL::IDownloadDetailPtr& download) {
    return download->Exception() ? download->Exception()->Message() : nullptr;
  }

  /// The message of what `work` throws, or none.
  static Text Thrown(auto work) {
    try {
      work();
      return nullptr;
    } catch (const Exception& error) {
      return error.Message();
    }
  }

  /// Of a file; none when it is missing.
  static Text Content(std::string_view path) {
    return Files::FileExists(path) ? Text(ViewOf(Files::ReadAll(path))) : nullptr;
  }
  /// Of all that is in the folder, in order.
  std::vector<std::string> Names() const {
    std::vector<std::string> names;
    for (auto& entry : Files::List(folder.Path(), true))
      names.emplace_back(entry.path.View().substr(folder.Path().Length() + 1));
    return names;
  }
  int64_t Traffic() const { return *_traffic; }  ///< The sum of what `OnDataTraffic` has told.

  ConsoleLines console;
  TemporaryFolder folder;
  WebServer server;
  const Text destination = folder / "file";
  const std::shared_ptr<Owner> owner = std::make_shared<Owner>();

 private:
  const float _requestTimeout = DL::defaultRequestTimeout;
  const int32_t _bufferSize = DL::downloadBufferSize;
  const std::shared_ptr<std::atomic<int64_t>> _traffic = std::make_shared<std::atomic<int64_t>>();
  const Action<int32_t> _count = [traffic = _traffic](int32_t bytes) { *traffic += bytes; };
};

}  // namespace Pivra::Impl::DL::Default
