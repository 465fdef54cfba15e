#pragma once

#include "host/net/cache/items/fetched_item.h"

namespace Lumora::Nimbra::Caching {

/// A file inside the app package, copied out for those who need a real path. Its size is its checksum, which no meta
/// keeps: each run of the app copies it anew.
class StreamingAssetsFileItem : public FetchedItem {
  REFLECT()
 public:
  using FetchedItem::FetchedItem;

 protected:
  void OnLoaded() override;
  Engine::Task<> Fetch(Engine::CancelToken token) override;
};

}  // namespace Lumora::Nimbra::Caching
