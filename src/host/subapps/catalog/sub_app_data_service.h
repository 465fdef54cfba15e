#pragma once

#include "engine/tasks/task.h"
#include "host/base/callbacks/simple_event.h"
#include "host/subapps/catalog/bundle_sub_app_data_model.h"

namespace App::Main {

/// Where the catalog comes from.
class ISubAppDataService {
  REFLECT()
 public:
  virtual ~ISubAppDataService() = default;
  PROPERTY virtual bool HasData() const = 0;
  PROPERTY virtual bool HasServerData() const = 0;      ///< A request of this run has succeeded.
  PROPERTY virtual int32_t FailRetryTimes() const = 0;  ///< How often one request is tried.
  virtual void SetFailRetryTimes(int32_t value) = 0;
  virtual void Request() = 0;                     ///< Waits for nothing; errors go to the log.
  virtual Engine::Task<bool> RequestAsync() = 0;  ///< True when there is no need to ask again.
  /// What the server offers of a sub-app; none when it doesn't know it.
  virtual BundleSubAppDataModel::SubAppModelPtr GetData(const Engine::Text& subAppId) const = 0;
};
using ISubAppDataServicePtr = std::shared_ptr<ISubAppDataService>;

class ServiceStoppedEvent : public Lumora::Corla::SimpleEvent<bool> {
  REFLECT()
 public:
  using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
};

/// Holds the source of the catalog, and asks it in the background until it answers:
///
///     SubAppDataService::OnServiceStopped().AddListener([](bool hasAnswered) { ... });
///     SubAppDataService::StartService();
///
/// It asks at once, then 5, 10, 15, 20 and 25 seconds after the failure before, and gives up after the sixth. Without a
/// network it waits, and begins anew.
class SubAppDataService {
  REFLECT()
 public:
  static constexpr float RETRY_INTERVAL = 5;
  static constexpr int32_t RETRY_TIMES = 5;

  static void SetInstance(const ISubAppDataServicePtr& source);
  PROPERTY static const ISubAppDataServicePtr& Current();
  static void SetCurrent(const ISubAppDataServicePtr& value);
  /// For those who can't go on without one: `NullReferenceException` then.
  HIDDEN static const ISubAppDataServicePtr& Require();

  PROPERTY static ServiceStoppedEvent& OnServiceStopped();  ///< True after an answer.
  static void StartService();  ///< Only for the sub-app that the app begins with. Harmless while it runs.
};

}  // namespace App::Main
