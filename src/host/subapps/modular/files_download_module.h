#pragma once

#include "host/subapps/install/sub_app_installer.h"
#include "host/subapps/modular/download_module.h"

namespace App::Main {

/// A module that installs what the catalog has of one sub-app and the device lacks. Classes derived from it say which
/// part. `SubAppInstaller` tells how that is done.
class BasicSubAppFilesDownloadModule
    : public ISubAppDownloadModule,
      public std::enable_shared_from_this<BasicSubAppFilesDownloadModule> {
  REFLECT()
 public:
  using Text = Engine::Text;

  int32_t FileDownloaded() const override { return _installer.Now().archives; }
  int64_t SizeTotal() const override { return _installer.Now().size; }
  Engine::Task<> StartDownload(Engine::CancelToken token, Engine::Action<float> progress) override;
  Text GetStage() const override { return _installer.Now().stage; }

  PROPERTY const Text& SubAppId() const { return _subAppId; }
  PROPERTY const Text& Language() const { return _language; }
  PROPERTY Text DownloadTempDirectory() const;  ///< The folder into which the archives are downloaded.
  PROPERTY const Text& TargetDirectory() const { return _targetDirectory; }
  /// The progress from 0 to 1, of which the downloads make up 0.8 and the unpacking the rest.
  PROPERTY virtual float Progress() const;
  virtual void Dispose() {}  ///< Releases what a derived class holds after its run.

 protected:
  /// Without a language, that of the device is used.
  BasicSubAppFilesDownloadModule(const Text& subAppId, const Text& language);
  HIDDEN virtual SubAppInstaller::Wish Wanted() const = 0;  ///< What this module brings.

 private:
  Text _subAppId;
  Text _language;
  Text _targetDirectory;
  HIDDEN BundleSubAppDataModel::SubAppModelPtr _subAppModel;  // as the catalog had it when the download was made
  HIDDEN SubAppInstaller _installer;
};

}  // namespace App::Main
