/*
 * Turns each step of a modular download into a wish for the installer: the main part, the named
 * segments, or the segments that a policy picks.
 */
#include "host/subapps/modular/catalog_modules.h"

#include "host/subapps/catalog/segments_download_util.h"

namespace App::Main {

using namespace Engine;

SubAppInstaller::Wish SubAppMainPartDownloader::Wanted() const {
  return {.languages = {Language()}, .hasMain = true, .hasAllSegments = _includeAllSegments};
}

SubAppSegmentsDownloader::SubAppSegmentsDownloader(const Text& subAppId, const Array<Text>& segmentNames,
                                                   const Text& language)
    : BasicSubAppFilesDownloadModule(subAppId, language), _segments(segmentNames) {
  // Refused here, so that `Wanted` has at least one segment to ask for.
  if (segmentNames.Span().empty()) throw ArgumentNullException("segmentNames");
}
SubAppInstaller::Wish SubAppSegmentsDownloader::Wanted() const {
  return {.languages = {Language()}, .segments = {_segments.begin(), _segments.end()}};
}

SubAppInstaller::Wish SubAppExtraSegmentsDownloader::Wanted() const {
  // Looked up at this call and not in the constructor, so an earlier step of the same download can
  // install the sub-app that lists them.
  const auto segments = SegmentsDownloadUtil::GetPolicySegmentsComplex(SubAppId(), _segmentsDownloadPolicy, true);
  return {.languages = {Language()}, .segments = {segments.begin(), segments.end()}};
}

}  // namespace App::Main
