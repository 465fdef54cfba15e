#pragma once

#include "host/lifecycle/segments_download_policy.h"
#include "host/lifecycle/sub_app_manager.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/modular/files_download_module.h"

/// What the scheduler's downloads are made of. Each module installs what the catalog has of one sub-app and the device
/// lacks.
namespace App::Main {

class CatalogModule : public BasicSubAppFilesDownloadModule {
  REFLECT()
 public:
  PROPERTY const Text& SubAppId() const { return _subAppId; }
  PROPERTY const Text& Language() const { return _language; }
  Text DownloadTempDirectory() const override { return SubAppManageUtil::ArchivesFolder(_subAppId); }
  Text TargetDirectory() const override { return _targetDirectory; }

 protected:
  using SubAppModelPtr = BundleSubAppDataModel::SubAppModelPtr;

  /// Without a language, that of the device is used.
  CatalogModule(const Text& subAppId, const Text& language);

  /// Called before `Compare`.
  HIDDEN virtual Engine::Task<> Prepare() { return Engine::Task<>::Completed(); }
  /// The archives of `offered` that `installed` lacks. Unless `readOnly`, they are added to it.
  HIDDEN virtual Resources Compare(const BundleSubAppDataModel::SubAppModel& offered, const SubAppModelPtr& installed,
                                   bool readOnly) = 0;
  /// The segments whose markers change. None stands for the marker of the sub-app itself.
  HIDDEN virtual std::vector<Text> Markers() const = 0;

  HIDDEN Engine::Task<Resources> GetDownloadFiles() override;
  HIDDEN Engine::Task<> RemoveIntegrityFiles() override;
  HIDDEN Engine::Task<> SaveCacheInfo() override;
  HIDDEN void WriteIntegrityFiles() override;

 private:
  Text _subAppId;
  Text _language;
  Text _targetDirectory;
  HIDDEN SubAppModelPtr _subAppModel;  // the same for the whole run, whatever the server offers by its end
  HIDDEN SubAppModelPtr _installed;
  HIDDEN Resources _files;
};

/// The sub-app itself: its content, its code and its language, and every segment if wanted.
class SubAppMainPartDownloader : public CatalogModule {
  REFLECT()
 public:
  SubAppMainPartDownloader(const Text& subAppId, bool includeAllSegments, const Text& language = nullptr);

  Text Name() const override { return "MainPart"; }
  float TotalProgressShare() const override { return 0.7f; }
  PROPERTY bool IncludeAllSegments() const { return _includeAllSegments; }

 protected:
  HIDDEN Engine::Task<> Prepare() override;
  HIDDEN Resources Compare(const BundleSubAppDataModel::SubAppModel& offered, const SubAppModelPtr& installed,
                           bool readOnly) override;
  HIDDEN std::vector<Text> Markers() const override;

 private:
  bool _includeAllSegments;
  bool _lacksSegments = false;  // the catalog has some that can't be downloaded
};

/// Segments whose names are known by the time of the comparison.
class SegmentsModule : public CatalogModule {
  REFLECT()
 protected:
  using Texts = Engine::Array<Text>;
  using CatalogModule::CatalogModule;

  HIDDEN virtual const Texts& SegmentNames() const = 0;
  HIDDEN Resources Compare(const BundleSubAppDataModel::SubAppModel& offered, const SubAppModelPtr& installed,
                           bool readOnly) override;
  HIDDEN std::vector<Text> Markers() const override { return _segmentsWithFiles; }

 private:
  std::vector<Text> _segmentsWithFiles;
};

/// The segments that were asked for.
class SubAppSegmentsDownloader : public SegmentsModule {
  REFLECT()
 public:
  SubAppSegmentsDownloader(const Text& subAppId, const Engine::Array<Text>& segmentNames,
                           const Text& language = nullptr);

  Text Name() const override { return "Segments"; }
  float TotalProgressShare() const override { return 0.3f; }
  PROPERTY const Engine::Array<Text>& Segments() const { return _segments; }

 protected:
  HIDDEN const Texts& SegmentNames() const override { return _segments; }

 private:
  Engine::Array<Text> _segments;
};

/// The segments that the sub-app itself lists for a policy. It must be installed by the time when this starts.
class SubAppExtraSegmentsDownloader : public SegmentsModule {
  REFLECT()
 public:
  SubAppExtraSegmentsDownloader(const Text& subAppId, ::App::Main::SegmentsDownloadPolicy segmentsDownloadPolicy,
                                const Text& language = nullptr);

  Text Name() const override { return "ExtraSegments"; }
  float TotalProgressShare() const override { return 0.2f; }
  PROPERTY ::App::Main::SegmentsDownloadPolicy SegmentsDownloadPolicy() const { return _segmentsDownloadPolicy; }

 protected:
  HIDDEN Engine::Task<> Prepare() override;
  HIDDEN const Texts& SegmentNames() const override { return _segments; }

 private:
  ::App::Main::SegmentsDownloadPolicy _segmentsDownloadPolicy;
  Engine::Array<Text> _segments;
};

}  // namespace App::Main
