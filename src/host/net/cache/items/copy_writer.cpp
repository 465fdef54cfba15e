/*
 * Streams a download's body into a partial file beside the copy and publishes it by a rename.
 * `Begin` opens the partial file, `Receive` appends to it, and `End` closes it and writes the meta
 * and the marker before the rename. `Store` wraps the writing steps, so their engine exceptions
 * surface as one storage error.
 */
#include "host/net/cache/items/copy_writer.h"

#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "host/services/dl/dl.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;
using Pivra::DL;

Text ValidatorOf(const HttpHead& head) {
  for (const char* name : {"ETag", "Last-Modified", "Content-Length"}) {
    if (Text value = head.Header(name); !value.IsBlank()) return value;
  }
  return "*";
}

CacheItemMeta WithValidator(CacheItemMeta meta, const HttpHead& head) {
  if (Text validator = ValidatorOf(head); !Unicode::EqualsIgnoreCase(validator, meta.checksum))
    meta.checksum = validator;
  return meta;
}

void CopyWriter::Store(const auto& step) {
  try {
    step();
  } catch (const Exception& error) {
    // The stream is let go before its file is deleted. If `Begin` failed before opening one, there
    // is nothing of this transfer to delete.
    if (std::exchange(_body, nullptr)) DeleteCopy(PartialPath(_path));  // most likely the disk is full
    throw DL::DownloadErrorException(DL::ErrorType::StorageIOError, error.Message(), error.Share());
  }
}

void CopyWriter::Begin(const HttpHead& head) {
  _meta = WithValidator(_meta, head);
  Store([&] {
    const Text partial = PartialPath(_path);
    Files::CreateParent(partial);
    if (Files::FileExists(partial)) DeleteCopy(partial);  // a stopped transfer may still have it open
    _body = Files::Open(partial, Files::Mode::OpenOrCreate, Files::Access::Write);
  });
}

void CopyWriter::Receive(std::span<const uint8_t> chunk) {
  Store([&] { _body->Write(chunk); });
}

void CopyWriter::End() {
  Store([&] {
    _body->Close();
    WriteMeta(MetaPath(_path), std::make_shared<CacheItemMeta>(_meta));
    WriteMarker(_path);
  });
  Files::Move(PartialPath(_path), _path, true);
}

}  // namespace Lumora::Nimbra::Caching
