#pragma once

#include "engine/files/stream.h"
#include "engine/web/web_request.h"
#include "host/net/cache/cache_files.h"

namespace Lumora::Nimbra::Caching {

/// The value by which one version of a body can be told from the next.
Engine::Text ValidatorOf(const Engine::HttpHead& head);
/// The same meta with the answer's validator as its checksum. A difference in letter case alone changes nothing.
CacheItemMeta WithValidator(CacheItemMeta meta, const Engine::HttpHead& head);

/// Writes the files of a download, on the request's worker. The body grows in a file of its own, which is renamed last,
/// after the meta and the marker are written. So the app can be killed at any moment: there is a complete copy, or
/// none.
///
///     request->DownloadTo(std::make_shared<CopyWriter>(path, meta));
///
/// What can't be written is a `DL::DownloadErrorException` of the type `StorageIOError`.
class CopyWriter final : public Engine::DownloadHandler {
 public:
  CopyWriter(Engine::Text path, CacheItemMeta meta) : _path(std::move(path)), _meta(std::move(meta)) {}

  void Begin(const Engine::HttpHead& head) override;
  void Receive(std::span<const uint8_t> chunk) override;
  void End() override;

 private:
  void Store(const auto& step);

  Engine::Text _path;
  CacheItemMeta _meta;
  Engine::StreamPtr _body;
};

}  // namespace Lumora::Nimbra::Caching
