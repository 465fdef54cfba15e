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

/// What a region has at one moment, as its file is to have it. A later change of the region needs another writing.
struct Snapshot {
  Snapshot(IFileBasedRegion& region, Text path) : regionName(region.Key()), path(std::move(path)) {
    region.ResetChangeState();
    region.WriteTo(OpenMemoryFor([this](std::span<const uint8_t> bytes) { content = Bytes(bytes); }));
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

  Text regionName;
  Text path;
  Bytes content;
};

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
  std::lock_guard saving(_saving);
  EndBackground();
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
  std::lock_guard saving(_saving);
  EndBackground();
  Files::DeleteFile(PathOf(regionName));
}

void FileBasedRegionProvider::DeleteAll() {
  std::lock_guard saving(_saving);
  EndBackground();
  for (const Text& path : FilePaths()) Files::DeleteFile(path);
}

Task<> FileBasedRegionProvider::Save(bool) {
  std::lock_guard saving(_saving);
  EndBackground();
  for (const auto& region : OpenedRegions()) {
    if (region->Changed()) Save(*region);
  }
  return Task<>::Completed();
}

void FileBasedRegionProvider::SaveInBackground() {
  const std::unique_lock saving(_saving, std::try_to_lock);
  // What has changed since then waits for the next time.
  if (!saving || (_background && !_background.IsCompleted())) return;
  EndBackground();
  std::vector<Snapshot> snapshots;
  for (const auto& region : OpenedRegions()) {
    if (!region->Changed() || !BeginWriting(*region)) continue;
    if (!Succeeds([&] { snapshots.emplace_back(*region, PathOf(region->Key())); })) region->SetChanged(true);
    EndWriting(*region);
  }
  if (snapshots.empty()) return;
  _background = Workers::Run([snapshots = std::move(snapshots)] {
    std::vector<Text> unwritten;
    for (const Snapshot& snapshot : snapshots) {
      if (!Succeeds([&] { snapshot.Write(); })) unwritten.push_back(snapshot.regionName);
    }
    return unwritten;
  });
}

/// Waits for the files that a worker is writing, so that no older content can replace a newer one.
void FileBasedRegionProvider::EndBackground() {
  const auto background = std::exchange(_background, nullptr);
  if (!background) return;
  for (const Text& name : background.Result()) {
    const auto regions = OpenedRegions();
    const auto region = std::ranges::find(regions, name, &IFileBasedRegion::Key);
    if (region != regions.end()) (*region)->SetChanged(true);
  }
}

void FileBasedRegionProvider::Release(const Delegate<bool(const Value&)>& isEnding) {
  for (const auto& region : OpenedRegions()) region->Release(isEnding);
}

bool FileBasedRegionProvider::Save(IFileBasedRegion& reg) {
  std::lock_guard saving(_saving);
  if (!BeginWriting(reg)) return false;
  EndBackground();
  const bool isSaved = Succeeds([&] { Snapshot(reg, PathOf(reg.Key())).Write(); });
  if (!isSaved) reg.SetChanged(true);
  EndWriting(reg);
  return isSaved;
}

void FileBasedRegionProvider::DisposeRegion(IFileBasedRegion& reg) {
  if (!Save(reg)) return;
  std::lock_guard lock(_mutex);
  _openedRegions.Remove(reg.Key());
}

std::vector<std::shared_ptr<IFileBasedRegion>> FileBasedRegionProvider::OpenedRegions() const {
  std::lock_guard lock(_mutex);
  std::vector<std::shared_ptr<IFileBasedRegion>> regions;
  for (const auto& [name, region] : _openedRegions) regions.push_back(region);
  return regions;
}

/// False for a region that was disposed, because another one may have its name and its file by now, and for one that a
/// getter wants to save while it is being written.
bool FileBasedRegionProvider::BeginWriting(const IFileBasedRegion& reg) {
  std::lock_guard lock(_mutex);
  auto* opened = _openedRegions.Find(reg.Key());
  return opened && opened->get() == &reg && _writtenRegions.insert(&reg).second;
}

void FileBasedRegionProvider::EndWriting(const IFileBasedRegion& reg) {
  std::lock_guard lock(_mutex);
  _writtenRegions.erase(&reg);
}

}  // namespace Pivra::Impl::Save::LMJson
