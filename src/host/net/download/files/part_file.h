#pragma once

#include <atomic>

#include "engine/files/stream.h"

namespace Pivra::Impl::DL::Default {

/// The header of a part file "<destination>.<index>".
struct MFSPartData {
  int64_t Start = 0;   ///< In the destination.
  int64_t Length = 0;  ///< 0 where there are more sections than bytes.
  Engine::Text ETag;
  int32_t HeadSize = 0;
};

/// Reads and writes that header: "ZQD", start and length in eight bytes each, lowest first, the tag's length in one
/// byte, and the tag. Both throw `NotSupportedException` for what they can't read or write.
namespace MFSPartHelper {

inline constexpr std::string_view SIGNATURE = "ZQD";
inline constexpr int32_t HEAD_SIZE_CONST = 20;

MFSPartData WriteHeader(Engine::Stream& stream, MFSPartData part);  ///< To an empty stream. Fills in `HeadSize`.
MFSPartData ReadHeader(Engine::Stream& stream);                     ///< An empty tag reads back absent.

}  // namespace MFSPartHelper

/// One section of a download on the disk. Offsets count from the section's first byte. Any thread may call `Data` and
/// `Position`; the other functions are for one thread at a time.
///
///     PartFile part(path, {.Start = 400, .Length = 400, .ETag = eTag});
///     part.Write(part.Position(), chunk);
class PartFile {
 public:
  /// Continues an existing file when it is of the same range and version. Any other file is emptied.
  PartFile(Engine::Text path, const MFSPartData& wanted);

  const MFSPartData& Data() const { return _data; }
  /// Where the next byte belongs: at first after all that the file holds, later after the last write.
  int64_t Position() const { return _position; }

  void Write(int64_t offset, std::span<const uint8_t> data);
  size_t Read(int64_t offset, std::span<uint8_t> into);  ///< Reads less than was asked for only at the file's end.
  void Flush() { _file->Flush(); }
  void Close() { _file = nullptr; }
  /// Deletes the file at once, but frees its space only when the result is dropped, because that is slow.
  Engine::StreamPtr Delete();

 private:
  bool Holds(const MFSPartData& wanted);

  Engine::Text _path;
  Engine::StreamPtr _file;
  MFSPartData _data;
  std::atomic<int64_t> _position = 0;
};

}  // namespace Pivra::Impl::DL::Default
