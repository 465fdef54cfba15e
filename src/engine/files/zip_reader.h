#pragma once

#include <memory>
#include <vector>

#include "engine/files/stream.h"

namespace Engine {

/// A zip archive, read in place.
///
///     ZipReader package("base.apk");
///     for (const auto& entry : package.Entries()) ...
///
/// The sizes that an archive states may be wrong, so no memory is allocated for them in advance, and content that
/// doesn't fit its size or checksum throws an `InvalidDataException`. Several threads may read at once.
class ZipReader {
 public:
  struct Entry {
    Text name;  ///< With "/" between folders, as stored.
    bool isDirectory;
    int64_t size;
  };

  explicit ZipReader(Text path);  ///< Throws when it is missing or no archive.
  ~ZipReader();
  /// For archives that are read again and again, such as the app package: gives the reader that was opened before,
  /// unless the path names another file by now. It stays open, so the archive can be replaced, but not written in
  /// place.
  static std::shared_ptr<const ZipReader> Shared(const Text& path);

  const std::vector<Entry>& Entries() const { return _entries; }  ///< In the archive's order.
  int64_t Find(std::string_view name) const;                      ///< The entry's index, or -1.
  Bytes Read(size_t index) const;
  void Extract(size_t index, const Receiver& receive) const;
  /// Opens an entry to be read from anywhere, without copying it. That is possible only for one that isn't compressed; for
  /// any other this gives none.
  StreamPtr Open(size_t index) const;

 private:
  struct Archive;
  class EntryStream;
  std::shared_ptr<Archive> _archive;
  std::vector<Entry> _entries;
};

}  // namespace Engine
