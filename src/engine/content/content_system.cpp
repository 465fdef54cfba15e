/*
 * Starts loads of catalogs, assets, bundles and scenes, and shares open bundle files among them.
 * `Resolve` finds a location, `WorkOn` lists the bundles it needs, and `Start` posts the work to
 * the main thread. There `prepare` is awaited, then `Wait` runs `finish` and completes the
 * operation. A caller who blocks earlier runs the same `finish`, which does whatever `prepare`
 * hasn't, so each step must cope with having been done already. An operation's `Work` holds its
 * bundles, and a file is closed when its last holder lets go. The tables here have no lock of
 * their own.
 */
#include "engine/content/content_system.h"

#include <fmt/format.h>

#include "engine/content/asset_archive.h"
#include "engine/core/guarded.h"
#include "engine/files/files.h"
#include "engine/files/zip_reader.h"
#include "engine/tasks/frame_share.h"
#include "engine/tasks/workers.h"

namespace Engine {
namespace {

// Both openers serve all systems. While one is empty, `Bundle` opens the files itself.
ContentSystem::Opener openBundle;
ContentSystem::AsyncOpener openBundleAsync;

/// A file, or one in an archive, as web requests name it.
Bytes ReadAt(const Text& path) {
  constexpr std::string_view kMark = "!/", kScheme = "jar:file://";
  const std::string_view view = path.View();
  const size_t mark = view.find(kMark);
  if (!view.starts_with(kScheme) || mark == view.npos) return Files::ReadAll(path);
  const auto archive = ZipReader::Shared(view.substr(kScheme.size(), mark - kScheme.size()));
  const int64_t entry = archive->Find(view.substr(mark + kMark.size()));
  if (entry < 0) throw FileNotFoundException(fmt::format("There is no {}.", path));
  return archive->Read(static_cast<size_t>(entry));
}

}  // namespace

/// One bundle file, open as long as an operation holds this.
struct ContentSystem::OpenBundle {
  // Closes the bundle even if somebody still holds the `Bundle` itself, such as the result of a
  // released operation. The assets loaded from it aren't destroyed.
  ~OpenBundle() {
    if (bundle) bundle->Unload(false);
  }
  const std::shared_ptr<Bundle>& Get() {  // waits for it where it must
    // Taking `opening` out means its result is fetched once. After a failure both pointers are
    // empty, so each further call throws too.
    if (opening) bundle = std::exchange(opening, nullptr)->GetBundle();
    // `End` may have come while the file was still being opened, when there was no bundle to share
    // yet. The request is met here.
    if (bundle && sharesFile) bundle->ShareFile();
    if (!bundle) throw InvalidOperationException(fmt::format("The bundle {} can't be opened.", path));
    return bundle;
  }

  Text path;
  std::shared_ptr<BundleOperation> opening;
  std::shared_ptr<Bundle> bundle;
  bool sharesFile = false;
};

/// The bundles of one system. The assets in them have the game's code, so a game that is played again opens its bundles
/// anew, even while somebody still holds assets of the first time.
struct ContentSystem::OpenBundles {
  std::shared_ptr<OpenBundle> Use(const Text& path, const ResourceLocation& location, bool blocking);
  void End() {
    hasEnded = true;
    for (const auto& [key, known] : std::exchange(all, {})) {
      const std::shared_ptr<OpenBundle> open = known.lock();
      if (!open) continue;
      // The flag is for bundles that are still being opened, and the call below for those that are
      // open already.
      open->sharesFile = true;
      if (open->bundle) open->bundle->ShareFile();
    }
  }

  std::unordered_map<std::string, std::weak_ptr<OpenBundle>> all;
  bool hasEnded = false;
};

std::shared_ptr<ContentSystem::OpenBundle> ContentSystem::OpenBundles::Use(
    const Text& path, const ResourceLocation& location, bool blocking) {
  // The key stands for the file, not the path: two paths to one file share a bundle, and a file
  // that was replaced at the same path is opened anew.
  std::weak_ptr<OpenBundle>& known = all[Bundle::KeyOf(path)];
  // This one may still be opening, even when the caller wants to block: `Get` then waits for it.
  if (auto open = known.lock()) return open;
  const auto options = location.data.Is<std::shared_ptr<BundleRequestOptions>>()
                           ? location.data.As<std::shared_ptr<BundleRequestOptions>>()
                           : nullptr;
  const uint32_t crc = options ? options->crc : 0;
  auto open = std::make_shared<OpenBundle>();
  open->path = path;
  // Operations that were started before the end may still open bundles after it. These must not
  // keep the next system from opening the same files.
  open->sharesFile = hasEnded;
  if (blocking) open->bundle = openBundle ? openBundle(path, crc) : Bundle::Open(path, crc);
  else open->opening = openBundleAsync ? openBundleAsync(path, crc) : Bundle::OpenAsync(path, crc);
  known = open;
  return open;
}

/// What an operation does. `prepare` goes on in the background; `finish` is the rest, on the main thread, and brings in
/// whatever is missing when a blocking wait comes first.
struct ContentOperation::Work {
  Task<> OpenBundles() {
    Open(false);
    for (const auto& bundle : bundles) {
      // The pointer is copied because a blocking `Get` may clear `opening` during the wait.
      // `bundles` itself is complete by now and doesn't grow under the loop.
      if (const auto opening = bundle->opening) co_await opening->Promptly();
    }
  }
  /// `InvalidOperationException` when one can't be opened. Gives the first.
  std::shared_ptr<Bundle> OpenBundlesNow() {
    if (locations.empty()) throw InvalidOperationException("The location names no bundle.");
    Open(true);
    // Every bundle must open, not just the one with the asset, or the load fails.
    for (const auto& bundle : bundles) bundle->Get();
    return bundles.front()->Get();
  }
  /// The archives of all its bundles, once these are open.
  std::vector<AssetArchivePtr> Archives() const {
    std::vector<AssetArchivePtr> archives;
    for (const auto& bundle : bundles) archives.push_back(bundle->Get()->Archive());
    return archives;
  }
  void Open(bool blocking) {
    // The number of bundles so far is also the next index. A second call adds nothing, and one
    // after an exception goes on with the location that failed.
    while (bundles.size() < locations.size()) {
      const ResourceLocationPtr& location = locations[bundles.size()];
      bundles.push_back(open->Use(IdOf(location), *location, blocking));
    }
  }
  Text IdOf(const ResourceLocationPtr& location) const {
    return transform ? transform(location) : location->internalId;
  }
  /// A scene uses its bundles until it ends, since its objects refer to templates there without owning them.
  void KeepBundlesFor(const Ref<Scene>& loaded) const {
    using Kept = std::pair<Ref<Scene>, std::vector<std::shared_ptr<ContentSystem::OpenBundle>>>;
    static auto& kept = *new std::vector<Kept>();
    // Subscribes once, when the first scene is kept. Erasing a scene's entry lets go of its
    // bundles, and those that no operation holds are closed.
    [[maybe_unused]] static const bool listens = [] {
      Scene::WillUnload() += Action<Ref<Scene>>([](const Ref<Scene>& ending) {
        std::erase_if(kept, [&](const Kept& each) { return each.first == ending; });
      });
      return true;
    }();
    kept.emplace_back(loaded, bundles);
  }

  std::vector<ResourceLocationPtr> locations;  // of the bundles, the one with the asset first
  void DropScene() {
    // The flag covers a scene that hasn't been created yet: `LoadSceneAsync` checks it as soon as
    // there is one.
    isDropped = true;
    if (scene) scene->Drop();
  }

  Delegate<Text(ResourceLocationPtr)> transform;
  std::shared_ptr<ContentSystem::OpenBundles> open;
  std::vector<std::shared_ptr<ContentSystem::OpenBundle>> bundles;
  std::function<Task<>()> prepare;
  std::function<Value()> finish;
  SceneOperationPtr scene;
  bool isDropped = false;
};

Value ContentOperation::Result() const {
  if (_isReleased) throw InvalidOperationException("The operation has been released.");
  return _result;
}

float ContentOperation::Progress() const {
  // Only scenes report steps in between; other loads stay at 0 until they are done.
  if (_isDone) return 1;
  return _work && _work->scene ? _work->scene->Progress() : 0;
}

void ContentOperation::AddCompleted(Action<ContentOperationPtr> action) {
  if (_isDone) action(shared_from_this());
  else _completed += std::move(action);
}

void ContentOperation::Wait() {
  if (_isDone) return;
  Value result;
  ErrorPtr error;
  try {
    // `_work` is there as long as the operation isn't done, since `Release` leaves it alone until
    // then.
    result = _work->finish();
  } catch (...) {
    error = CurrentError();
  }
  Complete(result, error);
}

void ContentOperation::Complete(const Value& result, ErrorPtr error) {
  // The first end counts. When a blocking wait has overtaken `prepare`, a late error from there is
  // ignored.
  if (std::exchange(_isDone, true)) return;
  _result = result;
  _error = std::move(error);
  // Keeps the operation alive if a handler drops the last other reference to it.
  const auto self = shared_from_this();
  Guarded([&] { _completed(self); });
  _completed = Action<ContentOperationPtr>();
  // A successful load keeps its work, and so its bundles, until `Release`. A failed one has no use
  // for them and lets go at once.
  if (_isReleased || _error) _work = nullptr;
  if (_isReleased) _result = {};
  // This comes last, so that those who await the operation find its state final and the handlers
  // already run.
  _whenDone.SetResult();
}

void ContentOperation::Release() {
  if (std::exchange(_isReleased, true) || !_isDone) return;  // one that runs lets go at its end
  _result = {};
  _work = nullptr;
}

Task<> ContentOperation::ActivateAsync() {
  if (!_work || !_work->scene) throw InvalidOperationException("The operation has no scene to activate.");
  // The scene is held by a pointer of its own, as a release during the wait takes `_work` away.
  const SceneOperationPtr scene = _work->scene;
  scene->SetAllowsActivation(true);
  co_await *scene;
}

ContentSystem::ContentSystem(Text name) : _name(std::move(name)), _bundles(std::make_shared<OpenBundles>()) {}
ContentSystem::~ContentSystem() { ContentSystem::Dispose(); }

void ContentSystem::Dispose() {
  if (std::exchange(_isDisposed, true)) return;
  for (const auto& scene : std::exchange(_scenes, {})) {
    const ContentOperationPtr operation = scene.lock();
    if (!operation) continue;
    // The scene must be dropped before the release, which clears `_work` if the operation is done.
    if (operation->_work) operation->_work->DropScene();
    operation->Release();
  }
  _bundles->End();
  ClearLocators();
}

ContentOperationPtr ContentSystem::Start(std::shared_ptr<ContentOperation::Work> work) {
  if (_isDisposed) throw ObjectDisposedException(_name);
  auto operation = std::make_shared<ContentOperation>();
  operation->_work = work;
  // The lambda captures nothing and gets its pointers as parameters: a coroutine copies parameters
  // into its frame, while captures would be gone with the lambda after the first wait.
  auto run = [](ContentOperationPtr started, std::shared_ptr<ContentOperation::Work> running) -> Task<> {
    ErrorPtr error;
    try {
      co_await running->prepare();
    } catch (...) {
      error = CurrentError();
    }
    if (error) started->Complete({}, error);
    else started->Wait();
  };
  // The work begins later, so that a caller who waits for the operation at once can do all of it itself, without
  // suspending.
  MainThread::PostPromptly([operation, work, run] {
    // Nothing is left to do if a blocking `Wait` has completed the operation in the meantime.
    if (!operation->IsDone()) Forget(run(operation, work));
  });
  return operation;
}

std::shared_ptr<ContentOperation::Work> ContentSystem::WorkOn(const ResourceLocationPtr& location) const {
  auto work = std::make_shared<ContentOperation::Work>();
  work->transform = _transform;
  work->open = _bundles;
  // A bundle's location comes before its dependencies. An asset's dependencies already start with
  // its own bundle, so the first entry is the one to load from in both cases.
  const bool isBundle = location->resourceType == &TypeOf<Bundle>();
  if (isBundle) work->locations.push_back(location);
  work->locations.insert(work->locations.end(), location->dependencies.begin(), location->dependencies.end());
  return work;
}

// The operation has failed before the caller gets it, so a missing key shows up in `Error` and not
// as an exception.
ContentOperationPtr ContentSystem::Fail(const Value& key, const TypeInfo& type) const {
  auto operation = std::make_shared<ContentOperation>();
  const Text message = fmt::format("No catalog has a {} {}.", type.FullName(), key.ToText());
  operation->Complete({}, std::make_shared<FileNotFoundException>(message));
  return operation;
}

namespace {

template <class Parse>
Task<> ReadCatalog(std::shared_ptr<ContentLocatorPtr> read, Parse parse) {
  *read = co_await Workers::Run(parse);
}

/// The waits return promptly, so that a game which loads one asset after another doesn't wait a frame for each.
template <class Job, class Begin>
Task<> ReadAsset(Job* job, Begin begin, std::shared_ptr<std::unique_ptr<AssetLoad>> load) {
  co_await job->OpenBundles();
  // All files have been waited for, so `begin` doesn't block here.
  begin();
  const AsyncOperation preparing(Workers::Compute([load] { (*load)->Prepare(); }));
  co_await preparing.Promptly();
  co_await FrameShare::Run([load] { return (*load)->FinishNext(); });
}

template <class Job, class Begin>
Task<> ReadScene(Job* job, Begin begin, bool activates) {
  co_await job->OpenBundles();
  begin();
  // With `activates` off the operation is done once the scene is read; waiting for it to become
  // active would last until somebody calls `ActivateAsync`.
  co_await (activates ? job->scene->WhenActive() : job->scene->WhenRead());
}

}  // namespace

ContentOperationPtr ContentSystem::LoadCatalogAsync(const Text& path) {
  auto work = std::make_shared<ContentOperation::Work>();
  auto read = std::make_shared<ContentLocatorPtr>();
  // The bytes live only until `Parse` returns, which is enough because the locator keeps copies of
  // its texts.
  auto parse = [path] { return ContentLocator::Parse(ViewOf(ReadAt(path)), path); };
  work->prepare = [read, parse] { return ReadCatalog(read, parse); };
  // Captures the shared list and not the system, which may be gone when the catalog has been read.
  work->finish = [locators = _locators, read, parse]() -> Value {
    // `*read` is empty when a blocking wait came before the background work; the catalog is then
    // parsed here.
    locators->push_back(*read ? *read : parse());
    return locators->back();
  };
  return Start(std::move(work));
}

void ContentSystem::RemoveLocator(const ContentLocatorPtr& locator) { std::erase(*_locators, locator); }
void ContentSystem::ClearLocators() { _locators->clear(); }

Text ContentSystem::IdOf(const ResourceLocationPtr& location) const {
  return _transform ? _transform(location) : location->internalId;
}

std::vector<ResourceLocationPtr> ContentSystem::Locate(const Value& key, const TypeInfo* type) const {
  std::vector<ResourceLocationPtr> all;
  for (const ContentLocatorPtr& locator : *_locators) {
    std::ranges::copy(locator->Locate(key, type), std::back_inserter(all));
    // With a type, the first catalog that has a match hides those after it. Without one, the
    // locations of all catalogs are gathered.
    if (type && !all.empty()) break;
  }
  return all;
}

ResourceLocationPtr ContentSystem::Resolve(const Value& keyOrLocation, const TypeInfo& type) const {
  // A location is taken as it is, without asking the catalogs or comparing its type.
  if (keyOrLocation.Is<ResourceLocationPtr>()) return keyOrLocation.As<ResourceLocationPtr>();
  const auto found = Locate(keyOrLocation, &type);
  return found.empty() ? nullptr : found.front();
}

ContentOperationPtr ContentSystem::LoadAsync(const Value& keyOrLocation, const TypeInfo& type) {
  const ResourceLocationPtr location = Resolve(keyOrLocation, type);
  if (!location) return Fail(keyOrLocation, type);
  auto work = WorkOn(location);
  auto load = std::make_shared<std::unique_ptr<AssetLoad>>();
  // `job` is a plain pointer because the work owns this function: a shared one would keep the work
  // alive forever. `type` is a reference and must outlive the operation.
  auto begin = [job = work.get(), location, load, &type] {
    const auto bundle = job->OpenBundlesNow();
    // Both `prepare` and `finish` come through here, and the first creates the load. The bundles
    // must be open before `Archives` asks for them.
    if (!*load) *load = std::make_unique<AssetLoad>(bundle->Archive(), job->IdOf(location), type, job->Archives());
  };
  work->prepare = [job = work.get(), begin, load] { return ReadAsset(job, begin, load); };
  work->finish = [begin, load]() -> Value {
    begin();
    return (*load)->Finish();
  };
  return Start(std::move(work));
}

ContentOperationPtr ContentSystem::LoadBundlesAsync(const ResourceLocationPtr& location) {
  if (!location) throw ArgumentNullException("location");
  auto work = WorkOn(location);
  // A location that somebody composed may not say that it is a bundle.
  if (work->locations.empty() || work->locations.front() != location) {
    // It has to be first, as `OpenBundlesNow` gives the first bundle as the result.
    work->locations.insert(work->locations.begin(), location);
  }
  work->prepare = [job = work.get()] { return job->OpenBundles(); };
  work->finish = [job = work.get()]() -> Value { return job->OpenBundlesNow(); };
  return Start(std::move(work));
}

ContentOperationPtr ContentSystem::LoadSceneAsync(const Value& keyOrLocation, LoadSceneMode mode, bool activates) {
  const ResourceLocationPtr location = Resolve(keyOrLocation, TypeOf<Scene>());
  if (!location) return Fail(keyOrLocation, TypeOf<Scene>());
  auto work = WorkOn(location);
  auto begin = [job = work.get(), location, mode, activates] {
    const auto bundle = job->OpenBundlesNow();
    if (!job->scene) {
      job->scene = SceneLoading::LoadAsync(bundle->Archive(), job->IdOf(location), mode, activates, job->Archives());
    }
    // Catches a `Dispose` that came before the scene was created.
    if (job->isDropped) job->scene->Drop();
  };
  work->prepare = [job = work.get(), begin, activates] { return ReadScene(job, begin, activates); };
  work->finish = [job = work.get(), begin, activates]() -> Value {
    begin();
    if (activates) job->scene->Finish();
    else job->scene->Read();
    const Ref<Scene> loaded = job->scene->GetScene();
    // From here on the scene holds its bundles itself, so releasing the operation doesn't close
    // them under it.
    if (loaded) job->KeepBundlesFor(loaded);
    return loaded;
  };
  auto operation = Start(std::move(work));
  // Entries of operations that are gone are cleared at each load, so the list doesn't grow with
  // every scene ever loaded.
  std::erase_if(_scenes, [](const auto& scene) { return scene.expired(); });
  _scenes.push_back(operation);
  return operation;
}

ContentOperationPtr ContentSystem::UnloadSceneAsync(const ContentOperationPtr& scene, bool releases) {
  if (!scene) throw ArgumentNullException("scene");
  auto work = std::make_shared<ContentOperation::Work>();
  work->prepare = [] { return Task<>::Completed(); };
  work->finish = [scene, releases]() -> Value {
    // The scene is looked up when the work runs, not when it is requested. If its operation was
    // released or has failed, nothing is unloaded and this operation still succeeds.
    if (scene->IsValid() && scene->_work && scene->_work->scene) Scene::Unload(scene->_work->scene->GetScene());
    if (releases) scene->Release();
    return {};
  };
  return Start(std::move(work));
}

// Affects bundles opened from now on, in every system; those already open or being opened stay as
// they are.
void ContentSystem::SetBundleOpeners(Opener opener, AsyncOpener asyncOpener) {
  openBundle = std::move(opener);
  openBundleAsync = std::move(asyncOpener);
}

}  // namespace Engine
