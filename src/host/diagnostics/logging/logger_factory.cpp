#include "host/diagnostics/logging/logger_factory.h"

#include <algorithm>
#include <unordered_map>

#include "engine/core/unicode.h"
#include "host/diagnostics/logging/logger.h"
#include "host/diagnostics/logging/logger_settings.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;
using LoggerPtr = std::shared_ptr<Log::ILogger>;

namespace {

/// Nothing that may log, such as `Save` and `Sys`, is called while the mutex is locked.
struct Shared {
  std::mutex mutex;
  std::unordered_map<Text, std::weak_ptr<Log::ILogger>> loggers;
  size_t sweepAt = 64;
  Save::IRegionPtr region;
};

Shared& TheShared() {
  static auto& shared = *new Shared();
  return shared;
}

/// Settings that can't be read cost a line, never a logger.
template <class Read>
void TryReading(Read read) {
  try {
    read();
  } catch (...) {
    Console::Error(CurrentError()->ToText());
  }
}

void TakeSavedLevel(Log::ILogger& logger, Save::IRegion& region) {
  TryReading([&] {
    if (auto level = LoggerSettings::LevelIn(region, logger.Name())) logger.SetLogLevel(*level);
  });
}

void OpenRegion() {
  const auto regions = Save::Regions();
  if (!regions) throw InvalidOperationException("Without the Save module, the loggers' levels can't be read.");
  const Save::IRegionPtr region = (*regions)[LoggerSettings::SAVE_KEY];
  if (Device::IsDebugBuild()) {
    TryReading([&] {
      if (auto enabled = LoggerSettings::GlobalEnabledIn(*region)) Log::SetGlobalEnabled(*enabled);
    });
  }
  std::unique_lock lock(TheShared().mutex);
  if (std::exchange(TheShared().region, region)) return;
  lock.unlock();
  for (const LoggerPtr& early : LoggerFactory::GetValidLoggers(false)) TakeSavedLevel(*early, *region);
}

Save::IRegionPtr OpenedRegion() {
  std::lock_guard lock(TheShared().mutex);
  return TheShared().region;
}

/// None when it can't be opened, and for what logs while it opens: such loggers get their levels afterwards.
Save::IRegionPtr Region() {
  thread_local bool isOpening = false;
  if (!OpenedRegion() && !std::exchange(isOpening, true)) {
    TryReading(&OpenRegion);
    isOpening = false;
  }
  return OpenedRegion();
}

/// The logger that lives under the key, which becomes `candidate` if there is none.
LoggerPtr Share(const Text& key, const LoggerPtr& candidate) {
  Shared& shared = TheShared();
  std::lock_guard lock(shared.mutex);
  if (shared.loggers.size() >= shared.sweepAt) {
    std::erase_if(shared.loggers, [](const auto& entry) { return entry.second.expired(); });
    shared.sweepAt = std::max(shared.sweepAt, 2 * shared.loggers.size());
  }
  auto& known = shared.loggers[key];
  if (LoggerPtr alive = known.lock()) return alive;
  known = candidate;
  return candidate;
}

}  // namespace

LoggerPtr LoggerFactory::CreateLogger(const Text& name, Log::LogLevel logLevel) {
  if (name.IsEmpty() && !__NullNameEnabled__()) throw ArgumentNullException("name");
  const Save::IRegionPtr region = Region();
  const Text key = LoggerSettings::KeyOf(name);
  if (LoggerPtr alive = Share(key, nullptr)) return alive;

  const auto logger = std::make_shared<Logger>(name, _console->Create(name, Log::LogLevel::Info));
  logger->SetLogLevel(logLevel);
  if (region) TakeSavedLevel(*logger, *region);
  return Share(key, logger);
}

std::vector<LoggerPtr> LoggerFactory::GetValidLoggers(bool sort) {
  std::vector<LoggerPtr> loggers;
  std::lock_guard lock(TheShared().mutex);
  for (const auto& [key, known] : TheShared().loggers) {
    if (LoggerPtr alive = known.lock()) loggers.push_back(std::move(alive));
  }
  auto byName = [](const LoggerPtr& a, const LoggerPtr& b) {
    return Unicode::CompareIgnoreCase(a->Name(), b->Name()) < 0;
  };
  if (sort) std::ranges::sort(loggers, byName);
  return loggers;
}

}  // namespace Pivra::Impl::Log::Default
