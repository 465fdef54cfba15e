#pragma once

#include "engine/files/stream.h"
#include "engine/web/web_request.h"
#include "host/net/cache/cache_files.h"

namespace Lumora::Nimbra::Caching {

Engine::Text ValidatorOf(const Engine::HttpHead& head);  ///< What tells one version of a body from the next.
/// With the answer's validator for its checksum, unless they differ in letter case only.
CacheItemMeta WithValidator(CacheItemMeta meta, const Engine::HttpHead& head);

/// Does all the file work of a download, on the request's worker. The body grows beside its place and takes that last,
/// after the meta and the marker, so a kill at any moment leaves a complete entry or no copy.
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
