#pragma once

#include <vector>

#include "engine/core/array.h"
#include "engine/core/reflect.h"

namespace App::Main {

/// What the maker's server offers for this app: one record for each sub-app, with its archives. The same record, stored
/// in a sub-app's folder, tells which archives are installed there, so what must be fetched is the difference of two.
///
///     auto files = offered->GetDownloadFiles("zh", installed, false, true);
///
/// The names of the members are those of the stored files.
struct BundleSubAppDataModel {
  REFLECT()
  struct ResourceModel;
  using ResourceModelPtr = std::shared_ptr<ResourceModel>;
  struct SectionInfo;
  struct KeyResourceModel;
  using KeyResourceModelPtr = std::shared_ptr<KeyResourceModel>;
  struct SubAppModel;
  using SubAppModelPtr = std::shared_ptr<SubAppModel>;

  PROPERTY Engine::Array<SubAppModelPtr> SubApps;
};
using BundleSubAppDataModelPtr = std::shared_ptr<BundleSubAppDataModel>;

/// One archive.
struct BundleSubAppDataModel::ResourceModel {
  REFLECT()
  virtual ~ResourceModel() = default;

  PROPERTY Engine::Text FileHash;  ///< MD5, in hexadecimal digits.
  PROPERTY int64_t FileSize = 0;
  PROPERTY Engine::Array<Engine::Text> DownloadUrls =
      Engine::Array<Engine::Text>(size_t{0});  ///< They all have the same file.
};

/// What a segment's key "zh[s$bonus]" says. All three are absent for a key of another form.
struct BundleSubAppDataModel::SectionInfo {
  REFLECT()
  static SectionInfo Parse(const Engine::Text& key);

  PROPERTY Engine::Text Lang;         ///< "default": for every language.
  PROPERTY Engine::Text SectionType;  ///< "s" for segments.
  PROPERTY Engine::Text SectionName;  ///< "_segment": belongs to every segment.
};

/// The archive of one language, whose code is the key, or of one segment.
struct BundleSubAppDataModel::KeyResourceModel : ResourceModel {
  REFLECT()
  static KeyResourceModelPtr From(const Engine::Text& key, const ResourceModelPtr& rm);

  PROPERTY Engine::Text Key;
  /// Read once, at its first use.
  PROPERTY const BundleSubAppDataModel::SectionInfo& SectionInfo() const;

 private:
  HIDDEN mutable std::shared_ptr<const BundleSubAppDataModel::SectionInfo> _sectionInfo;
};

struct BundleSubAppDataModel::SubAppModel {
  REFLECT()
  using Text = Engine::Text;
  using Resources = std::vector<ResourceModelPtr>;

  /// What must be downloaded for a language, by what `installed` lacks or has in another version. Unless `readOnly`, those
  /// are entered there, as if they had been installed.
  Resources GetDownloadFiles(const Text& lang, const SubAppModelPtr& installed, bool includeAllSegments,
                             bool readOnly = false) const;
  /// The same for one segment. Without `checkHash`, what is there in any version will do. Without a language, the
  /// device's counts.
  Resources GetSegmentFiles(const Text& segment, const SubAppModelPtr& installed, const Text& lang = nullptr,
                            bool checkHash = true, bool readOnly = false) const;
  int64_t GetSizeTotal() const;                              ///< Of the sub-app in the device's language.
  int64_t GetSegmentSizeTotal(const Text& segmentId) const;  ///< `NotImplementedException`

  static bool IsValidResource(const ResourceModelPtr& resource);  ///< It can be downloaded.
  static bool IsInvalidFileHash(const ResourceModelPtr& installed, const ResourceModelPtr& offered);

  PROPERTY Text Guid;  ///< The server's own id.
  PROPERTY Text Id;
  PROPERTY Text Name;
  PROPERTY Text CoverImageUrl;
  PROPERTY Text Entry;
  PROPERTY Text VersionCode;
  PROPERTY Text LowestMainVersion;  ///< Of the main sub-app, for this one to run.
  PROPERTY ResourceModelPtr DefaultResource;
  PROPERTY ResourceModelPtr CodeResource;
  PROPERTY Engine::Array<KeyResourceModelPtr> LangResources = Engine::Array<KeyResourceModelPtr>(size_t{0});
  PROPERTY Engine::Array<KeyResourceModelPtr> SegmentResources = Engine::Array<KeyResourceModelPtr>(size_t{0});
  PROPERTY Engine::Array<Text> Tags;
};

}  // namespace App::Main
