#pragma once

#include <optional>

#include "host/services/log/log.h"
#include "host/subapps/catalog/lifetime.h"

namespace App::Main {

/// Remembers for about a minute whether sub-apps and their segments are installed and need an update. Downloads and new
/// catalogs remove the answers that they change.
///
///     auto info = cache.GetSubAppInfo(id);                        // a new one without answers when the old is too old
///     if (!info->HasInstallInfo()) info->SetInstalled(LookItUp(id));
///     return info->Installed();
class SubAppBasicInfoCache {
 public:
  static constexpr int32_t EXPIRE_SECONDS = 60;

  /// The two answers about one sub-app or segment. When an answer changes, that is logged under `name`.
  class InstallUpdateInfo {
   public:
    InstallUpdateInfo(Engine::Text name, const SubAppBasicInfoCache& owner) : _name(std::move(name)), _owner(owner) {}

    bool HasInstallInfo() const { return _installed.has_value(); }
    bool Installed() const { return _installed.value_or(false); }
    void SetInstalled(bool value) { Set(_installed, "install", value); }
    bool HasUpdateInfo() const { return _needsUpdate.has_value(); }
    bool NeedsUpdate() const { return _needsUpdate.value_or(false); }
    void SetNeedsUpdate(bool value) { Set(_needsUpdate, "update", value); }
    bool Expired() const { return _lifetime.IsOver(); }

   private:
    void Set(std::optional<bool>& answer, const char* kind, bool value);

    Engine::Text _name;
    const SubAppBasicInfoCache& _owner;
    std::optional<bool> _installed;
    std::optional<bool> _needsUpdate;
    Lifetime _lifetime{EXPIRE_SECONDS};
  };
  using InstallUpdateInfoPtr = std::shared_ptr<InstallUpdateInfo>;

  struct InfoData : InstallUpdateInfo {
    using InstallUpdateInfo::InstallUpdateInfo;
    Engine::Dictionary<Engine::Text, InstallUpdateInfoPtr> segments;
  };
  using InfoDataPtr = std::shared_ptr<InfoData>;

  /// Without a logger, changes are written to the default one.
  explicit SubAppBasicInfoCache(std::shared_ptr<Pivra::Log::ILogger> logger) : _logger(std::move(logger)) {}
  SubAppBasicInfoCache(const SubAppBasicInfoCache&) = delete;

  InfoDataPtr GetSubAppInfo(const Engine::Text& id);
  InstallUpdateInfoPtr GetSegmentInfo(const Engine::Text& id, const Engine::Text& segment);

  void Purge();
  void RemoveCache(const Engine::Text& id);
  void RemoveCache(const Engine::Text& id, const Engine::Text& segment);

 private:
  void LogInfo(const Engine::Value& content) const;

  std::shared_ptr<Pivra::Log::ILogger> _logger;
  Engine::Dictionary<Engine::Text, InfoDataPtr> _cacheDb;
};

}  // namespace App::Main
