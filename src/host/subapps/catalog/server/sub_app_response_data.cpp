/*
 * Converts the server's answer into the catalog's own records. `ToDataModel` takes the
 * sub-packages one by one through `ToSubAppModel`, which copies their archives with `Fill` and
 * `ToResources`. A missing member that is required throws an exception with its name. The
 * catalog's conversion catches that for each sub-package, whereas a caller of `ToSubAppModel` gets
 * it directly.
 */
#include "host/subapps/catalog/server/sub_app_response_data.h"

#include "host/services/log/log.h"

namespace App::Launcher {

using namespace Engine;
using Main::BundleSubAppDataModel;

namespace {

[[noreturn]] void ThrowMissing(const char* name) {
  throw NullReferenceException(fmt::format("The server's answer lacks \"{}\".", name));
}

// Returns the member itself, not a copy, so that the check can stand in the middle of an
// expression.
const auto& Require(const auto& member, const char* name) {
  if (!member) ThrowMissing(name);
  return member;
}

// A missing version doesn't cost the sub-app its place in the catalog, unlike the members that go
// through `Require`.
Text VersionOrZero(const Text& version) { return version.IsBlank() ? "0.0.0" : version; }

void Fill(BundleSubAppDataModel::ResourceModel& resource, const Text& md5, int64_t size,
          const BundleSubAppResponseData::FileUrls& urls, const char* urlsName = "fileUrlData") {
  resource.FileHash = md5;
  resource.FileSize = size;
  resource.DownloadUrls =
      Array<Text>(Require(urls, urlsName) |
                  std::views::transform([&](const auto& url) { return Require(url, urlsName)->fileUrl; }));
}

// `key` selects the member that becomes the archive's key, so languages and segments share this
// code. The view is lazy, but the array reads it before the function returns, while `key` and
// `name` still exist.
template <class File>
auto ToResources(const Array<std::shared_ptr<File>>& files, Text File::* key, const char* name) {
  return Array<BundleSubAppDataModel::KeyResourceModelPtr>(
      Require(files, name) | std::views::transform([&](const std::shared_ptr<File>& file) {
        auto resource = std::make_shared<BundleSubAppDataModel::KeyResourceModel>();
        resource->Key = Require(file, name).get()->*key;
        Fill(*resource, file->fileMD5, file->fileSize, file->fileUrlData);
        return resource;
      }));
}

// Empty pieces are dropped and spaces are kept: "a,,b," gives "a" and "b", while "a, b" gives "a"
// and " b". After the last piece `find` returns `npos`, and the two `std::min` calls keep the cut
// within the text.
Array<Text> SplitTags(std::string_view tags) {
  std::vector<Text> pieces;
  while (!tags.empty()) {
    const size_t end = std::min(tags.find(','), tags.size());
    if (end > 0) pieces.emplace_back(tags.substr(0, end));
    tags.remove_prefix(std::min(end + 1, tags.size()));
  }
  return Array<Text>(std::span<const Text>(pieces));
}

}  // namespace

BundleSubAppDataModel::SubAppModelPtr BundleSubAppResponseData::SubPackageData::ToSubAppModel() const {
  auto model = std::make_shared<BundleSubAppDataModel::SubAppModel>();
  model->LangResources = ToResources(subPackageLangFileData, &LangFileData::lang, "subPackageLangFileData");
  model->SegmentResources =
      ToResources(subPackageAncillaryFileData, &SegmentFileData::ancillaryCode, "subPackageAncillaryFileData");
  // An empty `clientTag` is fine and gives no tags; only an absent one is refused. The id may not
  // be empty either, because `GetData` finds records by it.
  if (clientTag == nullptr) ThrowMissing("clientTag");
  if (packageIdent.IsEmpty()) ThrowMissing("packageIdent");
  model->Tags = SplitTags(clientTag);
  model->Guid = subPackageID;
  model->Id = packageIdent;
  model->Name = name;
  model->Entry = packageScence;
  model->CoverImageUrl = coverUrl;

  const SubPackageFileData& files = *Require(subPackageFileInfo, "subPackageFileInfo");
  model->VersionCode = VersionOrZero(files.subPackageVerCode);
  model->LowestMainVersion = VersionOrZero(files.minGEVerCode);
  model->DefaultResource = std::make_shared<BundleSubAppDataModel::ResourceModel>();
  Fill(*model->DefaultResource, files.fileMD5, files.fileSize, files.fileUrlData);
  model->CodeResource = std::make_shared<BundleSubAppDataModel::ResourceModel>();
  Fill(*model->CodeResource, files.codeFileMD5, files.codeFileSize, files.codeFileUrlData, "codeFileUrlData");
  return model;
}

Main::BundleSubAppDataModelPtr BundleSubAppResponseData::ToDataModel() const {
  std::vector<BundleSubAppDataModel::SubAppModelPtr> subApps;
  ErrorPtr mistake;  // in one sub-app, which must not cost the others
  for (const auto& subPackage : Require(subPackageData, "subPackageData")) {
    try {
      subApps.push_back(Require(subPackage, "subPackageData")->ToSubAppModel());
    } catch (...) {
      mistake = CurrentError();
      Pivra::Log::Exception(mistake);
    }
  }
  // With one bad sub-package of three, the other two are returned. When all fail, the last error
  // is thrown, so that `Take` doesn't replace a known catalog with an empty one. An answer that
  // lists no sub-packages isn't an error.
  if (subApps.empty() && mistake) mistake->Throw();
  auto model = std::make_shared<BundleSubAppDataModel>();
  model->SubApps =
      Array<BundleSubAppDataModel::SubAppModelPtr>(std::span<const BundleSubAppDataModel::SubAppModelPtr>(subApps));
  return model;
}

}  // namespace App::Launcher
