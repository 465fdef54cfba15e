/*
 * Holds a reply between its JSON form and the catalog's model: the services map it onto these
 * types, and the two conversion methods copy it into the app's own records. The members bear the
 * names used in the answer, odd spellings included, so they can't be renamed freely.
 */
#pragma once

#include "host/subapps/catalog/bundle_sub_app_data_model.h"

/// What the maker's package-data server answers, member by member. What it leaves out is absent here.
namespace App::Launcher {

struct BundleSubAppResponseData {
  REFLECT()
  struct FileUrl {
    REFLECT()
    Engine::Text fileUrl;
  };
  using FileUrls = Engine::Array<std::shared_ptr<FileUrl>>;

  struct LangFileData {
    REFLECT()
    Engine::Text lang;
    Engine::Text fileMD5;
    int64_t fileSize = 0;
    FileUrls fileUrlData;
  };
  // The three file members must be named as in `LangFileData`, because one template reads both
  // types.
  struct SegmentFileData {
    REFLECT()
    Engine::Text ancillaryCode;
    Engine::Text fileMD5;
    int64_t fileSize = 0;
    FileUrls fileUrlData;
  };
  // The `codeFile` members become the model's `CodeResource`, the plain `file` ones its
  // `DefaultResource`.
  struct SubPackageFileData {
    REFLECT()
    Engine::Text subPackageVerCode;
    Engine::Text minGEVerCode;
    Engine::Text fileMD5;
    int64_t fileSize = 0;
    FileUrls fileUrlData;
    Engine::Text codeFileMD5;
    int64_t codeFileSize = 0;
    FileUrls codeFileUrlData;
  };
  struct SubPackageData {
    REFLECT()
    /// Throws when something is missing that every package has.
    Main::BundleSubAppDataModel::SubAppModelPtr ToSubAppModel() const;

    Engine::Text subPackageID;
    // Becomes the model's `Id`; `subPackageID` becomes its `Guid`.
    Engine::Text packageIdent;
    Engine::Text packageScence;
    Engine::Text name;
    Engine::Text coverUrl;
    Engine::Text clientTag;
    std::shared_ptr<SubPackageFileData> subPackageFileInfo;
    Engine::Array<std::shared_ptr<LangFileData>> subPackageLangFileData;
    Engine::Array<std::shared_ptr<SegmentFileData>> subPackageAncillaryFileData;
  };

  // Throws when the list is missing or when it has sub-packages but none can be converted.
  Main::BundleSubAppDataModelPtr ToDataModel() const;

  Engine::Text packageID;
  Engine::Text packageName;
  Engine::Array<std::shared_ptr<SubPackageData>> subPackageData;
};

struct StandaloneSubAppResponseData {
  REFLECT()
  std::shared_ptr<BundleSubAppResponseData::SubPackageData> packageData;
};

}  // namespace App::Launcher
