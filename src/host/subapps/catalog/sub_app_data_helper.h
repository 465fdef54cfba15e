#pragma once

#include "host/services/log/log.h"
#include "host/subapps/catalog/bundle_sub_app_data_model.h"

namespace App::Main {

/// The last catalog that the server gave, and what a request for the next one says about this device.
class SubAppDataHelper {
  REFLECT()
 public:
  using Text = Engine::Text;
  using SubAppModelPtr = BundleSubAppDataModel::SubAppModelPtr;

  static constexpr const char* SERVER_DATA_FILE_NAME = "server.dat";
  static constexpr const char* CACHE_FILE_NAME = "download_cache.dat";

  static void SaveServerData(const Engine::Value& data);  ///< Stores the server's catalog. An error is logged.
  /// Reads the stored reply, or gives none. It may be in the language that the app had before.
  template <class T>
  static std::shared_ptr<T> LoadServerData() {
    return LoadServerData(Engine::TypeOf<T>()).template As<std::shared_ptr<T>>();
  }
  static Engine::Value LoadServerData(const Engine::TypeInfo& type);

  /// What is installed in a folder; see `SubAppCacheInfoCenter`.
  static SubAppModelPtr ReadCacheInfo(const Text& id, const Text& folder);
  static void SaveCacheInfo(const Text& folder, const SubAppModelPtr& record);

  /// The id by which the server knows a sub-app. For "main" it is the project's name.
  static Text GetServerSubAppId(const Text& id);
  static Text GetAppId();
  MARK(Obsolete, Sets(_customAppId)) static void SetCustomAppId(const Text& appId) { _customAppId = appId; }
  /// Ends with "/". It is `package_server` of the configuration's section "app", or NIMBRA_PACKAGE_SERVER of the
  /// environment, with https unless that says otherwise; else one among the maker's servers.
  static Text GetServerUrl();

  static bool IsSD();  ///< Whether the device is weak. The server has smaller pictures for such devices.
  static Text GetFidelityString(bool isUpper);

  /// Takes a segment's key apart, such as "zh[s$bonus]". C# gets the three parts.
  HIDDEN static BundleSubAppDataModel::SectionInfo GetSegmentInfo(const Text& key);
  /// The name of the section in a key, or none when the section has another type.
  static Text GetSectionName(const Text& key, const Text& sectionType);
  static bool MatchSectionName(const Text& key, const Text& sectionType, const Text& sectionName);

  static void Init();  ///< Adds the choice of the server to the cheats. Only the first call does anything.

  HIDDEN static const std::shared_ptr<Pivra::Log::ILogger>& Logger();  ///< None while the log is missing.

 private:
  PROPERTY inline static Text _customAppId;
};

}  // namespace App::Main
