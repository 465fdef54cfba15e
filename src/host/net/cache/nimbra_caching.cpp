/*
 * Finds or opens pools by name and turns pool names and URLs into paths. The factory, the open
 * pools and the default queue lie in one `State`, which `Shared` gives to the main thread alone.
 * `Intiailize` has to come first, since a pool gets its new items from `Factory`, which throws
 * until then. A copy's path depends on nothing but the pool's folder and the URL's text, so it can
 * be worked out without an item and is the same in the next run.
 */
#include "host/net/cache/nimbra_caching.h"

#include "engine/application/app.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "host/base/time/stopwatch.h"
#include "host/net/cache/basic_cache_queue.h"
#include "host/net/cache/cache_files.h"
#include "host/net/cache/cache_support.h"
#include "host/services/sys/device.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;
using namespace Pivra;

namespace {

constexpr size_t kLongestFileName = 250;

struct State {
  std::shared_ptr<INimbraCacheItemFactory> factory;
  std::vector<NimbraCachePoolPtr> pools;
  INimbraCacheQueuePtr defaultQueue = std::make_shared<BasicCacheQueue>();
};

State& Shared() {
  RequireMainThread();
  // Never deleted, so that pools and items can still be used while other statics are destroyed at
  // exit.
  static State& state = *new State();
  return state;
}

// One for each thread, because `GetFilePath` adds and finishes in two steps, between which no
// other thread may add its own bytes.
Digest::Digester& Hasher() {
  thread_local Digest::Digester hasher(Digest::Kind::Sha1);
  return hasher;
}

Text Root() { return App::PersistentDataPath() + "/" + NimbraCaching::BASE_PATH; }

/// The extension with its dot. A query that follows it belongs to it.
std::string_view ExtensionOf(std::string_view url) {
  const size_t dot = url.find_last_of("./");
  return dot == url.npos || url[dot] == '/' || dot + 1 == url.size() ? "" : url.substr(dot);
}

}  // namespace

int32_t NimbraCaching::BATCH_PROCESS_FILE_NUM() {
  static const int32_t count = Device::IO() == Sys::PerfLevel::Poor ? 1 : 3;
  return count;
}

void NimbraCaching::Intiailize(std::shared_ptr<INimbraCacheItemFactory> factory) {
  if (!factory) throw ArgumentNullException("factory");
  Shared().factory = std::move(factory);
  Hasher();  // the first one takes milliseconds, which no frame should pay
  if (!Files::DirectoryExists(Root())) return;

  const std::vector<Files::Entry> folders = Files::List(Root(), false);
  const Corla::Stopwatch stopwatch("NimbraCaching Initialization");
  for (const Files::Entry& folder : folders) {
    const Text name = NameOf(folder.path);
    // A folder without this meta is left alone, since opening it as a pool would empty it.
    if (Files::FileExists(MetaPath(folder.path + "/" + name))) Forget(GetPool(name)->CleanPoolAsync(false));
  }
}

NimbraCachePoolPtr NimbraCaching::GetPool(const Text& poolName, const Text& checksum) {
  const Text name = poolName.IsBlank() ? DEFAULT_POOL_NAME : poolName;
  auto& pools = Shared().pools;
  const auto known = std::ranges::find(pools, name, &NimbraCachePool::Name);
  const NimbraCachePoolPtr pool =
      known != pools.end() ? *known : pools.emplace_back(NimbraCachePool::Open(name, DefaultQueue()));
  pool->UpdateChecksum(checksum);
  return pool;
}

NimbraCacheItemPtr NimbraCaching::GetCacheFile(const Text& url, const Text& poolName, bool autoCache, CancelToken token,
                                               const Text& checksum) {
  return GetPool(poolName)->CacheFile(url, checksum, autoCache, std::move(token));
}

INimbraCacheQueuePtr NimbraCaching::DefaultQueue() { return Shared().defaultQueue; }
void NimbraCaching::SetDefaultQueue(INimbraCacheQueuePtr value) { Shared().defaultQueue = std::move(value); }

INimbraCacheItemFactory& NimbraCaching::Factory() {
  if (!Shared().factory) throw InvalidOperationException("NimbraCaching.Intiailize hasn't been called.");
  return *Shared().factory;
}

Text NimbraCaching::GetPoolPath(const Text& poolName) { return Root() + "/" + GetPoolName(poolName); }

Text NimbraCaching::GetPoolName(const Text& name) {
  if (name.IsBlank()) return DEFAULT_POOL_NAME;
  const bool leadsOut = name == "." || name == "..";
  std::string folder = name.String();
  // For "." and ".." every character is replaced, so ".." becomes "__". In other names it is just
  // the listed ones: "my pool" becomes "my_pool".
  std::ranges::replace_if(folder, [&](char c) { return leadsOut || c == ' ' || c == '/' || c == '\0'; }, '_');
  return folder;
}

Text NimbraCaching::GetCacheFilePathInternal(const Text& poolPath, const Text& url) {
  return poolPath + "/objects/" + GetFilePath(url);
}

// A URL whose hash starts with "3f" gives "3f/3f….png", which spreads the copies over up to 256
// folders. After a change to this scheme, copies that are already on the disk would no longer be
// found.
Text NimbraCaching::GetFilePath(const Text& url) {
  if (url.IsBlank()) throw ArgumentNullException("url");
  Hasher().Add(BytesOf(url).Span());
  const Text hash = Digest::Hex(Hasher().Finish().Span());
  const Text name = hash + Text(ExtensionOf(url));
  // With the query of a signed address, the name may be longer than file systems allow.
  return fmt::format("{}/{}", hash.View().substr(0, 2), MetaPath(name).Length() <= kLongestFileName ? name : hash);
}

}  // namespace Lumora::Nimbra::Caching
