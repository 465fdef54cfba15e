/*
 * Works out where a sub-app's files are, on the device or in the app package, and which segment a
 * path belongs to. The main sub-app has fixed places of its own. For all others both candidate
 * folders get the same ending, and their state decides between them.
 */
#include "host/subapps/catalog/sub_app_places.h"

#include "engine/files/files.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using Util = SubAppManageUtil;

SubAppPlaces SubAppPlaces::Of(const Text& id) {
  if (id == MainSubAppFolder::Owner()) {
    return {MainSubAppFolder::ResourceRoot(),
            fmt::format("{}/{}", Util::PersistantDataPath, MainSubAppFolder::FOLDER_NAME)};
  }
  // The id becomes part of two paths below, so it is checked before either is built.
  Util::RequireSafeName(id, "id");
  const Text place = fmt::format("/{}/{}", Util::SUB_APP_FOLDER_NAME, id);
  const Text downloaded = Util::PersistantDataPath + place, embedded = Util::StreamingAssetDataPath + place;
  const bool isEmbedded = Util::DirectoryExists(embedded);
  // Where the package has the sub-app, a copy that has lost a file isn't used.
  if (!MainSubAppFolder::IsOfProduct() && Util::IsValid(downloaded, !isEmbedded)) return {downloaded, downloaded};
  // Without a package folder `whole` is null, while `downloaded` is set even so, as the place for
  // a first installation.
  return {isEmbedded ? embedded : nullptr, downloaded};
}

Array<Text> SubAppPlaces::RootsOf(const Text& id, const Text& startedFrom) { return {startedFrom, Of(id).downloaded}; }

std::string_view SubAppPlaces::SegmentOf(std::string_view path) {
  if (!path.starts_with(SEGMENT_FOLDER)) return {};
  // For "res#segment_a/b.png" the slash is at 13 and the prefix has 12 characters, which leaves
  // "a". Without a slash the count is huge, and `substr` cuts it to the rest.
  return path.substr(SEGMENT_FOLDER.size(), path.find('/') - SEGMENT_FOLDER.size());
}

bool SubAppPlaces::HasDownloadedSegmentOf(std::string_view path, const Text& folder) {
  const Text segment = SegmentOf(path);
  return Util::IsSafeName(segment) && Files::FileExists(fmt::format("{}/{}", folder, path)) &&
         Util::CheckIntegrity(folder, segment);
}

}  // namespace App::Main
