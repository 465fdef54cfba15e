#pragma once

#include <csignal>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include "host/base/installation.h"
#include "host/net/cache/basic_cache_queue.h"
#include "host/net/cache/items/default_cache_item_factory.h"
#include "host/net/cache/items/http_cache_item.h"
#include "host/net/cache/nimbra_caching.h"
#include "host/services/dl/dl.h"
#include "host/services/fidi/bootstrapper.h"
#include "host/services/fidi/fidi.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/test_device.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;
using namespace Pivra;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

/// Pools last as long as the process, so all tests share one installation, and each has a pool of its own.
struct CacheTest : testing::Test {
  static Installation& App() {
    static Installation app;
    return app;
  }

  CacheTest() {
    App();
    ConsoleLog::Register();
    Bootstrapper::AddBootstrapper("FiDi", std::make_shared<Impl::FiDi::Bootstrapper>());
    Start();
    pool = NimbraCaching::GetPool(NewName());
    pool->SetDefaultQueue(queue);
    console.Take();
  }

  static void Start() { NimbraCaching::Intiailize(std::make_shared<DefaultCacheItemFactory>()); }
  static Text NewName() {
    static int count = 0;
    return fmt::format("pool{}", ++count);
  }

  /// Of the test's pool, not started.
  NimbraCacheItemPtr Item(const Text& url) { return pool->CacheFile(url, nullptr, false); }
  HttpCacheItem::CacheSettings& SettingsOf(const NimbraCacheItemPtr& item) {
    return *dynamic_cast<HttpCacheItem&>(*item).Settings;
  }
  /// The path of a copy whose item is gone, as in the next run of the app.
  Text Stored(const Text& url) {
    const auto item = Item(url);
    EXPECT_FALSE(ErrorOf(item->StartCache()));
    item->Dispose();
    return pool->GetFilePath(url);
  }
  void AwaitRequests(size_t count) {
    ASSERT_TRUE(RunUntil([&] { return server.Requests().size() >= count; }));
  }

  static ErrorPtr ErrorOf(const auto& result) {
    EXPECT_TRUE(RunUntil([&] { return result->IsDone(); }));
    return result->Exception();
  }
  /// Of a run during which no file can grow beyond 100,000 bytes.
  static ErrorPtr ErrorWithLittleRoom(const NimbraCacheItemPtr& item) {
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small{100'000, before.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const ErrorPtr error = ErrorOf(item->StartCache());
    setrlimit(RLIMIT_FSIZE, &before);
    return error;
  }
  template <class T>
  static Task<T> Finished(Task<T> task) {
    EXPECT_TRUE(RunUntil([&] { return task.IsCompleted(); }));
    return task;
  }

  ConsoleLines console;
  std::shared_ptr<TestDevice> device = TestDevice::Install();
  WebServer server;
  std::shared_ptr<BasicCacheQueue> queue = std::make_shared<BasicCacheQueue>();
  NimbraCachePoolPtr pool;
};

/// "Type: message"
inline std::string Told(const ErrorPtr& error) {
  if (!error) return "no error";
  const std::string type = error->TypeName().String();
  return fmt::format("{}: {}", type.substr(type.find_last_of(".+") + 1), error->Message());
}

inline std::string Content(const Text& path) {
  return Files::FileExists(path) ? std::string(ViewOf(Files::ReadAll(path))) : "no file";
}

/// Some of the body for this copy is on the disk.
inline bool HasBegun(const Text& path) {
  return Files::FileExists(PartialPath(path)) && Files::Size(PartialPath(path)) > 0;
}

inline void Put(const Text& path, std::string_view content) {
  Files::CreateParent(path);
  Files::Open(path, Files::Mode::Create, Files::Access::Write)->Write(BytesOf(content).Span());
}

/// As if it had last been read and written so many days ago.
inline void Age(const Text& path, double days) {
  const timespec then{.tv_sec = time(nullptr) - static_cast<time_t>(days * 86400)};
  const timespec times[] = {then, then};
  ASSERT_EQ(utimensat(AT_FDCWD, path.CString(), times, 0), 0) << path.View();
}

}  // namespace Lumora::Nimbra::Caching
