#pragma once

#include <atomic>

#include "engine/files/stream.h"

namespace Pivra::Impl::DL::Default {

/// What the header of a part file "<destination>.<index>" says.
struct MFSPartData {
  int64_t Start = 0;   ///< In the destination.
  int64_t Length = 0;  ///< 0 where there are more sections than bytes.
  Engine::Text ETag;
  int32_t HeadSize = 0;
};

/// The header: "ZQD", start and length in eight bytes each, lowest first, the tag's length in one, and the tag. What
/// these refuse is a `NotSupportedException`.
namespace MFSPartHelper {

inline constexpr std::string_view SIGNATURE = "ZQD";
inline constexpr int32_t HEAD_SIZE_CONST = 20;

MFSPartData WriteHeader(Engine::Stream& stream, MFSPartData part);  ///< To an empty stream. Fills in `HeadSize`.
MFSPartData ReadHeader(Engine::Stream& stream);                     ///< An empty tag reads back absent.

}  // namespace MFSPartHelper

/// One section of a download on the disk. Offsets count from the section's first byte. `Data` and `Position` are for
/// any thread, the rest for one at a time.
///
///     PartFile part(path, {.Start = 400, .Length = 400, .ETag = eTag});
///     part.Write(part.Position(), chunk);
class PartFile {
 public:
  /// Goes on with a file of this very range and version. Any other is emptied.
  PartFile(Engine::Text path, const MFSPartData& wanted);

  const MFSPartData& Data() const { return _data; }
  int64_t Position() const { return _position; }  ///< At first the end of what it holds, then of the last write.

  void Write(int64_t offset, std::span<const uint8_t> data);
  size_t Read(int64_t offset, std::span<uint8_t> into);  ///< Less than asked for only at the end of what it holds.
  void Flush() { _file->Flush(); }
  void Close() { _file = nullptr; }
  /// Its name is gone at once. The slow part, freeing its room on the disk, happens when the result is dropped.
  Engine::StreamPtr Delete();

 private:
  bool Holds(const MFSPartData& wanted);

  Engine::Text _path;
  Engine::StreamPtr _file;
  MFSPartData _data;
  std::atomic<int64_t> _position = 0;
};

}  // namespace Pivra::Impl::DL::Default
