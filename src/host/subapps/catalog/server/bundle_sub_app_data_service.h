#pragma once

#include <optional>

#include "engine/tasks/cancellation.h"
#include "host/services/request/request.h"
#include "host/subapps/catalog/sub_app_data_service.h"

namespace App::Launcher {

/// The catalog of all sub-apps that the maker's server offers for this app. It begins with the last one that the server
/// gave.
///
///     SubAppDataService::SetInstance(std::make_shared<BundleSubAppDataService>());
class BundleSubAppDataService : public Main::ISubAppDataService,
                                public std::enable_shared_from_this<BundleSubAppDataService> {
  REFLECT()
 public:
  BundleSubAppDataService();

  bool HasData() const override { return _serverData && !_serverData->SubApps.Span().empty(); }
  bool HasServerData() const override { return _hasServerData; }
  int32_t FailRetryTimes() const override { return _failRetryTimes; }
  void SetFailRetryTimes(int32_t value) override { _failRetryTimes = value; }
  void Request() override;
  /// All attempts together have five seconds. A newer request ends this one.
  Engine::Task<bool> RequestAsync() override;
  Main::BundleSubAppDataModel::SubAppModelPtr GetData(const Engine::Text& subAppId) const override;

 private:
  /// Takes the reply from `url`. Returns whether it was a good one, or none when another attempt may help.
  HIDDEN std::optional<bool> Take(const Pivra::Request::IJsonResponse& reply, const Engine::Text& url);

  Main::BundleSubAppDataModelPtr _serverData;
  bool _hasServerData = false;
  int32_t _failRetryTimes = 1;
  HIDDEN Engine::CancelSource _cancellationTokenSource = nullptr;
};

/// The record of one sub-app, the one that the app is configured for.
class StandaloneSubAppDataService
    : public Main::ISubAppDataService,
      public std::enable_shared_from_this<StandaloneSubAppDataService> {
  REFLECT()
 public:
  StandaloneSubAppDataService();

  bool HasData() const override { return _data && !_data->Id.IsEmpty(); }
  bool HasServerData() const override { return _hasServerData; }
  int32_t FailRetryTimes() const override { return _failRetryTimes; }
  void SetFailRetryTimes(int32_t value) override { _failRetryTimes = value; }
  void Request() override;
  Engine::Task<bool> RequestAsync() override;
  Main::BundleSubAppDataModel::SubAppModelPtr GetData(const Engine::Text& subAppId) const override;

 private:
  HIDDEN std::optional<bool> Take(const Pivra::Request::IJsonResponse& reply, const Engine::Text& url);

  Main::BundleSubAppDataModel::SubAppModelPtr _data;
  bool _hasServerData = false;
  int32_t _failRetryTimes = 1;
};

}  // namespace App::Launcher
