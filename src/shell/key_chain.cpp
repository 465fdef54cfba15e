/*
 * Keeps texts by key in one JSON file, which is read anew for each call and written whole for each
 * change. `Set` and `Delete` hold the lock from reading to writing; otherwise two changes at once
 * could lose one of them.
 */
#include "shell/key_chain.h"

#include <filesystem>
#include <mutex>

#include "engine/application/app.h"
#include "engine/files/files.h"
#include "shell/json.h"

namespace Shell {

using namespace Engine;

namespace {

std::mutex changing;  // calls may come from any thread

/// A folder of its own, because a file that is replaced takes its rights from nothing else.
std::string Folder() {
  if (App::PersistentDataPath().IsEmpty()) throw InvalidOperationException("The app has no folder for its data.");
  return App::PersistentDataPath() + "/keychain";
}
std::string KeyFile() { return Folder() + "/keys.json"; }

Json Read() {
  if (!Files::FileExists(KeyFile())) return Json::object();
  const Json keys = Parse(ViewOf(Files::ReadAll(KeyFile())));
  // A file that isn't a JSON object counts as empty, and the next `Set` replaces it.
  return keys.is_object() ? keys : Json::object();
}

void Write(const Json& keys) {
  Files::CreateDirectories(Folder());
  // Before the file is written, so that it never lies in a folder that others can enter.
  std::filesystem::permissions(Folder(), std::filesystem::perms::owner_all);
  Files::WriteAll(KeyFile(), BytesOf(TextOf(keys)).Span());
}

}  // namespace

Text KeyChain::Get(std::string_view key) {
  const Json keys = Read();
  const auto found = keys.find(std::string(key));
  return found != keys.end() && found->is_string() ? Text(found->get_ref<const std::string&>()) : nullptr;
}

void KeyChain::Set(std::string_view key, std::string_view value) {
  const std::lock_guard lock(changing);
  Json keys = Read();
  keys[std::string(key)] = std::string(value);
  Write(keys);
}

void KeyChain::Delete(std::string_view key) {
  const std::lock_guard lock(changing);
  Json keys = Read();
  // `erase` gives the number of removed entries, so an unknown key writes nothing.
  if (keys.erase(std::string(key))) Write(keys);
}

}  // namespace Shell
