#pragma once

#include "engine/tasks/cancellation.h"
#include "host/subapps/catalog/bundle_sub_app_data_model.h"
#include "host/subapps/install/disk_room.h"

namespace App::Main {

/// Brings what the catalog has of a sub-app, and the device lacks, into the folder of that sub-app. Whatever is
/// downloaded of sub-apps comes this way.
///
///     SubAppInstaller installer("s12", folder, SubAppInstaller::kOfManagers);
///     co_await installer.Run(offered, [] { return SubAppInstaller::Wish{{"zh"}, true}; }, token, onProgress);
///
/// When all archives have arrived and are good, the markers are deleted, and at the same moment the record of what is
/// installed loses the archives that are about to be replaced. The archives are unpacked, the record is written, and then
/// the markers. So whenever a run is broken off, either the old version is there with its markers, or what is half new
/// counts as not installed.
///
/// Use it on the main thread; workers do the work on files. It has to live until the task of `Run` has ended.
class SubAppInstaller {
 public:
  using Text = Engine::Text;
  using SubAppModelPtr = BundleSubAppDataModel::SubAppModelPtr;
  using ResourceModelPtr = BundleSubAppDataModel::ResourceModelPtr;
  using Resources = BundleSubAppDataModel::SubAppModel::Resources;

  /// In what the downloads of the sub-app managers and those of the scheduler differ.
  struct Manner {
    int32_t attempts;       // for each address of an archive
    double interval;        // in seconds, between two looks at a download; 0 means one in each turn of the main loop
    bool beginsAnew;        // deletes a folder without any marker. Otherwise the run goes on with what the record lists
    bool takesUnchecked;    // archives without a checksum, when they come by https and hold no code
    bool skipsUnaddressed;  // segments with an archive that has no address. Otherwise the run fails
    bool keepsArchives;     // after it was stopped, and in debug builds after a success
    bool countsFiles;       // as steps of the unpacking. Otherwise its steps are the archives
    const char *opening, *comparing, *unpacking;  // the words for two stages, and for a line of the log
  };
  static constexpr Manner kOfManagers{
      .attempts = 3,
      .interval = 0.1,
      .beginsAnew = true,
      .takesUnchecked = false,
      .skipsUnaddressed = false,
      .keepsArchives = true,
      .countsFiles = false,
      .opening = "integrityCheck",
      .comparing = "downloadFilesCheck",
      .unpacking = "unzip file: "};
  static constexpr Manner kOfScheduler{
      .attempts = 1,
      .interval = 0,
      .beginsAnew = false,
      .takesUnchecked = true,
      .skipsUnaddressed = true,
      .keepsArchives = false,
      .countsFiles = true,
      .opening = "downloadFileCheck",
      .comparing = "downloadFileCheck",
      .unpacking = "unzipping file: "};

  /// What to install.
  struct Wish {
    std::vector<Text> languages;  ///< Segments come in the first one.
    bool hasMain = false;         ///< The sub-app itself: its content, its code, and the languages.
    bool hasAllSegments = false;  ///< With the sub-app itself.
    std::vector<Text> segments;
  };

  /// What has been done so far.
  struct State {
    Text stage;
    int64_t size = 0;          ///< Of all archives that have to come, in bytes.
    int32_t archives = 0;      ///< Their number. After a run it is 0 when the device lacked nothing.
    int32_t archivesLeft = 0;  ///< Those whose download hasn't begun.
    float downloaded = 0;      ///< From 0 to 1. It never goes back, even when a download begins anew.
    float unpacked = 0;        ///< From 0 to 1.
    int32_t steps = 0;         ///< How many steps the unpacking has.
    int32_t stepsDone = 0;     ///< How many of them are over.
  };

  SubAppInstaller(const Text& subAppId, const Text& folder, const Manner& manner);

  /// `offered` is the catalog's record, or none. It stays the same for the whole run, so only what was downloaded is
  /// recorded as installed, even when the server offers something newer meanwhile. `wish` is called when no other run
  /// works on the folder any more.
  Engine::Task<> Run(SubAppModelPtr offered, Engine::Delegate<Wish()> wish, Engine::CancelToken token,
                     Engine::Action<> onProgress);
  const State& Now() const { return _state; }

 private:
  using Comparison = std::function<Resources(const SubAppModelPtr& installed, bool readOnly)>;

  void ClearUp();
  Engine::Task<> Install(Wish wish);
  Engine::Task<> CheckFolder(bool hasMain);
  void WillDownloadFiles(const Wish& wish);
  void Compare(const std::vector<Text>& markers, bool isMarked, const Comparison& compare);
  bool IsCurrent() const;
  Engine::Task<> DownFileAsync(ResourceModelPtr file);
  Engine::Task<Engine::ErrorPtr> DownloadUrl(Text url, Text path, ResourceModelPtr file, int32_t attempt);
  Engine::Task<> UnzipFiles();
  Engine::Task<> RemoveIntegrityFiles();
  Engine::Task<> SaveCacheInfo();
  void WriteIntegrityFiles();

  Text _subAppId;
  Text _folder;
  Text _archivesFolder;
  Manner _manner;
  DiskRoom _room;

  SubAppModelPtr _offered;
  SubAppModelPtr _installed;
  Engine::CancelToken _token;
  Engine::Action<> _onProgress;

  State _state;
  Resources _files;                  // all that is to come; some may be in it several times
  std::vector<Text> _markers;        // the segments whose markers change; none stands for the sub-app's own marker
  std::vector<Comparison> _changes;  // each also enters its files into a record
  std::vector<Text> _zipFiles;       // the archives that have arrived
  int64_t _finishedSize = 0;         // of these
};

}  // namespace App::Main
