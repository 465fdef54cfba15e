#pragma once

#include <vector>

#include "engine/core/array.h"
#include "engine/core/reflect.h"

namespace App::Main {

/// What the maker's server offers for this app: one record for each sub-app, with its archives. A record of the same
/// kind in a sub-app's folder lists the archives that are installed there. The difference of the two is what has to be
/// downloaded.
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

  PROPERTY Engine::Text FileHash;  ///< The archive's MD5 checksum in hexadecimal digits.
  PROPERTY int64_t FileSize = 0;
  PROPERTY Engine::Array<Engine::Text> DownloadUrls =
      Engine::Array<Engine::Text>(size_t{0});  ///< They all have the same file.
};

/// The parts of a segment's key, such as "zh[s$bonus]". All three are absent for a key of another form.
struct BundleSubAppDataModel::SectionInfo {
  REFLECT()
  static SectionInfo Parse(const Engine::Text& key);

  PROPERTY Engine::Text Lang;         ///< The language; "default" stands for every language.
  PROPERTY Engine::Text SectionType;  ///< The type of the section; "s" stands for segments.
  PROPERTY Engine::Text SectionName;  ///< The section's name; "_segment" belongs to every segment.
};

/// The archive of one language, whose code is the key, or of one segment.
struct BundleSubAppDataModel::KeyResourceModel : ResourceModel {
  REFLECT()
  static KeyResourceModelPtr From(const Engine::Text& key, const ResourceModelPtr& rm);

  PROPERTY Engine::Text Key;
  /// The parts of this archive's key.
  PROPERTY const BundleSubAppDataModel::SectionInfo& SectionInfo() const;

 private:
  HIDDEN mutable std::shared_ptr<const BundleSubAppDataModel::SectionInfo> _sectionInfo;
};

struct BundleSubAppDataModel::SubAppModel {
  REFLECT()
  using Text = Engine::Text;
  using Resources = std::vector<ResourceModelPtr>;

  /// The archives that must be downloaded for a language, because `installed` lacks them or has another version of
  /// them. Unless `readOnly`, they are also added to `installed`.
  Resources GetDownloadFiles(const Text& lang, const SubAppModelPtr& installed, bool includeAllSegments,
                             bool readOnly = false) const;
  /// The archives that must be downloaded for one segment. Without `checkHash`, an installed archive counts in any
  /// version. Without a language, that of the device is used.
  Resources GetSegmentFiles(const Text& segment, const SubAppModelPtr& installed, const Text& lang = nullptr,
                            bool checkHash = true, bool readOnly = false) const;
  /// Whether the sub-app and its code are installed in this very version. Until they are, the segments that are there have
  /// to stay as they are, because they belong to the sub-app that is there.
  HIDDEN bool IsCurrent(const SubAppModel& installed) const;
  /// The catalog may name one archive in several places. Archives without a hash can't be compared, so all of them stay.
  HIDDEN static Resources EachOnce(const Resources& archives);
  HIDDEN std::vector<Text> Addresses() const;  ///< The addresses of all archives.
  /// A copy of this record that lacks the given archives, whatever their versions.
  HIDDEN SubAppModelPtr Without(const Resources& archives) const;
  int64_t GetSizeTotal() const;  ///< The size in bytes of the sub-app in the device's language.
  int64_t GetSegmentSizeTotal(const Text& segmentId) const;  ///< Always throws `NotImplementedException`.

  bool IsValidResource(const ResourceModelPtr& resource) const;  ///< Whether an archive can be downloaded.
  static bool IsInvalidFileHash(const ResourceModelPtr& installed, const ResourceModelPtr& offered);

  PROPERTY Text Guid;  ///< The sub-app's id on the server.
  PROPERTY Text Id;
  PROPERTY Text Name;
  PROPERTY Text CoverImageUrl;
  PROPERTY Text Entry;
  PROPERTY Text VersionCode;
  PROPERTY Text LowestMainVersion;  ///< The lowest version of the main sub-app with which this one runs.
  PROPERTY ResourceModelPtr DefaultResource;
  PROPERTY ResourceModelPtr CodeResource;
  PROPERTY Engine::Array<KeyResourceModelPtr> LangResources = Engine::Array<KeyResourceModelPtr>(size_t{0});
  PROPERTY Engine::Array<KeyResourceModelPtr> SegmentResources = Engine::Array<KeyResourceModelPtr>(size_t{0});
  PROPERTY Engine::Array<Text> Tags;
};

}  // namespace App::Main
