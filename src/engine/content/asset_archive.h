#pragma once

#include <map>
#include <mutex>

#include "engine/content/asset_format.h"
#include "engine/files/zip_reader.h"

namespace Engine {

/// The assets of one archive, or of a folder in it, together with those already loaded from there. Any thread may use
/// it.
class AssetArchive {
 public:
  explicit AssetArchive(std::shared_ptr<const ZipReader> archive, Text folder = "");

  /// Finds the file with this key that can be loaded as a `type`. The key may leave out the file's ending. Gives an
  /// empty text when there is no such file.
  Text FindFile(std::string_view key, const TypeInfo& type) const;
  std::vector<Text> Files() const;  ///< All files except the ".settings" files.
  AssetFormat::File Read(const Text& key) const;

  Value FindLoaded(const Text& key, const TypeInfo& type) const;
  void Keep(const Text& key, const TypeInfo& type, const Value& asset);
  std::vector<Value> TakeLoaded();  ///< Gives the loaded assets and forgets them.
  void DropUnused();                ///< Forgets the loaded assets that nobody else uses.

 private:
  std::shared_ptr<const ZipReader> _archive;
  std::map<std::string, size_t, std::less<>> _files;
  mutable std::mutex _mutex;
  std::map<std::pair<std::string, const TypeInfo*>, Value> _loaded;
};
using AssetArchivePtr = std::shared_ptr<AssetArchive>;

/// All open archives: first the app package's own, then the open bundles in the order in which they were opened.
namespace AssetArchives {
void Open(AssetArchivePtr archive);
void Close(const AssetArchivePtr& archive);
std::vector<AssetArchivePtr> All();
/// The assets in the app package's folder "assets/builtin". None when there is no package.
AssetArchivePtr BuiltIn();
void SetPackage(Text path);  ///< The package is opened when an asset is first looked up.
}  // namespace AssetArchives

/// Loads one asset with all others that it refers to. `Prepare` reads and decodes the files and may run on any thread.
/// `Finish` makes the asset on the main thread, and does the work of `Prepare` if that was skipped.
///
///     auto load = std::make_shared<AssetLoad>(archive, "sea.template", TypeOf<SceneObject>());
///     co_await Workers::Compute([load] { load->Prepare(); });
///     co_await FrameShare::Run([load] { return load->FinishNext(); });
///     Value sea = load->Finish();
///
/// A reference is looked up in the archive of the asset that has it, then in the app package, then in the archives that
/// the asset is known to need, and at last in all others. Those may belong to another game with files of the same names.
class AssetLoad : public IAssetSource {
 public:
  AssetLoad(AssetArchivePtr archive, Text key, const TypeInfo& type, std::vector<AssetArchivePtr> needed = {});
  ~AssetLoad() override;

  void Prepare();
  /// Makes one of the prepared assets, or sends a part of it to the graphics device. Returns whether there is more to do.
  bool FinishNext();
  /// Throws `FileNotFoundException` when there is no such asset, and the reader's own error when the file is damaged.
  Value Finish();

  Value Load(std::string_view key, const TypeInfo& type, std::string_view place) const override;

 private:
  struct Item;
  Item& PrepareOne(const Text& key, const TypeInfo& type, const AssetArchivePtr& preferred) const;
  Value FinishOne(Item& item) const;

  AssetArchivePtr _archive;
  Text _key;
  const TypeInfo& _type;
  std::vector<AssetArchivePtr> _needed;
  mutable AssetArchivePtr _making;  // where the asset that is being made lies: its references look there first
  mutable std::map<std::pair<std::string, const TypeInfo*>, std::unique_ptr<Item>> _items;
  mutable std::recursive_mutex _mutex;  // whoever waits for the load finishes it while a worker may still prepare it
  std::vector<Item*> _unmade;  // in the order in which they were found needed; the last ones refer to no others
};

}  // namespace Engine
