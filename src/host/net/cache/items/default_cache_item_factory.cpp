/*
 * Maps a URL to the class that can bring it in, testing for the web first, then for the package.
 * What neither test accepts becomes a local file, so a mistyped URL shows up later as a missing
 * file.
 */
#include "host/net/cache/items/default_cache_item_factory.h"

#include "engine/web/url.h"
#include "host/net/cache/cache_support.h"
#include "host/net/cache/items/http_cache_item.h"
#include "host/net/cache/items/local_file_item.h"
#include "host/net/cache/items/streaming_assets_file_item.h"
#include "host/services/sys/device.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;

namespace {

bool IsInPackage(std::string_view url) {
  if (!Pivra::Device::IsAndroidPlatform() || StartsWithIgnoreCase(url, "file://")) return false;
  return StartsWithIgnoreCase(url, "jar:file://") || url.find("!/assets", 1) != url.npos;
}

}  // namespace

NimbraCacheItemPtr DefaultCacheItemFactory::Create(const NimbraCachePoolPtr& pool, const Text& url,
                                                   const Text& filePath, TimeSpan expireDuration,
                                                   const Text& externalChecksum) {
  auto make = [&]<class Kind>(std::type_identity<Kind>) {
    return std::make_shared<Kind>(pool, url, filePath, expireDuration, externalChecksum);
  };
  if (Url::IsOnWeb(url)) return make(std::type_identity<HttpCacheItem>());
  if (IsInPackage(url)) return make(std::type_identity<StreamingAssetsFileItem>());
  return make(std::type_identity<LocalFileItem>());
}

}  // namespace Lumora::Nimbra::Caching
