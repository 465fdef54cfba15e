#pragma once

#include "host/lifecycle/segments_download_policy.h"
#include "host/subapps/modular/files_download_module.h"

/// What the scheduler's downloads are made of.
namespace App::Main {

/// The sub-app itself: its content, its code and its language, and every segment if wanted.
class SubAppMainPartDownloader : public BasicSubAppFilesDownloadModule {
  REFLECT()
 public:
  SubAppMainPartDownloader(const Text& subAppId, bool includeAllSegments, const Text& language = nullptr)
      : BasicSubAppFilesDownloadModule(subAppId, language.IsBlank() ? nullptr : language),
        _includeAllSegments(includeAllSegments) {}

  Text Name() const override { return "MainPart"; }
  float TotalProgressShare() const override { return 0.7f; }
  PROPERTY bool IncludeAllSegments() const { return _includeAllSegments; }

 protected:
  HIDDEN SubAppInstaller::Wish Wanted() const override;

 private:
  bool _includeAllSegments;
};

/// The segments that were asked for.
class SubAppSegmentsDownloader : public BasicSubAppFilesDownloadModule {
  REFLECT()
 public:
  SubAppSegmentsDownloader(const Text& subAppId, const Engine::Array<Text>& segmentNames,
                           const Text& language = nullptr);

  Text Name() const override { return "Segments"; }
  float TotalProgressShare() const override { return 0.3f; }
  PROPERTY const Engine::Array<Text>& Segments() const { return _segments; }

 protected:
  HIDDEN SubAppInstaller::Wish Wanted() const override;

 private:
  Engine::Array<Text> _segments;
};

/// The segments that the sub-app itself lists for a policy. It must be installed by the time when this starts.
class SubAppExtraSegmentsDownloader : public BasicSubAppFilesDownloadModule {
  REFLECT()
 public:
  SubAppExtraSegmentsDownloader(const Text& subAppId, ::App::Main::SegmentsDownloadPolicy segmentsDownloadPolicy,
                                const Text& language = nullptr)
      : BasicSubAppFilesDownloadModule(subAppId, language), _segmentsDownloadPolicy(segmentsDownloadPolicy) {}

  Text Name() const override { return "ExtraSegments"; }
  float TotalProgressShare() const override { return 0.2f; }
  PROPERTY ::App::Main::SegmentsDownloadPolicy SegmentsDownloadPolicy() const { return _segmentsDownloadPolicy; }

 protected:
  HIDDEN SubAppInstaller::Wish Wanted() const override;

 private:
  ::App::Main::SegmentsDownloadPolicy _segmentsDownloadPolicy;
};

}  // namespace App::Main
