#pragma once

#include <deque>

#include "engine/tasks/cancellation.h"
#include "engine/tasks/task.h"
#include "host/net/download/files/download_stream.h"
#include "host/net/download/files/part_file.h"

namespace Pivra::Impl::DL::Default {

/// A download in sections that are fetched side by side, each into a part file, and joined at the end.
///
///     MultiFileStream stream(path, MFSHeadData{4, size, eTag}, true);
///     stream.Write(stream.GetSectionPosition(2, false), chunk);
class MultiFileStream : public DownloadStream {
 public:
  enum class SeekOrigin { Begin, Current, End };

  /// Continues a download of the same version and size, with the number of sections that its head file names. Otherwise
  /// the destination is deleted and a new head file is written. An unreadable head file is an error, and is deleted, so
  /// that the next attempt starts over.
  MultiFileStream(Engine::Text destPath, std::optional<MFSHeadData> headData, bool deleteUnMatchingOldFiles);

  static bool Exists(std::string_view destPath);
  static std::optional<MFSHeadData> ReadHead(std::string_view destPath);
  static bool Delete(std::string_view destPath);  ///< The head file and the parts.

  std::optional<MFSHeadData> HeadData() const;  ///< None once it is closed.
  int32_t SectionCount() const;
  MFSPartData GetSectionHeadData(int32_t sectionIndex) const;
  /// Where the section's next byte belongs: counted from its own start when `relative`, else in the destination.
  int64_t GetSectionPosition(int32_t sectionIndex, bool relative) const;

  std::vector<FileSection> Sections() const override;
  void Append(int64_t position, std::span<const uint8_t> data) override { Write(position, data); }
  void Discard() override;

  void Write(int64_t position, std::span<const uint8_t> data);  ///< Writes at this place of the destination.
  /// Writes on a worker. The stream must exist until the task ends. A negative count means all of the buffer, a
  /// negative offset 0.
  Engine::Task<> WriteAsync(int64_t position, Engine::Bytes buffer, int32_t offset, int32_t count,
                            Engine::CancelToken cancellation = {});

  /// Joins the parts, computing the checksum meanwhile, and closes the stream. What a section lacks becomes zeros that
  /// the checksum doesn't cover. The parts stay until all are joined, unless the disk has no room for both.
  Engine::Text ExportToDisk(bool deleteSectionFiles, bool overwrite, int32_t bufferSize);
  Engine::Text Finish() override;
  Engine::Text FinishWithBuffers(int32_t size) override;

  bool CanRead() const override { return !Disposed(); }
  bool CanSeek() const override { return !Disposed(); }
  bool CanWrite() const override { return !Disposed(); }
  size_t Read(std::span<uint8_t> into) override;  ///< Zeros for what hasn't come. `Position` stays.
  int64_t Seek(int64_t offset, SeekOrigin origin);
  void Write(std::span<const uint8_t> data) override;
  int64_t Position() const override { return _position; }
  void SetPosition(int64_t position) override { _position = position; }
  int64_t Length() const override { return Disposed() ? 0 : _head.Size; }
  void SetLength(int64_t length) override;
  void Flush() override;

 private:
  const PartFile& Section(int32_t sectionIndex) const;
  /// Calls `use(part, offset in it, piece)` for each piece of `data`. Gives how much of that lay in a section.
  template <class Byte>
  size_t ForEachPiece(int64_t position, std::span<Byte> data, auto use);
  void Join(std::span<uint8_t> buffer, bool mayDeleteParts);
  void CloseFiles() override;

  Engine::Text _destPath;
  MFSHeadData _head;
  std::deque<PartFile> _sections;  // the list never changes, so that it can be read without the lock
  std::atomic<int64_t> _position = 0;
};

}  // namespace Pivra::Impl::DL::Default
