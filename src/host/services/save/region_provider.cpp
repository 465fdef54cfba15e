#include "host/services/save/region_provider.h"

#include <filesystem>

#include "engine/application/app.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"
#include "host/services/awaitable.h"

namespace Pivra::Impl::Save::LMJson {

using namespace Engine;

namespace {

const Text& NotBlank(const Text& regionName) {
  if (regionName.IsBlank()) throw ArgumentNullException("regionName");
  return regionName;
}

/// Names come from hot code and from servers. They stand in file names as they are, and so must stay in the folder, and
/// be the only way to write it: two regions in one file would overwrite each other.
void CheckPlace(const Text& regionName) {
  std::filesystem::path place = regionName.String();
  if (place.is_absolute() || *place.begin() == ".." || place.lexically_normal().native() != regionName.View() ||
      regionName.View().find('\0') != std::string_view::npos) {
    throw ArgumentException(fmt::format("\"{}\" is no name for a region.", regionName), "regionName");
  }
}

/// Makes a file and does with it what it is for. When that fails the file goes: it would only take the room that other
/// regions need.
template <class Use>
void WithNewFile(const Text& path, Use use) {
  StreamPtr file = Files::Open(path, Files::Mode::Create, Files::Access::Write);
  try {
    use(file);
  } catch (...) {
    std::error_code ignored;
    std::filesystem::remove(path.View(), ignored);
    throw;
  }
}

/// Puts a copy of `from` at `to`, which is whole at every moment. However often this is killed, it leaves one
/// unfinished file, which the next copy takes.
void ReplaceByCopy(const Text& from, const Text& to) {
  Text unfinished = to + ".new";
  WithNewFile(unfinished, [&](const StreamPtr& copy) {
    Files::Open(from, Files::Mode::Existing, Files::Access::Read)->CopyTo(*copy);
    copy->Flush();
    copy->Close();
    Files::Move(unfinished, to, true);
  });
}

/// False when `write` has failed, which the console tells.
template <class Work>
bool Succeeds(const Work& write) {
  try {
    write();
    return true;
  } catch (const IOException& error) {
    if (IsDiskFull(error)) Console::Error(error.Message() + "\n" + error.StackTrace());
    else Console::Exception(error);
  } catch (...) {
    Console::Exception();
  }
  return false;
}

}  // namespace

/// What a region has at one moment, as its file is to have it.
struct FileBasedRegionProvider::Snapshot {
  Snapshot(std::shared_ptr<IFileBasedRegion> of, Text path) : region(std::move(of)), path(std::move(path)) {
    Ask();
    // Getters of games' objects have run, and may have put something into the region.
    if (region->ChangedSince(number)) Ask();
  }

  void Ask() {
    number = region->NextWriting();
    region->WriteTo(OpenMemoryFor([this](std::span<const uint8_t> bytes) { content = Bytes(bytes); }));
  }

  void Write() const {
    const Text temporary = path + ".tmp";
    Files::CreateParent(path);
    WithNewFile(temporary, [&](const StreamPtr& file) {
      file->Write(content.Span());
      file->Close();
      ReplaceByCopy(temporary, path);
    });
  }

  std::shared_ptr<IFileBasedRegion> region;
  Text path;
  uint64_t number = 0;
  Bytes content;
};

Text FileBasedRegionProvider::FolderPath() const {
  Text name = FolderName();
  if (name.IsBlank()) throw NullReferenceException("FolderName");
  Text path = App::PersistentDataPath() + "/" + name;
  try {
    Files::CreateDirectories(path);
  } catch (const Exception&) {
    // Reading goes on without files; the next one to write says what is wrong.
  }
  return path;
}

Text FileBasedRegionProvider::PathOf(const Text& regionName) const {
  CheckPlace(NotBlank(regionName));
  Text extension = FileExtension();
  if (extension == nullptr) throw NullReferenceException("FileExtension");
  return FolderPath() + "/" + regionName + extension;
}

std::vector<Text> FileBasedRegionProvider::FilePaths() const {
  Text extension = FileExtension();
  if (extension == nullptr) throw NullReferenceException("FileExtension");
  std::vector<Text> paths;
  Text folder = FolderPath();
  if (!Files::DirectoryExists(folder)) return paths;
  for (const Files::Entry& entry : Files::List(folder, false)) {
    if (!entry.isDirectory && entry.path.View().ends_with(extension)) paths.push_back(entry.path);
  }
  return paths;
}

Task<> FileBasedRegionProvider::WarmRegionAsync(const Text& regionName) {
  if (regionName.IsBlank()) return Task<>::Failed(ArgumentNullException("regionName").Share());
  {
    std::lock_guard lock(_mutex);
    if (_openedRegions.Has(regionName)) return Task<>::Completed();
  }
  return Workers::Run([store = shared_from_this(), regionName] { store->GetRegion(regionName); });
}

RoutinePtr FileBasedRegionProvider::WarmRegionCoroutine(const Text& regionName) {
  return std::make_shared<TaskYielder>(WarmRegionAsync(regionName));
}

Save::IRegionPtr FileBasedRegionProvider::GetRegion(const Text& regionName) {
  std::unique_lock lock(_mutex);
  while (true) {
    if (auto* opened = _openedRegions.Find(NotBlank(regionName))) return *opened;
    const Reading* reading = _readRegions.Find(regionName);
    if (!reading) break;
    if (reading->thread == std::this_thread::get_id()) return reading->region;
    _hasRead.wait(lock);
  }
  PathOf(regionName);  // throws for a wrong name
  auto region = CreateRegion(regionName);
  _readRegions.Set(regionName, {region, std::this_thread::get_id()});
  lock.unlock();
  try {
    Read(*region);
  } catch (...) {
    EndReading(regionName, nullptr);
    throw;
  }
  EndReading(regionName, region);
  return region;
}

void FileBasedRegionProvider::Read(IFileBasedRegion& reg) const {
  const Text path = PathOf(reg.Key());
  if (Files::FileExists(path)) reg.ReadFrom(Files::Open(path, Files::Mode::Existing, Files::Access::Read));
}

void FileBasedRegionProvider::ReadSaved(IFileBasedRegion& reg) {
  Background().Wait();
  Read(reg);
}

/// Without a region when it couldn't be read.
void FileBasedRegionProvider::EndReading(const Text& regionName, std::shared_ptr<IFileBasedRegion> region) {
  std::lock_guard lock(_mutex);
  _readRegions.Remove(regionName);
  if (region) _openedRegions.Set(regionName, std::move(region));
  _hasRead.notify_all();
}

std::vector<Text> FileBasedRegionProvider::RegionNames() const {
  std::vector<Text> names;
  for (const Text& path : FilePaths()) names.push_back(std::filesystem::path(path.View()).stem().string());
  return names;
}

bool FileBasedRegionProvider::Has(const Text& regionName) const {
  if (regionName == nullptr) throw ArgumentNullException("regionName");
  std::lock_guard lock(_mutex);
  return _openedRegions.Has(regionName) || (!regionName.IsBlank() && Files::FileExists(PathOf(regionName)));
}

void FileBasedRegionProvider::DeleteRegion(const Text& regionName) {
  Background().Wait();
  std::lock_guard saving(_saving);
  Files::DeleteFile(PathOf(regionName));
}

void FileBasedRegionProvider::DeleteAll() {
  Background().Wait();
  std::lock_guard saving(_saving);
  for (const Text& path : FilePaths()) Files::DeleteFile(path);
}

Task<> FileBasedRegionProvider::Save(bool) {
  Background().Wait();
  for (const auto& region : OpenedRegions()) {
    if (region->Changed()) Save(*region);
  }
  return Task<>::Completed();
}

void FileBasedRegionProvider::SaveInBackground() {
  if (!Background().IsCompleted()) return;  // what has changed since then waits for the next time
  std::vector<Snapshot> snapshots;
  for (const auto& region : OpenedRegions()) {
    if (!region->Changed()) continue;
    if (auto snapshot = Take(*region)) snapshots.push_back(std::move(*snapshot));
  }
  if (snapshots.empty()) return;
  std::lock_guard lock(_mutex);
  _background = Workers::Run([self = shared_from_this(), snapshots = std::move(snapshots)] {
    for (const Snapshot& snapshot : snapshots) self->Write(snapshot);
  });
}

Task<> FileBasedRegionProvider::Background() const {
  std::lock_guard lock(_mutex);
  return _background ? _background : Task<>::Completed();
}

void FileBasedRegionProvider::Release(const Delegate<bool(const Value&)>& isEnding) {
  for (const auto& region : OpenedRegions()) region->Release(isEnding);
}

bool FileBasedRegionProvider::Save(IFileBasedRegion& reg) {
  const auto snapshot = Take(reg);
  return snapshot && Write(*snapshot);
}

/// Asks a region for what it has. Games' objects are asked with it, which may wait for other threads, and so nothing is
/// locked. Gives none for a region that was disposed, because another one may have its name and its file by now, and for
/// one that a getter wants to save while it is asked.
std::optional<FileBasedRegionProvider::Snapshot> FileBasedRegionProvider::Take(IFileBasedRegion& reg) {
  thread_local std::vector<const IFileBasedRegion*> asked;  // by this thread
  const auto region = Opened(reg);
  if (!region || std::ranges::count(asked, &reg) > 0) return {};
  asked.push_back(&reg);
  std::optional<Snapshot> snapshot;
  Succeeds([&] { snapshot.emplace(region, PathOf(reg.Key())); });
  asked.pop_back();
  return snapshot;
}

/// Brings a snapshot into its file, unless that has a later one by now.
bool FileBasedRegionProvider::Write(const Snapshot& snapshot) {
  return Succeeds([&] {
    std::lock_guard saving(_saving);
    if (snapshot.number < snapshot.region->SavedWriting() || !Opened(*snapshot.region)) return;
    snapshot.Write();
    snapshot.region->ResetChangeState(snapshot.number);
  });
}

void FileBasedRegionProvider::DisposeRegion(IFileBasedRegion& reg) {
  if (!Save(reg)) return;
  std::lock_guard lock(_mutex);
  // Another thread may have disposed it, too, and have opened a new one since then.
  if (_openedRegions.Get(reg.Key()).get() == &reg) _openedRegions.Remove(reg.Key());
}

std::vector<std::shared_ptr<IFileBasedRegion>> FileBasedRegionProvider::OpenedRegions() const {
  std::lock_guard lock(_mutex);
  std::vector<std::shared_ptr<IFileBasedRegion>> regions;
  for (const auto& [name, region] : _openedRegions) regions.push_back(region);
  return regions;
}

std::shared_ptr<IFileBasedRegion> FileBasedRegionProvider::Opened(const IFileBasedRegion& reg) const {
  std::lock_guard lock(_mutex);
  const auto opened = _openedRegions.Get(reg.Key());
  return opened.get() == &reg ? opened : nullptr;
}

}  // namespace Pivra::Impl::Save::LMJson
