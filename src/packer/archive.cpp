/*
 * Builds a zip archive in memory with libzip and reads it back as bytes. Fixed times and the
 * sorted order of the map keep the result independent of when it is made. The buffer behind
 * `target` has to outlive the archive, since it is filled when the archive is closed and read only
 * after that.
 */
#include "packer/archive.h"

#include <zip.h>

#include "engine/core/handle.h"
#include "engine/files/io_exception.h"

namespace Packer {

Engine::Bytes MakeArchive(const Files& files, bool compressed) {
  // A zip date holds the years since 1980 from bit 9 on, the month from bit 5 and the day below:
  // 0, 1 and 1 make 33, the first of January 1980.
  constexpr zip_uint16_t kTime = 0, kDate = (1 << 5) | 1;  // the first day that an archive can name
  zip_error_t error;
  zip_error_init(&error);
  const Engine::Handle<zip_source_t, zip_source_free> target(zip_source_buffer_create(nullptr, 0, 0, &error));
  zip_source_keep(target.get());  // the archive frees it once
  Engine::Handle<zip_t, zip_discard> archive(zip_open_from_source(target.get(), ZIP_CREATE | ZIP_TRUNCATE, &error));
  if (!archive) throw Engine::IOException(zip_error_strerror(&error));
  for (const auto& [name, content] : files) {
    // Refers to the content without copying it. libzip reads it in zip_close, so `files` must stay
    // unchanged until then.
    zip_source_t* source = zip_source_buffer(archive.get(), content.Data(), content.Length(), 0);
    const zip_int64_t index = zip_file_add(archive.get(), name.c_str(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0) throw Engine::IOException(fmt::format("{}: {}", name, zip_strerror(archive.get())));
    const auto entry = static_cast<zip_uint64_t>(index);
    zip_set_file_compression(archive.get(), entry, compressed ? ZIP_CM_DEFLATE : ZIP_CM_STORE, 0);
    zip_file_set_dostime(archive.get(), entry, kTime, kDate, 0);
  }
  if (zip_close(archive.get()) != 0) throw Engine::IOException(zip_strerror(archive.get()));
  // A successful zip_close has freed the archive, so the handle must not discard it again. After a
  // failure it still has to.
  static_cast<void>(archive.release());

  zip_stat_t size;
  zip_stat_init(&size);
  if (zip_source_stat(target.get(), &size) != 0 || zip_source_open(target.get()) != 0) {
    throw Engine::IOException("The archive can't be read back.");
  }
  Engine::Bytes bytes(size.size);
  const zip_int64_t count = zip_source_read(target.get(), bytes.Data(), bytes.Length());
  zip_source_close(target.get());
  if (count != std::ssize(bytes.Span())) throw Engine::IOException("The archive can't be read back.");
  return bytes;
}

}  // namespace Packer
