#pragma once

#include "engine/core/exception.h"

/// What can go wrong with files. Callers tell these apart by their texts, too: a locked file's contains "Sharing
/// violation", a full disk's begins with "Disk full".
namespace Engine {

class IOException : public ErrorOf<IOException, Exception> {
  REFLECT(name("System.IO.IOException"))
 public:
  using ErrorOf::ErrorOf;
};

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

class FileLoadException : public ErrorOf<FileLoadException, IOException> {
  REFLECT(name("System.IO.FileLoadException"))
 public:
  using ErrorOf::ErrorOf;
};

class DirectoryNotFoundException : public ErrorOf<DirectoryNotFoundException, IOException> {
  REFLECT(name("System.IO.DirectoryNotFoundException"))
 public:
  using ErrorOf::ErrorOf;
};

class UnauthorizedAccessException : public ErrorOf<UnauthorizedAccessException, Exception> {
  REFLECT(name("System.UnauthorizedAccessException"))
 public:
  using ErrorOf::ErrorOf;
};

class InvalidDataException : public ErrorOf<InvalidDataException, Exception> {
  REFLECT(name("System.IO.InvalidDataException"))
 public:
  using ErrorOf::ErrorOf;
};

/// Throws what fits the failed system call: missing, denied, full, locked, or an `IOException` with the system's text.
[[noreturn]] void ThrowIOError(int errorNumber, std::string_view path);

}  // namespace Engine
