#pragma once

#include "engine/core/exception.h"

/// What can go wrong with files.
namespace Engine {

class IOException : public ErrorOf<IOException, Exception> {
  REFLECT(name("System.IO.IOException"))
 public:
  enum class Reason { Other, DiskFull, InUse };

  using ErrorOf::ErrorOf;
  HIDDEN IOException(Reason why, Text message) : ErrorOf(std::move(message)), reason(why) {}
  HIDDEN Reason reason = Reason::Other;
};

ENGINE_ERROR(System.IO, FileLoadException, IOException)
ENGINE_ERROR(System.IO, DirectoryNotFoundException, IOException)
ENGINE_ERROR(System.IO, InvalidDataException, Exception)
ENGINE_ERROR(System, UnauthorizedAccessException, Exception)

class FileNotFoundException : public ErrorOf<FileNotFoundException, IOException> {
  REFLECT(name("System.IO.FileNotFoundException"))
 public:
  explicit FileNotFoundException(Text message = nullptr, Text fileName = nullptr)
      : ErrorOf(std::move(message)), _fileName(std::move(fileName)) {}
  PROPERTY Text FileName() const { return _fileName; }
  Text ToText() const override;  ///< Names the file where the message doesn't.

 private:
  Text _fileName;
};

/// Throws what fits the failed system call: missing, denied, full, locked, or an `IOException` with the system's text.
[[noreturn]] void ThrowIOError(int errorNumber, std::string_view path);

// Whether the error, or one that has led to it, is an `IOException` with this reason.
bool IsDiskFull(const Exception& error);
bool IsSharingViolation(const Exception& error);

}  // namespace Engine
