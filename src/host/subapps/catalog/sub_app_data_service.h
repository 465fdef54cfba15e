#pragma once

#include "engine/tasks/task.h"
#include "host/base/callbacks/simple_event.h"
#include "host/subapps/catalog/bundle_sub_app_data_model.h"

namespace App::Main {

/// Gets the catalog of sub-apps from the server.
class ISubAppDataService {
  REFLECT(Shared)
 public:
  virtual ~ISubAppDataService() = default;
  PROPERTY virtual bool HasData() const = 0;
  PROPERTY virtual bool HasServerData() const = 0;      ///< Whether a request has succeeded in this run.
  PROPERTY virtual int32_t FailRetryTimes() const = 0;  ///< How many attempts one request makes.
  virtual void SetFailRetryTimes(int32_t value) = 0;
  virtual void Request() = 0;  ///< Asks the server for the catalog without waiting for it. Errors are logged.
  /// Asks the server for the catalog. Gives true when there is no need to ask again.
  virtual Engine::Task<bool> RequestAsync() = 0;
  /// The server's record of a sub-app, or none when the server doesn't know it.
  virtual BundleSubAppDataModel::SubAppModelPtr GetData(const Engine::Text& subAppId) const = 0;
};
using ISubAppDataServicePtr = std::shared_ptr<ISubAppDataService>;

class ServiceStoppedEvent : public Lumora::Corla::SimpleEvent<bool> {
  REFLECT()
 public:
  using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
};

/// Holds the service that gets the catalog, and lets it ask the server in the background until there is an answer:
///
///     SubAppDataService::OnServiceStopped().AddListener([](bool hasAnswered) { ... });
///     SubAppDataService::StartService();
///
/// The first request is sent at once. After each failure the next one follows later, after 5, 10, 15, 20 and 25
/// seconds, and the sixth is the last. Without a network it waits for one, and then starts again from the beginning.
class SubAppDataService {
  REFLECT()
 public:
  static constexpr float RETRY_INTERVAL = 5;
  static constexpr int32_t RETRY_TIMES = 5;

  static void SetInstance(const ISubAppDataServicePtr& source);
  MARK(Layered) PROPERTY static ISubAppDataServicePtr Current();
  static void SetCurrent(const ISubAppDataServicePtr& value);
  /// For those who can't go on without one: `NullReferenceException` then.
  HIDDEN static ISubAppDataServicePtr Require();

  /// Raised when the service has stopped asking, with true if the server has answered.
  PROPERTY static ServiceStoppedEvent& OnServiceStopped();
  /// Starts asking. This only works in the sub-app that the app begins with. Does nothing while the service is running.
  static void StartService();
};

}  // namespace App::Main
