/*
 * Builds zip files with libzip from pairs of name and content, given as a span or as a list in
 * braces.
 */
#pragma once

#include <initializer_list>
#include <span>
#include <stdexcept>

#include <zip.h>

#include "engine/core/text.h"

namespace Engine {

/// Writes a zip archive. Names that end in "/" are folders.
inline void MakeArchive(const Text& path, std::span<const std::pair<Text, Text>> entries, bool compressed = true) {
  zip_t* archive = zip_open(path.CString(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
  if (!archive) throw std::runtime_error("The archive can't be made.");
  for (const auto& [name, content] : entries) {
    if (name.View().ends_with('/')) {
      zip_dir_add(archive, name.CString(), ZIP_FL_ENC_UTF_8);
      continue;
    }
    // The 0 leaves the content with the caller: libzip neither copies nor frees it, and reads it
    // only in `zip_close`, so the entries must live until then.
    zip_source_t* source = zip_source_buffer(archive, content.CString(), content.Length(), 0);
    zip_int64_t index = zip_file_add(archive, name.CString(), source, ZIP_FL_ENC_UTF_8);
    zip_set_file_compression(archive, static_cast<zip_uint64_t>(index), compressed ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 0);
  }
  // Compresses and writes all entries, so a full disk shows up only here.
  if (zip_close(archive) != 0) throw std::runtime_error("The archive can't be written.");
}
inline void MakeArchive(const Text& path, std::initializer_list<std::pair<Text, Text>> entries,
                        bool compressed = true) {
  MakeArchive(path, std::span(entries.begin(), entries.size()), compressed);
}

}  // namespace Engine
