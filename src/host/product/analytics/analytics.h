#pragma once

#include "host/product/analytics/orvane_analytics.h"
#include "host/product/analytics/talvane_analytics.h"
#include "host/product/analytics/ugame_analytics.h"
#include "host/product/analytics/umeng_analytics.h"
#include "host/services/log/log_filter.h"

namespace Lumora::Nimbra::Product {

class AnalyticsMonitor;

/// What the app reports about its use. The native shell passes it on to one of four services:
///
///     Analytics::Talvane()->Event("PAINTER", "saved");
///     Analytics::Umeng()->Event("painter_saved");
///
/// In builds that show the log on the screen, the events for the first three also appear there once the app has
/// started.
class Analytics {
  REFLECT()
 public:
  PROPERTY static std::shared_ptr<UmengAnalytics> Umeng();
  PROPERTY static std::shared_ptr<UGameAnalytics> UGame();
  PROPERTY static std::shared_ptr<TalvaneAnalytics> Talvane();
  PROPERTY static std::shared_ptr<OrvaneAnalytics> Orvane();
  /// The component that watches for pauses, or none before one of the services was first used.
  PROPERTY static Engine::Ref<AnalyticsMonitor> Monitor();

  static void CheckInit();
  static void TakeLog(const Engine::Text& content, LogFilter filter);

 private:
  HIDDEN inline static Engine::Ref<AnalyticsMonitor> _monitor;
};

}  // namespace Lumora::Nimbra::Product
