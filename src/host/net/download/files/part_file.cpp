/*
 * Stores a section's bytes behind a header that names its range and version. Opening a PartFile
 * compares that header with the wanted one, and either continues after the bytes in the file or
 * empties it and writes a new header. The file's length is the record of progress, so writes must
 * follow one another without a gap for a restart to be right.
 */
#include "host/net/download/files/part_file.h"

#include <bit>

#include "engine/files/files.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

struct [[gnu::packed]] FixedHeader {
  char signature[3];
  int64_t start;
  int64_t length;
  uint8_t tagLength;
};
// The struct is copied to and from the disk as it is, so padding or another byte order would
// change the format. Packed, it takes 3 + 8 + 8 + 1 = 20 bytes.
static_assert(sizeof(FixedHeader) == MFSPartHelper::HEAD_SIZE_CONST && std::endian::native == std::endian::little);

// One Read may give less than asked, so this repeats until the span is full or a read gives 0.
size_t Fill(Stream& stream, std::span<uint8_t> into) {
  size_t filled = 0;
  for (size_t count = 1; count > 0 && filled < into.size(); filled += count) count = stream.Read(into.subspan(filled));
  return filled;
}

}  // namespace

MFSPartData MFSPartHelper::WriteHeader(Stream& stream, MFSPartData part) {
  if (!stream.CanWrite() || !stream.CanSeek()) throw NotSupportedException("无法写入目标Stream");
  if (stream.Length() != 0) throw NotSupportedException("目标Stream已经有内容了，不支持重新写入头部信息");
  if (part.ETag.Length() > UINT8_MAX) throw NotSupportedException("ETag转化成UTF8字节数组的字符串长度大于最大值255");

  FixedHeader fixed{{}, part.Start, part.Length, static_cast<uint8_t>(part.ETag.Length())};
  SIGNATURE.copy(fixed.signature, sizeof fixed.signature);
  const std::string header = std::string(reinterpret_cast<const char*>(&fixed), sizeof fixed) + part.ETag;
  stream.SetPosition(0);
  stream.Write(BytesOf(header));
  part.HeadSize = static_cast<int32_t>(header.size());
  return part;
}

MFSPartData MFSPartHelper::ReadHeader(Stream& stream) {
  auto unreadable = [] { return NotSupportedException("无法读取目标Stream"); };
  if (!stream.CanRead() || !stream.CanSeek() || stream.Length() < std::ssize(SIGNATURE)) throw unreadable();

  FixedHeader fixed{};
  stream.SetPosition(0);
  const size_t count = Fill(stream, {reinterpret_cast<uint8_t*>(&fixed), sizeof fixed});
  if (std::string_view(fixed.signature, sizeof fixed.signature) != SIGNATURE) {
    throw NotSupportedException("目标Stream不受支持");
  }
  const Bytes tag(size_t{fixed.tagLength});
  if (count < sizeof fixed || Fill(stream, tag.Span()) < tag.Length()) throw unreadable();
  return {fixed.start, fixed.length, fixed.tagLength ? Text(ViewOf(tag)) : nullptr, HEAD_SIZE_CONST + fixed.tagLength};
}

PartFile::PartFile(Text path, const MFSPartData& wanted)
    : _path(std::move(path)), _file(Files::Open(_path, Files::Mode::OpenOrCreate, Files::Access::ReadWrite)) {
  if (!Holds(wanted)) {
    if (_file->Length() > 0) _file->SetLength(0);
    _data = MFSPartHelper::WriteHeader(*_file, wanted);
  }
  // With a 6-byte tag the header takes 26 bytes, so a file of 426 bytes continues at 400.
  _position = _file->Length() - _data.HeadSize;
}

// Overwrites `_data` even when the answer is no; the constructor then replaces it. A file with
// more bytes than its section is refused as well.
bool PartFile::Holds(const MFSPartData& wanted) {
  try {
    _data = MFSPartHelper::ReadHeader(*_file);
  } catch (const NotSupportedException&) {
    return false;
  }
  return _data.ETag == wanted.ETag && _data.Start == wanted.Start && _data.Length == wanted.Length &&
         _file->Length() - _data.HeadSize <= wanted.Length;
}

void PartFile::Write(int64_t offset, std::span<const uint8_t> data) {
  _file->SetPosition(_data.HeadSize + offset);
  _file->Write(data);
  // Updated after the write, so that other threads don't count bytes that haven't been written.
  _position = offset + std::ssize(data);
}

size_t PartFile::Read(int64_t offset, std::span<uint8_t> into) {
  _file->SetPosition(_data.HeadSize + offset);
  return Fill(*_file, into);
}

StreamPtr PartFile::Delete() {
  Files::DeleteFile(_path);
  // Leaves the part without a file, so a second call returns null.
  return std::exchange(_file, nullptr);
}

}  // namespace Pivra::Impl::DL::Default
