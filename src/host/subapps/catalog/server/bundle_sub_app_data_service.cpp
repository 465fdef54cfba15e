/*
 * Fetches sub-app records from the server and keeps the last good ones in memory, where `GetData`
 * finds them without a request. Both services begin with the stored record. `RequestAsync` then
 * asks in a loop and gives each reply to `Take`: a value from it ends the loop, an empty optional
 * lets the next attempt run. `Take` maps a good reply to the response types, converts it to the
 * catalog's model, resolves its addresses against the request's URL and stores the result.
 */
#include "host/subapps/catalog/server/bundle_sub_app_data_service.h"

#include "engine/web/url.h"
#include "host/base/config/corla_cfg.h"
#include "host/lifecycle/dotted_version.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/server/sub_app_response_data.h"
#include "host/subapps/catalog/sub_app_cache_info_center.h"
#include "host/subapps/catalog/sub_app_data_helper.h"

namespace App::Launcher {

using namespace Engine;
using namespace Main;
using namespace Pivra;
using Lumora::Corla::CorlaCfg;

namespace {

constexpr float kTimeout = 5;
constexpr int32_t kDimension = 2;

/// The server distinguishes versions of the main sub-app only by tens: "3.2.50" for 3.2.57.
Text MainVersionForServer() {
  // Integer division drops the last digit, so a build of 9 gives 0 and 120 stays 120. A negative
  // build counts as 0.
  const auto [major, minor, build, revision] = DottedVersion::Parse(MainSubAppFolder::Version()->Version()).parts;
  return fmt::format("{}.{}.{}", major, minor, std::max(build, 0) / 10 * 10);
}

void LogError(const ErrorPtr& error) {
  if (const auto logger = SubAppDataHelper::Logger()) logger->Exception(error);
}

/// The answer as a record. When it has another form, that is logged and none is given.
template <class Data>
std::shared_ptr<Data> Map(const Request::IJsonResponse& reply, const char* name) {
  // A reply without any result ends as null too, so `Take` has only one thing to check.
  auto data = reply.Result() ? reply.Result()->To<std::shared_ptr<Data>>() : nullptr;
  if (!data) LogError(InvalidCastException(fmt::format("无法将服务器的数据转为{}", name)).Share());
  return data;
}

/// A catalog may name its files by where they lie beside it, so that it's the same on every server.
void ResolveAddresses(BundleSubAppDataModel::SubAppModel& model, const Text& catalog) {
  const auto resolve = [&](const BundleSubAppDataModel::ResourceModelPtr& archive) {
    // Each address is replaced in place, in the archive's own array. The number of elements
    // doesn't change, so the loop over the same array stays valid.
    const Array<Text>& urls = archive->DownloadUrls;
    for (size_t i = 0; const Text& url : urls) urls.Set(i++, Url::Resolve(catalog, url));
  };
  model.CoverImageUrl = Url::Resolve(catalog, model.CoverImageUrl);
  // `ToSubAppModel` sets both of these in every record that gets here, so `resolve` doesn't check
  // for null.
  resolve(model.DefaultResource);
  resolve(model.CodeResource);
  for (const auto& archives : {model.LangResources, model.SegmentResources}) std::ranges::for_each(archives, resolve);
}

// Call it only after `Map` has given a record, because that shows that there is a result to print.
void LogReply(const Request::IJsonResponse& reply) {
  if (const auto logger = SubAppDataHelper::Logger()) logger->Info(reply.Result()->ToString());
}

// `Request` forgets its task, so nobody would see an error from it. This waits for the request in
// the caller's place and hands the error to `log`, which is taken by value because the coroutine
// outlives the call.
Task<> LogErrorsOf(Task<bool> request, Action<ErrorPtr> log) {
  try {
    co_await request;
  } catch (...) {
    log(CurrentError());
  }
}

}  // namespace

BundleSubAppDataService::BundleSubAppDataService()
    : _serverData(SubAppDataHelper::LoadServerData<BundleSubAppDataModel>()) {}

BundleSubAppDataModel::SubAppModelPtr BundleSubAppDataService::GetData(const Text& subAppId) const {
  if (!_serverData) return nullptr;
  const Text id = SubAppDataHelper::GetServerSubAppId(subAppId);
  for (const auto& subApp : _serverData->SubApps) {
    if (subApp && subApp->Id == id) return subApp;
  }
  return nullptr;
}

void BundleSubAppDataService::Request() {
  Forget(LogErrorsOf(RequestAsync(), [](const ErrorPtr& error) { Log::Exception(error); }));
}

Task<bool> BundleSubAppDataService::RequestAsync() {
  const auto self = weak_from_this().lock();  // another source may replace this one meanwhile
  // The older request is cancelled even when the device turns out to be offline below. This one
  // keeps its own `budget`, so it still notices when a newer request cancels it and puts another
  // source into the member.
  if (!_cancellationTokenSource.IsCancellationRequested()) _cancellationTokenSource.Cancel();
  const CancelSource budget;
  budget.CancelAfter(kTimeout);
  _cancellationTokenSource = budget;
  if (Device::NetworkInfo() == Sys::NetworkInfoValue::Disconnected) co_return false;

  // A retry count of zero or less still gives one attempt.
  for (int32_t attempts = std::max(_failRetryTimes, 1); attempts > 0; --attempts) {
    const Text url = SubAppDataHelper::GetServerUrl() + "QuarvelPackage/GetQuarvelSubPackageData";
    const auto query = std::make_shared<Dictionary<Text, Text>>(Dictionary<Text, Text>{
        {"PackageCode", SubAppDataHelper::GetAppId()},
        {"DimensionID", fmt::format("{}", kDimension)},
        {"GeEngine3DVerCode", MainVersionForServer()},
        {"ResourceTypeCode", SubAppDataHelper::GetFidelityString(true)},
        {"Lang", Device::Language()},
    });
    // Time may have run out, or a newer request may have begun, while the last reply was awaited.
    // If the first attempt fails after 4 seconds, the second has only 1 left of the budget, though
    // it is given the full timeout as well.
    if (budget.IsCancellationRequested()) co_return false;
    const auto reply = co_await Request::LMServerGetAsync(url, query, nullptr, kTimeout, budget.Token());
    if (const auto result = Take(*reply, url)) co_return *result;
  }
  co_return false;
}

std::optional<bool> BundleSubAppDataService::Take(const Request::IJsonResponse& reply, const Text& url) {
  if (reply.Exception()) {
    const int32_t code = reply.Code();
    // Code -1 and the codes from 1 to 899 are final. Others, such as 0 or 900, return no value, so
    // the loop asks again.
    if (code != -1 && (code < 1 || code > 899)) return {};
    // The server itself has refused, so asking again doesn't help. The catalog that is known stays.
    if (!_serverData) _serverData = std::make_shared<BundleSubAppDataModel>();
    return true;
  }
  const auto data = Map<BundleSubAppResponseData>(reply, "BundleSubAppResponseData");
  if (!data) return false;
  // If the conversion throws, the assignment doesn't happen: the old catalog stays and the error
  // goes to whoever awaits the request.
  _serverData = data->ToDataModel();
  // This has to come before saving, because the constructor loads the stored catalog without
  // resolving anything and no longer knows the URL.
  for (const auto& subApp : _serverData->SubApps) ResolveAddresses(*subApp, url);
  _hasServerData = true;
  SubAppDataHelper::SaveServerData(Value(_serverData));
  // Remembered answers are dropped only once the new catalog is in place, so that they can't be
  // worked out again from the old one. A manager that doesn't cache is passed over.
  SubAppCacheInfoCenter::Purge();
  if (const auto answers = std::dynamic_pointer_cast<ISubAppInfoCaching>(SubAppSystem::Manager())) {
    answers->InvalidateCache();
  }
  LogReply(reply);
  return true;
}

StandaloneSubAppDataService::StandaloneSubAppDataService()
    : _data(SubAppDataHelper::LoadServerData<BundleSubAppDataModel::SubAppModel>()) {}

BundleSubAppDataModel::SubAppModelPtr StandaloneSubAppDataService::GetData(const Text& subAppId) const {
  return _data && _data->Id == subAppId ? _data : nullptr;
}

void StandaloneSubAppDataService::Request() { Forget(LogErrorsOf(RequestAsync(), &LogError)); }

// There is no common budget here: each attempt has its own five seconds, so three can take about
// fifteen. A newer request doesn't end an older one either, and the reply that comes last is the
// one that stays.
Task<bool> StandaloneSubAppDataService::RequestAsync() {
  const auto self = weak_from_this().lock();
  for (int32_t attempts = std::max(_failRetryTimes, 1); attempts > 0; --attempts) {
    const Text url = SubAppDataHelper::GetServerUrl() + "QuarvelPackage/GetMaterialsSubPackageVerData";
    const Text id = CorlaCfg::App()["code_name"];
    const auto body = Request::RequestBody::Json(Value(Dictionary<Text, Value>{
        {"PackageIdent", id},
        {"DimensionID", kDimension},
        {"PackageVerCode", SubAppSystem::RequireManager()->GetVersion(id)->Version()},
        {"ResourceTypeCode", SubAppDataHelper::GetFidelityString(true)},
        {"Lang", Device::Language()},
    }));
    const auto reply = co_await Request::LMServerPostAsync(url, nullptr, body, nullptr, kTimeout);
    if (const auto result = Take(*reply, url)) co_return *result;
  }
  co_return false;
}

std::optional<bool> StandaloneSubAppDataService::Take(const Request::IJsonResponse& reply, const Text& url) {
  if (reply.Exception()) {
    // Unlike in the catalog's `Take`, -1 is tried again here. A refusal replaces even a known
    // record with an empty one, after which `HasData` is false.
    if (reply.Code() < 1 || reply.Code() > 899) return {};
    _data = std::make_shared<BundleSubAppDataModel::SubAppModel>();
    return true;
  }
  const auto data = Map<StandaloneSubAppResponseData>(reply, "StandaloneSubAppResponseData");
  if (!data) return false;
  // An answer without `packageData` is still a good one. The record becomes null and is saved as
  // such, so `HasServerData` is true while `HasData` is false.
  _data = data->packageData ? data->packageData->ToSubAppModel() : nullptr;
  if (_data) ResolveAddresses(*_data, url);
  _hasServerData = true;
  SubAppDataHelper::SaveServerData(Value(_data));
  LogReply(reply);
  return true;
}

}  // namespace App::Launcher
