#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <set>
#include <thread>

#include "host/services/save/save.h"

namespace Pivra::Impl::Save::LMJson {

using ::Pivra::Save;

/// What the store needs of a region.
class IFileBasedRegion : public Save::IRegion {
 public:
  virtual Engine::Text Key() const = 0;  ///< The region's name.
  virtual void WriteTo(const Engine::StreamPtr& s) = 0;
  virtual void ReadFrom(const Engine::StreamPtr& s) = 0;
  virtual bool Changed() const = 0;  ///< Whether the file lacks something.
  virtual void SetChanged(bool value) = 0;
  virtual void ResetChangeState() = 0;
  virtual void Release(const Engine::Delegate<bool(const Engine::Value&)>& isEnding) = 0;
};

/// Keeps one file for each region in the app's own folder. Whatever happens while a file is written, a kill, a full
/// disk, it is whole afterwards: with the old content or the new.
class FileBasedRegionProvider : public Save::IRegionProvider,
                                public std::enable_shared_from_this<FileBasedRegionProvider> {
 public:
  Save::SavingPolicy SavingPolicy() const override { return _savingPolicy; }
  void SetSavingPolicy(Save::SavingPolicy value) override { _savingPolicy = value; }

  Engine::Task<> WarmRegionAsync(const Engine::Text& regionName) override;
  Engine::RoutinePtr WarmRegionCoroutine(const Engine::Text& regionName) override;
  Save::IRegionPtr operator[](const Engine::Text& key) override { return GetRegion(key); }
  Save::IRegionPtr GetRegion(const Engine::Text& regionName) override;
  std::vector<Engine::Text> RegionNames() const override;
  bool Has(const Engine::Text& regionName) const override;
  void DeleteRegion(const Engine::Text& regionName) override;
  void DeleteAll() override;

  Engine::Task<> Save(bool sync = false) override;
  void SaveInBackground() override;
  void Release(const Engine::Delegate<bool(const Engine::Value&)>& isEnding) override;
  /// Writes an opened region, changed or not. When that fails it logs why, and the region stays changed.
  bool Save(IFileBasedRegion& reg);
  /// Writes the region and forgets it; one that can't be written stays.
  void DisposeRegion(IFileBasedRegion& reg);
  /// Fills a region with what its file has now.
  void ReadSaved(IFileBasedRegion& reg);

 protected:
  virtual Engine::Text FolderName() const { return "appdata"; }
  virtual Engine::Text FileExtension() const { return ".kmsf"; }
  virtual std::shared_ptr<IFileBasedRegion> CreateRegion(const Engine::Text& key) = 0;

 private:
  Engine::Text FolderPath() const;
  Engine::Text PathOf(const Engine::Text& regionName) const;
  std::vector<Engine::Text> FilePaths() const;
  void Read(IFileBasedRegion& reg) const;
  void EndReading(const Engine::Text& regionName, std::shared_ptr<IFileBasedRegion> region);
  bool BeginWriting(const IFileBasedRegion& reg);
  void EndWriting(const IFileBasedRegion& reg);
  void EndBackground();
  std::vector<std::shared_ptr<IFileBasedRegion>> OpenedRegions() const;

  /// A region that isn't whole yet. Other threads wait for it; the one that reads may come back and gets it as it is:
  /// what is wrong with a file is logged, and the log keeps its levels in a region.
  struct Reading {
    std::shared_ptr<IFileBasedRegion> region;
    std::thread::id thread;
  };

  std::atomic<Save::SavingPolicy> _savingPolicy = Save::SavingPolicy::Cached;
  std::recursive_mutex _saving;  // One thread at a time writes files. A getter of a game may save while it is asked.
  Engine::Task<std::vector<Engine::Text>> _background;  ///< Gives the names of the regions that it couldn't write.
  mutable std::mutex _mutex;                            // guards the tables, not the regions
  std::condition_variable _hasRead;
  Engine::Dictionary<Engine::Text, Reading> _readRegions;
  Engine::Dictionary<Engine::Text, std::shared_ptr<IFileBasedRegion>> _openedRegions;
  std::set<const IFileBasedRegion*> _writtenRegions;  // those that are being written
};

}  // namespace Pivra::Impl::Save::LMJson
