#pragma once

#include "engine/files/files.h"

namespace Engine {

/// What `Files::Open` gives. Every call reaches the file at once, so no error waits for `Close`.
class FileStream final : public Stream {
 public:
  using Identity = std::pair<uint64_t, uint64_t>;  ///< Device and inode: one file has many paths.

  /// Errors speak of `shownPath` when there is one: of the file that a temporary one is for.
  FileStream(std::string_view path, Files::Mode mode, Files::Access access, Text shownPath = nullptr);
  ~FileStream() override;

  bool CanRead() const override { return IsOpen() && _access != Files::Access::Write; }
  bool CanWrite() const override { return IsOpen() && _access != Files::Access::Read; }
  bool CanSeek() const override { return IsOpen(); }

  size_t Read(std::span<uint8_t> into) override;
  void Write(std::span<const uint8_t> data) override;
  int64_t Position() const override;
  void SetPosition(int64_t position) override;
  int64_t Length() const override;
  void SetLength(int64_t length) override;
  void Flush() override;
  void Close() override;

  int Descriptor() const;  ///< The system's number of the open file.

 private:
  bool IsOpen() const { return _descriptor >= 0; }

  Text _path;
  Files::Access _access;
  int _descriptor;
  Identity _identity;
  int64_t _position = 0;
};

}  // namespace Engine
