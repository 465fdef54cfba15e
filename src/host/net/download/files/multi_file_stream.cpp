/*
 * Keeps a download as a head file and one part file per section until the parts are joined into
 * the destination. The constructor first settles which head holds, the stored or the proposed one,
 * and then opens a part for each section that this head yields. Reads and writes at places of the
 * destination go through ForEachPiece, which splits them among the parts. Exporting copies the
 * parts in order, feeds the verifier and closes the stream. While the head file exists, the
 * destination counts as unfinished, so the steps that create and delete files are ordered around
 * it.
 */
#include "host/net/download/files/multi_file_stream.h"

#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "engine/tasks/workers.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

constexpr int32_t kJoinBufferSize = 500000;
constexpr int32_t kLargestJoinBuffer = 8 << 20;

Text PartPath(std::string_view destPath, int32_t index) { return fmt::format("{}.{}", destPath, index); }

// For "a.zip", the names "a.zip.0" and "a.zip.10" match, but "a.zip.head" and "a.zip.01" don't,
// since PartPath writes no leading zeros. In a name without a dot, `rfind` gives npos, and adding
// 1 wraps to 0, so the whole name is taken as the index and the last comparison rejects it.
bool IsPartOf(std::string_view destPath, std::string_view path) {
  const std::string_view name = NameOf(path);
  const std::string_view index = name.substr(name.rfind('.') + 1);
  const bool isIndex = !index.empty() && index.find_first_not_of("0123456789") == index.npos;
  return isIndex && (index == "0" || index[0] != '0') && name == fmt::format("{}.{}", NameOf(destPath), index);
}

void DeleteHeadAndParts(std::string_view destPath) {
  const std::string_view folder = FolderOf(destPath);
  // Searches the folder instead of counting up to a section count, because the head file may be
  // unreadable and some parts may be gone already.
  for (const Files::Entry& entry : Files::List(folder.empty() ? "." : folder, false)) {
    if (!entry.isDirectory && IsPartOf(destPath, entry.path)) Files::DeleteFile(entry.path);
  }
  // Last, so that after a failure above the head file is still there and MultiFileStream::Delete,
  // which needs a readable one, can be called again.
  Files::DeleteFile(MFSHeadHelper::PathFor(destPath));
}

/// Deletes the destination first. It may be incomplete, and only the head file tells that.
void DeleteDownload(std::string_view destPath) {
  Files::DeleteFile(destPath);
  DeleteHeadAndParts(destPath);
}

/// On a full disk, joining deletes each part that it has copied. When the app is killed meanwhile, these parts must be
/// downloaded again, and the unfinished destination would take their space.
void ClearAwayKilledJoin(std::string_view destPath, const MFSHeadData& head) {
  // Join frees parts from the first one on, so a missing part 0 is the sign. A single section is
  // exempt, because Join doesn't delete the part that it is copying.
  if (head.ThreadCount > 1 && !Files::FileExists(PartPath(destPath, 0))) Files::DeleteFile(destPath);
}

/// An unreadable head file is deleted, because every later attempt would fail with it.
std::optional<MFSHeadData> ReadHeadOrDiscard(std::string_view destPath) {
  try {
    return MFSHeadHelper::Read(MFSHeadHelper::PathFor(destPath));
  } catch (const NotSupportedException&) {
    DeleteDownload(destPath);
    throw;
  }
}

/// Writes a new head file, and before that deletes the old bytes that it would declare valid: the destination, and the
/// parts that an earlier download has left. Parts whose tag tells their version may stay.
void StartHead(const Text& destPath, const MFSHeadData& head) {
  Files::CreateParent(destPath);
  Files::DeleteFile(destPath);
  // An empty tag, or one that just repeats the size, such as "1000" for 1000 bytes, can't tell two
  // versions of equal size apart. PartFile would then continue a part of the older one.
  if (head.ETag.IsEmpty() || head.ETag == fmt::to_string(head.Size)) {
    for (int32_t i = 0; i < head.ThreadCount; ++i) Files::DeleteFile(PartPath(destPath, i));
  }
  MFSHeadHelper::Write(MFSHeadHelper::PathFor(destPath), head);
}

// A stored head wins when nothing is proposed or the version is the same, and its section count
// wins too: with 4 stored and 8 proposed, the download goes on with 4, because the parts on the
// disk were cut that way. Another version is an error or is deleted, depending on the flag.
// Without a stored head the proposed one is written, and with neither there is nothing to open.
MFSHeadData ReconcileHead(const Text& destPath, const std::optional<MFSHeadData>& proposed, bool deleteUnmatching) {
  if (proposed && !proposed->IsSound()) throw ArgumentOutOfRangeException("headData");
  if (const auto stored = ReadHeadOrDiscard(destPath)) {
    if (!proposed || stored->IsSameVersion(*proposed)) {
      ClearAwayKilledJoin(destPath, *stored);
      return *stored;
    }
    if (!deleteUnmatching) {
      throw FileLoadException(
          "头部文件与现存的头部文件不匹配，请提前删除文件，或直接在构造函数中将deleteUnMatchingOldFiles设置为true");
    }
    DeleteDownload(destPath);
  }
  if (!proposed) throw FileNotFoundException(nullptr, MFSHeadHelper::PathFor(destPath));
  StartHead(destPath, *proposed);
  return *proposed;
}

// Rounds the usual length up, so the last sections get less or nothing. 10 bytes in 4 sections
// give a usual length of 3, starts 0, 3, 6, 9 and lengths 3, 3, 3, 1. 2 bytes in 4 sections give
// starts 0, 1, 2, 2 and lengths 1, 1, 0, 0; there the two `min` calls keep the start within the
// file and the length from going negative.
MFSPartData SectionOf(const MFSHeadData& head, int32_t index) {
  const int64_t usual = head.Size / head.ThreadCount + (head.Size % head.ThreadCount != 0);
  const int64_t start = std::min(index * usual, head.Size);
  return {.Start = start, .Length = std::min(head.Size - start, usual), .ETag = head.ETag};
}

}  // namespace

MultiFileStream::MultiFileStream(Text destPath, std::optional<MFSHeadData> headData, bool deleteUnMatchingOldFiles)
    : DownloadStream(destPath),
      _destPath(std::move(destPath)),
      _head(ReconcileHead(_destPath, headData, deleteUnMatchingOldFiles)) {
  // Built in place, because a PartFile holds an atomic and can't be moved.
  for (int32_t i = 0; i < _head.ThreadCount; ++i) _sections.emplace_back(PartPath(_destPath, i), SectionOf(_head, i));
}

bool MultiFileStream::Exists(std::string_view destPath) { return Files::FileExists(MFSHeadHelper::PathFor(destPath)); }

std::optional<MFSHeadData> MultiFileStream::ReadHead(std::string_view destPath) {
  return MFSHeadHelper::TryRead(MFSHeadHelper::PathFor(destPath));
}

bool MultiFileStream::Delete(std::string_view destPath) {
  if (!ReadHead(destPath)) return false;
  try {
    DeleteHeadAndParts(destPath);
    return true;
  } catch (const Exception&) {
    return false;
  }
}

std::optional<MFSHeadData> MultiFileStream::HeadData() const {
  return Disposed() ? std::nullopt : std::optional(_head);
}

// 0 after closing, so that Section then rejects every index.
int32_t MultiFileStream::SectionCount() const { return Disposed() ? 0 : _head.ThreadCount; }

const PartFile& MultiFileStream::Section(int32_t sectionIndex) const {
  if (sectionIndex < 0 || sectionIndex >= SectionCount()) throw ArgumentOutOfRangeException("sectionIndex");
  return _sections[sectionIndex];
}

MFSPartData MultiFileStream::GetSectionHeadData(int32_t sectionIndex) const { return Section(sectionIndex).Data(); }

int64_t MultiFileStream::GetSectionPosition(int32_t sectionIndex, bool relative) const {
  if (Disposed()) throw IOException("不可读取");
  const PartFile& part = Section(sectionIndex);
  return part.Position() + (relative ? 0 : part.Data().Start);
}

std::vector<FileSection> MultiFileStream::Sections() const {
  std::vector<FileSection> sections;
  for (const PartFile& part : _sections) sections.push_back({part.Data().Start, part.Data().Length, part.Position()});
  return sections;
}

void MultiFileStream::Discard() {
  LongOperation operation(*this);
  if (Disposed()) return;  // another download may have these files by now
  Close();
  DeleteDownload(_destPath);
}

// Relies on the sections being sorted and adjoining. With 10 bytes in sections of 3, 3, 3 and 1,
// five bytes at position 2 become one byte at offset 2 of part 0, three at offset 0 of part 1 and
// one at offset 0 of part 2. A negative position lies before the first start, so nothing is
// covered.
template <class Byte>
size_t MultiFileStream::ForEachPiece(int64_t position, std::span<Byte> data, auto use) {
  LongOperation operation(*this);
  ThrowIfDisposed();
  size_t covered = 0;
  for (PartFile& part : _sections) {
    if (covered == data.size() || position < part.Data().Start) break;
    const int64_t offset = position - part.Data().Start;
    // Passes over sections that end before the position, and over empty ones.
    if (offset >= part.Data().Length) continue;
    std::span<Byte> piece = data.subspan(covered);
    if (&part != &_sections.back()) piece = piece.first(std::min(std::ssize(piece), part.Data().Length - offset));
    use(part, offset, piece);
    covered += piece.size();
    position += std::ssize(piece);
  }
  return covered;
}

void MultiFileStream::Write(int64_t position, std::span<const uint8_t> data) {
  // The exception comes after the pieces that found a section have been written.
  if (ForEachPiece(position, data, std::mem_fn(&PartFile::Write)) < data.size()) {
    throw IndexOutOfRangeException("部分数据没有被写入成功，可能超出了可写范围");
  }
}

Task<> MultiFileStream::WriteAsync(int64_t position, Bytes buffer, int32_t offset, int32_t count,
                                   CancelToken cancellation) {
  auto write = [=, this] {
    if (!buffer) throw ArgumentNullException("buffer");
    const size_t first = std::max(offset, 0);
    const size_t length = count < 0 ? buffer.Length() : count;
    // The sum is made in size_t, so two large int32 values can't overflow it.
    if (first + length > buffer.Length()) throw ArgumentOutOfRangeException("count");
    Write(position, buffer.Span().subspan(first, length));
  };
  return Workers::Run(write, std::move(cancellation));
}

Text MultiFileStream::Finish() { return ExportToDisk(true, true, kJoinBufferSize); }

Text MultiFileStream::FinishWithBuffers(int32_t size) {
  // Multiplied in 64 bits, then limited: 80000 for each of 4 sections gives 320000, for 256
  // sections 8388608. The lower bound is 1 because ExportToDisk takes 0 as a request for its
  // default size.
  const int64_t total = std::clamp<int64_t>(int64_t{size} * _head.ThreadCount, 1, kLargestJoinBuffer);
  return ExportToDisk(true, true, static_cast<int32_t>(total));
}

Text MultiFileStream::ExportToDisk(bool deleteSectionFiles, bool overwrite, int32_t bufferSize) {
  LongOperation operation(*this);
  ThrowIfDisposed();
  if (!overwrite && Files::FileExists(_destPath)) throw IOException("文件已存在");
  Files::DeleteFile(_destPath);
  std::vector<uint8_t> buffer(bufferSize > 0 ? bufferSize : kJoinBufferSize);
  try {
    Join(buffer, deleteSectionFiles);
  } catch (...) {
    Close();  // parts may be gone, and the verifier has had some of the bytes
    Files::DeleteFile(_destPath);
    throw;
  }
  Text checksum = Checksum();

  if (deleteSectionFiles) {
    // When the app is killed between here and the caller, the file must be downloaded again. So a worker frees the
    // parts' space later, which is slow.
    std::vector<StreamPtr> deleted;
    for (PartFile& part : _sections) deleted.push_back(part.Delete());
    // After the parts, the first of which went first. When the app is killed in between, the next
    // start finds a head without part 0, and ClearAwayKilledJoin drops the destination if there
    // were several sections.
    Files::DeleteFile(MFSHeadHelper::PathFor(_destPath));
    Workers::Post([deleted = std::move(deleted)] {});
  }
  Close();
  return checksum;
}

void MultiFileStream::Join(std::span<uint8_t> buffer, bool mayDeleteParts) {
  const StreamPtr destination = Files::Open(_destPath, Files::Mode::OpenOrCreate, Files::Access::Write);
  auto firstKept = _sections.begin();
  auto write = [&](const PartFile& part, int64_t offset, std::span<const uint8_t> data) {
    // Each round after a full disk deletes the oldest part left and drops the stream that Delete
    // returns, which frees the space at once. While part 2 is copied, the first failure costs part
    // 0, the second part 1, and the third is thrown, because part 2 itself is still being read.
    for (;; firstKept++->Delete()) {
      try {
        // Set again for each attempt, so that a retry overwrites whatever the failed write has
        // left.
        destination->SetPosition(part.Data().Start + offset);
        return destination->Write(data);
      } catch (const IOException& error) {
        if (!IsDiskFull(error) || !mayDeleteParts || &*firstKept == &part) throw;
      }
    }
  };

  for (PartFile& part : _sections) {
    for (int64_t offset = 0;;) {
      const size_t count = part.Read(offset, buffer);
      if (count == 0) break;
      write(part, offset, buffer.first(count));
      // The sections are in the order of the destination, so the verifier gets the bytes in that
      // order too.
      Verify(buffer.first(count));
      // Checked after each buffer, so that closing the stream ends a long join early.
      ThrowIfDisposed();
      offset += static_cast<int64_t>(count);
    }
  }
  // Gaps in earlier sections arise by positioning past them, but nothing is written after the last
  // section, so its missing bytes need this.
  if (destination->Length() < _head.Size) destination->SetLength(_head.Size);
}

size_t MultiFileStream::Read(std::span<uint8_t> into) {
  if (Disposed()) throw IOException("无法读取");
  if (_position >= _head.Size) throw IndexOutOfRangeException("Position");
  return ForEachPiece(_position, into, [](PartFile& part, int64_t offset, std::span<uint8_t> piece) {
    // The part fills the front of the piece and gives the count; with 40 of 100 bytes there, the
    // other 60 are zeroed.
    std::ranges::fill(piece.subspan(part.Read(offset, piece)), 0);
  });
}

int64_t MultiFileStream::Seek(int64_t offset, SeekOrigin origin) {
  ThrowIfDisposed();
  if (origin < SeekOrigin::Begin || origin > SeekOrigin::End) throw ArgumentOutOfRangeException("origin");
  const int64_t from = origin == SeekOrigin::Begin ? 0 : origin == SeekOrigin::End ? _head.Size : Position();
  _position = from;
  const int64_t position = _position += offset;
  // The size itself is allowed, so seeking to the end works, though Read throws there.
  if (position < 0 || position > _head.Size) throw IndexOutOfRangeException("Position");
  return position;
}

void MultiFileStream::Write(std::span<const uint8_t> data) {
  if (Disposed()) throw IOException("没有section可写");
  if (_position > _head.Size) throw IndexOutOfRangeException("Position");
  Write(_position, data);
  // Reached only when the whole write has succeeded; after an exception the position stays.
  _position += std::ssize(data);
}

void MultiFileStream::SetLength(int64_t) { throw NotSupportedException(); }

void MultiFileStream::Flush() {
  LongOperation operation(*this);
  // The parts have no file after closing, and PartFile::Flush would dereference null.
  if (Disposed()) return;
  for (PartFile& part : _sections) part.Flush();
}

// Only the files go. Each part keeps its range and position, so Sections still tells what had
// arrived.
void MultiFileStream::CloseFiles() {
  for (PartFile& part : _sections) part.Close();
  _position = 0;
}

}  // namespace Pivra::Impl::DL::Default
