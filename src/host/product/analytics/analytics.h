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
/// Once the app has started, what goes to the first three also appears on the screen of builds that show their log.
class Analytics {
  REFLECT()
 public:
  PROPERTY static std::shared_ptr<UmengAnalytics> Umeng();
  PROPERTY static std::shared_ptr<UGameAnalytics> UGame();
  PROPERTY static std::shared_ptr<TalvaneAnalytics> Talvane();
  PROPERTY static std::shared_ptr<OrvaneAnalytics> Orvane();
  PROPERTY static Engine::Ref<AnalyticsMonitor> Monitor();  ///< None before one of them was asked for.

  static void CheckInit();
  static void TakeLog(const Engine::Text& content, LogFilter filter);

 private:
  HIDDEN inline static Engine::Ref<AnalyticsMonitor> _monitor;
};

}  // namespace Lumora::Nimbra::Product
