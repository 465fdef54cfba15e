#include "host/diagnostics/logging/log_collector.h"

#include "engine/core/unicode.h"
#include "engine/tasks/main_thread.h"
#include "host/diagnostics/logging/log_text.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;

namespace {

/// Only reached when nobody takes the entries, as while game time stands still.
constexpr size_t kMostEntries = 2'000'000;
/// More than one waits only when a listener of the console logs, or when a line never came.
constexpr size_t kMostAwaited = 8;
constexpr size_t kComparedUnits = 500;

bool Repeats(const LogEntry& line, const LogEntry& entry) {
  if (line.Level != entry.Level) return false;
  std::string_view text = line.Content;
  const Text tag = Lumora::Nimbra::LogText::Plain(entry.Tag);  // as the line has it: "Pool" of "Pool<int>"
  if (!entry.Tag.IsEmpty() && text.starts_with(tag) && text.substr(tag.Length()).starts_with(": "))
    text.remove_prefix(tag.Length() + 2);
  if (text == entry.Content.View()) return true;
  text = Unicode::FirstUnits(text, kComparedUnits);
  return Unicode::EqualsIgnoreCase(text, Unicode::FirstUnits(entry.Content, Unicode::Utf16Length(text)));
}

}  // namespace

void LogCollector::Add(LogEntry entry) {
  std::lock_guard lock(_mutex);
  if (MainThread::IsCurrent()) {
    if (_awaited.size() == kMostAwaited) _awaited.erase(_awaited.begin());
    _awaited.push_back(_batch.dropped + _batch.entries.size());
  }
  Push(std::move(entry));
}

void LogCollector::AddFromConsole(LogEntry line) {
  std::lock_guard lock(_mutex);
  for (auto awaited = _awaited.end(); awaited != _awaited.begin();) {
    LogEntry* entry = Find(*--awaited);
    if (!entry || !Repeats(line, *entry)) continue;
    entry->StackTrace = std::move(line.StackTrace);
    _awaited.erase(awaited);
    return;
  }
  Push(std::move(line));
}

LogBatch LogCollector::Take() {
  std::lock_guard lock(_mutex);
  _awaited.clear();
  return std::exchange(_batch, {});
}

void LogCollector::Push(LogEntry entry) {
  _batch.entries.push_back(std::move(entry));
  _batch.KeepNewest(kMostEntries);
}

LogEntry* LogCollector::Find(size_t number) {
  return number < _batch.dropped ? nullptr : &_batch.entries[number - _batch.dropped];
}

}  // namespace Pivra::Impl::Log::Default
