#include "host/diagnostics/logging/logger_settings.h"

#include <mutex>

namespace Pivra::Impl::Log::Default {

using namespace Engine;

namespace {

constexpr const char* kGlobalEnabledKey = "__GLOBAL_ENABLED__";

/// A region that saves at once may log inside a change.
std::recursive_mutex& RegionMutex() {
  static auto& mutex = *new std::recursive_mutex();
  return mutex;
}

template <class T>
std::optional<T> Read(Save::IRegion& region, const Text& key) {
  std::lock_guard lock(RegionMutex());
  return region.Has(key) ? std::optional(region.TValue<T>()[key].Get()) : std::nullopt;
}

void SaveNow() {
  if (auto provider = Save::Provider()) Forget(provider->Save(true));
}

template <class T>
void Store(Save::IRegion& region, const Text& key, T value) {
  {
    std::lock_guard lock(RegionMutex());
    region.TValue<T>()[key] = value;
  }
  SaveNow();
}

}  // namespace

Text LoggerSettings::KeyOf(const Text& loggerName) { return loggerName.IsEmpty() ? "__default__" : loggerName; }

std::optional<Log::LogLevel> LoggerSettings::LevelIn(Save::IRegion& region, const Text& loggerName) {
  const auto level = Read<int32_t>(region, KeyOf(loggerName));
  return level ? std::optional(static_cast<Log::LogLevel>(*level)) : std::nullopt;
}

std::optional<bool> LoggerSettings::GlobalEnabledIn(Save::IRegion& region) {
  return Read<bool>(region, kGlobalEnabledKey);
}

void LoggerSettings::Clear(Save::IRegion& region) {
  {
    std::lock_guard lock(RegionMutex());
    for (const Text& key : region.Keys()) region.Delete(key);
  }
  SaveNow();
}

void LoggerWrapper::SetLogLevel(Log::LogLevel value) {
  _logger->SetLogLevel(value);
  Store(*_region, LoggerSettings::KeyOf(_logger->Name()), static_cast<int32_t>(value));
}

void GlobalEnableWrapper::SetEnabled(bool value) {
  Log::SetGlobalEnabled(value);
  Store(*_region, kGlobalEnabledKey, value);
}

}  // namespace Pivra::Impl::Log::Default
