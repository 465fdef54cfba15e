#include "engine/application/preferences.h"

#include <utility>

#include "engine/application/app.h"
#include "engine/core/numbers.h"
#include "engine/files/files.h"

namespace Engine::Preferences {
namespace {

/// Each has a file of its own, so no change can cost another one. Any key makes a name that stays in the folder.
std::string PathOf(std::string_view key) {
  if (App::PersistentDataPath().IsEmpty()) return "";
  std::string path = App::PersistentDataPath() + "/preferences/";
  for (unsigned char byte : key) {
    if (byte < 0x80 && (std::isalnum(byte) || byte == '_')) path += static_cast<char>(byte);
    else path += fmt::format("%{:02X}", byte);
  }
  return path + ".txt";
}

}  // namespace

int32_t GetInt(std::string_view key, int32_t otherwise) {
  const auto number = Numbers::TryInt64(GetText(key));
  return number && std::in_range<int32_t>(*number) ? static_cast<int32_t>(*number) : otherwise;
}

void SetInt(std::string_view key, int32_t value) { SetText(key, fmt::to_string(value)); }

Text GetText(std::string_view key, Text otherwise) {
  const std::string path = PathOf(key);
  return Files::FileExists(path) ? Text(ViewOf(Files::ReadAll(path))) : otherwise;
}

void SetText(std::string_view key, std::string_view value) {
  const std::string path = PathOf(key);
  if (path.empty()) throw InvalidOperationException("The app has no folder for its data.");
  if (Files::FileExists(path) && GetText(key) == value) return;  // the storage may take long
  Files::CreateParent(path);
  Files::WriteAll(path, BytesOf(value).Span());
}

}  // namespace Engine::Preferences
