#include "engine/files/io_exception.h"

#include <cerrno>
#include <system_error>

#include "engine/files/files.h"
#include "engine/files/system_path.h"

namespace Engine {

Text FileNotFoundException::ToText() const {
  std::string text = ErrorOf::ToText().String();
  const Text message = Message();
  if (!_fileName.IsEmpty() && message.View().find(_fileName) == std::string_view::npos) {
    text.insert(text.find(message) + message.Length(), ": " + _fileName);
  }
  return text;
}

void ThrowIOError(int errorNumber, std::string_view path) {
  switch (errorNumber) {
    case ENOENT:
      if (FolderOf(path).empty() || Files::DirectoryExists(FolderOf(path))) {
        throw FileNotFoundException(fmt::format("Could not find file \"{}\"", path), path);
      }
      [[fallthrough]];
    case ENOTDIR: throw DirectoryNotFoundException(fmt::format("Could not find a part of the path \"{}\"", path));
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR: throw UnauthorizedAccessException(fmt::format("Access to the path \"{}\" is denied", path));
    case ENOSPC:
    case EDQUOT: throw IOException(IOException::Reason::DiskFull, fmt::format("Disk full. Path {}", path));
    case EBUSY:
    case ETXTBSY: throw IOException(IOException::Reason::InUse, fmt::format("Sharing violation on path {}", path));
    default: throw IOException(fmt::format("{}. Path {}", std::generic_category().message(errorNumber), path));
  }
}

namespace {
bool HasReason(const Exception& error, IOException::Reason reason) {
  const auto* const own = dynamic_cast<const IOException*>(&error);
  const ErrorPtr inner = error.InnerException();
  return (own && own->reason == reason) || (inner && HasReason(*inner, reason));
}
}  // namespace

bool IsDiskFull(const Exception& error) { return HasReason(error, IOException::Reason::DiskFull); }
bool IsSharingViolation(const Exception& error) { return HasReason(error, IOException::Reason::InUse); }

}  // namespace Engine
