#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <thread>

#include "host/services/save/save.h"

namespace Pivra::Impl::Save::LMJson {

using ::Pivra::Save;

/// What the store needs of a region. Several threads may write and change one at the same time, and so its changes and its
/// writings are numbered in one order: each writing has all changes with lower numbers.
class IFileBasedRegion : public Save::IRegion {
 public:
  virtual Engine::Text Key() const = 0;  ///< The region's name.
  virtual void WriteTo(const Engine::StreamPtr& s) = 0;
  virtual void ReadFrom(const Engine::StreamPtr& s) = 0;
  virtual uint64_t NextWriting() = 0;  ///< The number for a call of `WriteTo` that follows.
  virtual bool ChangedSince(uint64_t writing) const = 0;
  virtual bool Changed() const = 0;                     ///< Whether the file lacks something.
  virtual uint64_t SavedWriting() const = 0;            ///< The number of the writing that the file has.
  virtual void ResetChangeState(uint64_t writing) = 0;  ///< The file has this writing now.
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
  struct Snapshot;
  void Read(IFileBasedRegion& reg) const;
  void EndReading(const Engine::Text& regionName, std::shared_ptr<IFileBasedRegion> region);
  std::optional<Snapshot> Take(IFileBasedRegion& reg);
  bool Write(const Snapshot& snapshot);
  Engine::Task<> Background() const;
  std::shared_ptr<IFileBasedRegion> Opened(const IFileBasedRegion& reg) const;
  std::vector<std::shared_ptr<IFileBasedRegion>> OpenedRegions() const;

  /// A region that isn't whole yet. Other threads wait for it; the one that reads may come back and gets it as it is:
  /// what is wrong with a file is logged, and the log keeps its levels in a region.
  struct Reading {
    std::shared_ptr<IFileBasedRegion> region;
    std::thread::id thread;
  };

  std::atomic<Save::SavingPolicy> _savingPolicy = Save::SavingPolicy::Cached;
  std::mutex _saving;          // One thread at a time changes files. No code of games runs meanwhile.
  mutable std::mutex _mutex;   // guards what follows, but not the regions themselves
  Engine::Task<> _background;  // writes files on a worker
  std::condition_variable _hasRead;
  Engine::Dictionary<Engine::Text, Reading> _readRegions;
  Engine::Dictionary<Engine::Text, std::shared_ptr<IFileBasedRegion>> _openedRegions;
};

}  // namespace Pivra::Impl::Save::LMJson
