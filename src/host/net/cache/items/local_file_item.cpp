/*
 * Stands for a file that is used where it lies: the URL is turned into a path, and an operation
 * finishes at once, with an error if no file is there.
 */
#include "host/net/cache/items/local_file_item.h"

#include "engine/web/url.h"
#include "host/net/cache/cache_support.h"
#include "host/services/fidi/fidi.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;

Text LocalFileItem::FilePath() const {
  constexpr std::string_view kScheme = "file://";
  const Text url = Url();
  return StartsWithIgnoreCase(url, kScheme) ? Text(Url::Unescape(url.View().substr(kScheme.size()))) : url;
}

bool LocalFileItem::IsCached() const {
  const Text path = FilePath();
  return !path.IsEmpty() && Pivra::FiDi::Exists(path).IsFile();
}

void LocalFileItem::BeginCacheOperation(NimbraCacheOperationPtr op, CancelToken) {
  op->Finish(IsCached() ? nullptr : NoSuchFile(Url()).Share());
}

}  // namespace Lumora::Nimbra::Caching
