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
  REFLECT()
 public:
  using Text = Engine::Text;

  static constexpr int32_t EXPIRE_SECONDS = 60;

  /// Two answers, each false until it is set. A new answer is logged under the name of what it is about.
  class Answers {
    REFLECT()
   public:
    PROPERTY bool HasInstallInfo() const { return _installed.has_value(); }
    PROPERTY bool Installed() const { return _installed.value_or(false); }
    void SetInstalled(bool value) { Set(_installed, "install", value); }
    PROPERTY bool HasUpdateInfo() const { return _needsUpdate.has_value(); }
    PROPERTY bool NeedsUpdate() const { return _needsUpdate.value_or(false); }
    void SetNeedsUpdate(bool value) { Set(_needsUpdate, "update", value); }
    PROPERTY bool Expired() const { return _lifetime.IsOver(); }

   protected:
    Answers(Text name, const SubAppBasicInfoCache& owner) : _name(std::move(name)), _logger(owner._logger) {}

   private:
    HIDDEN void Set(std::optional<bool>& answer, const char* kind, bool value);

    Text _name;
    std::shared_ptr<Pivra::Log::ILogger> _logger;
    HIDDEN std::optional<bool> _installed;
    HIDDEN std::optional<bool> _needsUpdate;
    HIDDEN Lifetime _lifetime{EXPIRE_SECONDS};
  };

  /// What is known of one segment.
  class InstallUpdateInfo : public Answers {
    REFLECT()
   public:
    HIDDEN InstallUpdateInfo(const Text& parentId, const Text& segmentName, const SubAppBasicInfoCache& owner)
        : Answers(fmt::format("{}|{}", parentId, segmentName), owner), _parentId(parentId), _segmentName(segmentName) {}

    PROPERTY const Text& ParentId() const { return _parentId; }
    PROPERTY const Text& SegmentName() const { return _segmentName; }

   private:
    Text _parentId;
    Text _segmentName;
  };
  using InstallUpdateInfoPtr = std::shared_ptr<InstallUpdateInfo>;

  /// What is known of one sub-app.
  class InfoData : public Answers {
    REFLECT()
   public:
    HIDDEN InfoData(const Text& id, const SubAppBasicInfoCache& owner) : Answers(id, owner), _id(id) {}

    PROPERTY const Text& Id() const { return _id; }

    HIDDEN Engine::Dictionary<Text, InstallUpdateInfoPtr> segments;

   private:
    Text _id;
  };
  using InfoDataPtr = std::shared_ptr<InfoData>;

  /// Without a logger, changes are written to the default one.
  explicit SubAppBasicInfoCache(std::shared_ptr<Pivra::Log::ILogger> logger) : _logger(std::move(logger)) {}

  InfoDataPtr GetSubAppInfo(const Text& id);
  InstallUpdateInfoPtr GetSegmentInfo(const Text& id, const Text& segment);

  void Purge();
  void RemoveCache(const Text& id);
  void RemoveCache(const Text& id, const Text& segment);
  void LogInfo(const Engine::Value& content) const;

 private:
  std::shared_ptr<Pivra::Log::ILogger> _logger;
  HIDDEN Engine::Dictionary<Text, InfoDataPtr> _cacheDb;
};

}  // namespace App::Main
