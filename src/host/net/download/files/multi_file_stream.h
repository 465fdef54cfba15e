#pragma once

#include <optional>

#include "host/net/download/files/download_stream.h"

namespace Pivra::Impl::DL::Default {

/// What the header of a part file "<destination>.<index>" says.
struct MFSPartData {
  int64_t Start = 0;   ///< In the destination.
  int64_t Length = 0;  ///< 0 where there are more sections than bytes.
  Engine::Text ETag;
  int32_t HeadSize = 0;
};

/// A download in sections that are fetched side by side, each into a part file, and joined at the end.
///
///     MultiFileStream stream(path, MFSHeadData{4, size, eTag}, true);
///     stream.Write(stream.GetSectionPosition(2, false), chunk);
class MultiFileStream : public DownloadStream {
 public:
  /// A head file of the same version and size stays in force, with its own number of sections.
  MultiFileStream(Engine::Text destPath, std::optional<MFSHeadData> headData, bool deleteUnMatchingOldFiles);

  static bool Exists(std::string_view destPath);
  static std::optional<MFSHeadData> ReadHead(std::string_view destPath);
  static bool Delete(std::string_view destPath);  ///< The head file and the parts.

  std::optional<MFSHeadData> HeadData() const;  ///< None once it is closed.
  int32_t SectionCount() const;
  MFSPartData GetSectionHeadData(int32_t sectionIndex) const;
  /// Where the section's next byte belongs: counted from its own start when `relative`, else in the destination.
  int64_t GetSectionPosition(int32_t sectionIndex, bool relative) const;

  void Write(int64_t position, std::span<const uint8_t> data);  ///< At this place of the destination.

  /// Joins the parts, computing the checksum meanwhile, and closes the stream.
  Engine::Text ExportToDisk(bool deleteSectionFiles, bool overwrite, int32_t bufferSize);
  Engine::Text Finish() override;

  bool CanRead() const override;
  bool CanSeek() const override;
  bool CanWrite() const override;
  size_t Read(std::span<uint8_t> into) override;
  void Write(std::span<const uint8_t> data) override;
  int64_t Position() const override;
  void SetPosition(int64_t position) override;
  int64_t Length() const override;
  void SetLength(int64_t length) override;
  void Flush() override;
  void Close() override;
};

}  // namespace Pivra::Impl::DL::Default
