/*
 * Hands out the analytics channels and prints analytics text. The channel accessors go through
 * `The`, which makes sure that the monitor component exists before it gives the single object of
 * that channel. `TakeLog` sends a text to the screen printer and the logger, whichever of them
 * exist.
 */
#include "host/product/analytics/analytics.h"

#include "host/base/startup/app_startup_system.h"
#include "host/product/analytics/analytics_monitor.h"
#include "host/product/startup/product_global.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Corla::AppStartupSystem;
using Pivra::Log;

namespace {

template <class Channel>
std::shared_ptr<Channel> The() {
  Analytics::CheckInit();
  // Each instance of the template has its own static, which makes one object per channel type.
  static const auto channel = std::make_shared<Channel>();
  return channel;
}

}  // namespace

std::shared_ptr<UmengAnalytics> Analytics::Umeng() { return The<UmengAnalytics>(); }
std::shared_ptr<UGameAnalytics> Analytics::UGame() { return The<UGameAnalytics>(); }
std::shared_ptr<TalvaneAnalytics> Analytics::Talvane() { return The<TalvaneAnalytics>(); }
std::shared_ptr<OrvaneAnalytics> Analytics::Orvane() { return The<OrvaneAnalytics>(); }
// Doesn't create the monitor, so it is none until `CheckInit` has run.
Ref<AnalyticsMonitor> Analytics::Monitor() { return _monitor; }

void Analytics::CheckInit() {
  if (!_monitor) _monitor = ProductGlobal::RootObject()->AddComponent<AnalyticsMonitor>();
}

void Analytics::TakeLog(const Text& content, LogFilter filter) {
  // Text that comes while the app isn't in the started state is dropped, not kept for later.
  if (AppStartupSystem::State() != AppStartupSystem::StateValue::Started) return;
  static const auto logger = Log::GetLogger("Analytics", Log::LogLevel::Info);
  if (const auto printer = Log::ScreenPrinter()) {
    printer->PrintScreen({.content = content, .filter = static_cast<int32_t>(filter)});
  }
  if (logger) logger->Info(Value(content));
}

}  // namespace Lumora::Nimbra::Product
