#pragma once

#include "engine/core/exception.h"

/// What can go wrong with files. Callers tell these apart by their texts, too: a locked file's contains "Sharing
/// violation", a full disk's begins with "Disk full".
namespace Engine {

ENGINE_ERROR(System.IO, IOException, Exception)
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

}  // namespace Engine
