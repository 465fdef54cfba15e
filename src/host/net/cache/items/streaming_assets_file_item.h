#pragma once

#include "host/net/cache/items/fetched_item.h"

namespace Lumora::Nimbra::Caching {

/// A file inside the app package, which is copied to the disk for code that needs a real path. Each run of the app
/// copies it anew. Its checksum is its size.
class StreamingAssetsFileItem : public FetchedItem {
  REFLECT()
 public:
  using FetchedItem::FetchedItem;

 protected:
  void OnLoaded() override;
  Engine::Task<> Fetch(Engine::CancelToken token) override;
};

}  // namespace Lumora::Nimbra::Caching
