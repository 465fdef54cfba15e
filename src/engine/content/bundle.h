#pragma once

#include "engine/core/dictionary.h"
#include "engine/core/ref.h"
#include "engine/tasks/async_operation.h"

namespace Engine {

class AssetArchive;
class Bundle;

/// A bundle that is being opened.
class BundleOperation : public AsyncOperation {
  REFLECT()
 public:
  HIDDEN explicit BundleOperation(Task<std::shared_ptr<Bundle>> work) : AsyncOperation(work), _work(std::move(work)) {}
  /// The opened bundle, or none when opening it has failed. Blocks until the work is done.
  PROPERTY std::shared_ptr<Bundle> GetBundle() const { return _work.Result(); }

 private:
  Task<std::shared_ptr<Bundle>> _work;
};

/// An archive of assets and scenes. A file can be open once at a time; destroying the bundle closes it.
///
///     auto bundle = Bundle::Open("island.bundle");
///     auto map = bundle->Load(TypeOf<Texture>(), "pictures/map.png");
class Bundle : public Object {
  REFLECT()
 public:
  // Opens a bundle. When the file is missing, damaged or open already, it gives none and writes a console line. The
  // file's checksum must be `crc`, unless that is 0. Any thread may call this.
  static std::shared_ptr<Bundle> Open(const Text& path, uint32_t crc = 0);
  static std::shared_ptr<BundleOperation> OpenAsync(const Text& path, uint32_t crc = 0);
  static std::vector<std::shared_ptr<Bundle>> AllOpen();
  ~Bundle() override;

  PROPERTY const Text& Path() const { return _path; }
  std::vector<Text> AssetNames() const;
  bool Contains(std::string_view name) const;
  /// Loads the asset with this name as a `type`. Gives none, and writes a console line, when there is no such asset.
  /// The name may leave out the file's ending.
  Value Load(const TypeInfo& type, const Text& name);
  Task<Value> LoadAsync(const TypeInfo& type, Text name);
  /// Closes the bundle. `destroysAssets` also destroys all assets that were loaded from it, even those in use.
  void Unload(bool destroysAssets);

  /// The bundle's archive, or none once the bundle is closed.
  HIDDEN const std::shared_ptr<AssetArchive>& Archive() const { return _archive; }
  /// Tells files apart. When an update replaces a file that is open, the new one has another key at the same path.
  HIDDEN static std::string KeyOf(const Text& path);
  /// Lets the file be opened once more while this bundle still serves its users.
  HIDDEN void ShareFile();

 protected:
  HIDDEN void End(bool now) override;

 private:
  Bundle(Text path, std::string key, std::shared_ptr<AssetArchive> archive);
  Text _path;
  HIDDEN std::string _key;  ///< Empty when the file may be opened once more.
  std::shared_ptr<AssetArchive> _archive;
};

/// Which bundles need which others: the asset "AssetBundleManifest" of the bundle file "AssetBundles".
class BundleManifest : public Object {
  REFLECT()
 public:
  std::vector<Text> AllBundles() const;
  /// All bundles that this one needs, directly or through others. Each is listed once.
  std::vector<Text> AllDependencies(const Text& bundle) const;
  std::vector<Text> DirectDependencies(const Text& bundle) const;

  /// For each bundle, the names of those that it needs directly.
  std::shared_ptr<Dictionary<Text, std::vector<Text>>> bundles;
};

}  // namespace Engine
