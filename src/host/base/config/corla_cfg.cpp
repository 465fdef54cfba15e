/*
 * Loads the app's ini configuration, shares the parsed document between threads and turns its text
 * values into numbers and booleans. RawFile fills the shared document on first use, Reload
 * replaces it, and the typed getters go through GetString. A section object holds the document it
 * was made from, so a Reload reaches only the objects made after it.
 */
#include "host/base/config/corla_cfg.h"

#include "engine/application/app.h"
#include "engine/core/guarded.h"
#include "engine/core/numbers.h"
#include "host/base/package/kelvane_loader.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

std::shared_ptr<IniDocument> Read() {
  auto document = std::make_shared<IniDocument>();
  if (App::DataPath().IsEmpty()) return document;  // a tool, without a package
  Guarded([&] {
    const Text text = KelvaneLoader::ReadAllText(CorlaCfg::BUILD_EXPORT_PATH);
    Console::Info("config.ini:\n" + text);
    // When reading or parsing throws, this assignment doesn't happen and the empty document from
    // above is returned.
    document = IniDocument::Parse(text);
  });
  Console::Info(fmt::format("sections:{}", document->sections.Count()));
  const auto* app = document->sections.Find(CorlaCfg::AppClass::SECTION_NAME);
  Console::Info(app ? fmt::format("entries:{}", app->Count()) : "no entries");
  return document;
}

/// No file is read while the mutex is locked. Reading writes to the console, and a listener there may wait for a thread
/// that needs the configuration.
struct Loaded {
  std::mutex mutex;
  std::shared_ptr<IniDocument> document;
};

Loaded& Current() {
  // Never deleted, so the mutex can still be locked while the program's static objects are being
  // destroyed.
  static auto& current = *new Loaded();
  return current;
}

}  // namespace

Text CorlaCfg::ConfClass::GetString(const Text& key) const {
  const IniDocument::Section* section = _ini->sections.Find(_sectionName);
  return section ? section->Get(key) : nullptr;
}
int32_t CorlaCfg::ConfClass::GetInt(const Text& key) const {
  const Text value = GetString(key);
  return value == nullptr ? 0 : Numbers::ParseInt32(value);
}
float CorlaCfg::ConfClass::GetFloat(const Text& key) const {
  const Text value = GetString(key);
  return value == nullptr ? 0 : Numbers::ParseFloat(value);
}
bool CorlaCfg::ConfClass::GetBool(const Text& key) const {
  const Text value = GetString(key);
  return value != nullptr && Numbers::ParseBool(value);
}

std::shared_ptr<IniDocument> CorlaCfg::RawFile() {
  std::unique_lock lock(Current().mutex);
  if (Current().document) return Current().document;
  lock.unlock();
  auto document = Read();
  lock.lock();
  // Another thread may have stored its document during the unlocked read. The first one stays, so
  // both callers get the same.
  if (!Current().document) Current().document = std::move(document);
  return Current().document;
}

void CorlaCfg::Reload() {
  auto document = Read();
  std::lock_guard lock(Current().mutex);
  Current().document = std::move(document);
}

}  // namespace Lumora::Corla
