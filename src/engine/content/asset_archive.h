#pragma once

#include <map>
#include <mutex>

#include "engine/content/asset_format.h"
#include "engine/files/zip_reader.h"

namespace Engine {

/// The assets of one archive, or of a folder in it, and what was loaded from there. From any thread.
class AssetArchive {
 public:
  explicit AssetArchive(std::shared_ptr<const ZipReader> archive, Text folder = "");

  /// The file of a key that can be loaded as a `type`; the key may leave out its ending. Empty when there is none.
  Text FindFile(std::string_view key, const TypeInfo& type) const;
  std::vector<Text> Files() const;  ///< Without their settings.
  AssetFormat::File Read(const Text& key) const;

  Value FindLoaded(const Text& key, const TypeInfo& type) const;
  void Keep(const Text& key, const TypeInfo& type, const Value& asset);
  std::vector<Value> TakeLoaded();  ///< And forgets them.
  void DropUnused();                ///< Forgets what nobody else holds.

 private:
  std::shared_ptr<const ZipReader> _archive;
  std::map<std::string, size_t, std::less<>> _files;
  mutable std::mutex _mutex;
  std::map<std::pair<std::string, const TypeInfo*>, Value> _loaded;
};
using AssetArchivePtr = std::shared_ptr<AssetArchive>;

/// All archives that references may lead into: the app package's own first, then bundles as they are opened.
namespace AssetArchives {
void Open(AssetArchivePtr archive);
void Close(const AssetArchivePtr& archive);
std::vector<AssetArchivePtr> All();
/// The app package's own: what lies in its folder "assets/builtin". None where there is no package.
AssetArchivePtr BuiltIn();
void SetPackage(Text path);  ///< It is opened when something asks for it.
}  // namespace AssetArchives

/// One load with all that it needs. `Prepare` reads and decodes, on any thread; `Finish` makes the asset, on the main
/// thread. `Finish` alone does both.
class AssetLoad : public IAssetSource {
 public:
  AssetLoad(AssetArchivePtr archive, Text key, const TypeInfo& type);
  ~AssetLoad() override;

  void Prepare();
  /// Makes prepared assets for so many seconds, those without needs first. True when all are there.
  bool FinishSome(double seconds);
  /// `FileNotFoundException` when there is no such asset; errors of the file itself as they are.
  Value Finish();

  Value Load(std::string_view key, const TypeInfo& type, std::string_view place) const override;

 private:
  struct Item;
  Item& PrepareOne(const Text& key, const TypeInfo& type, const AssetArchivePtr& preferred) const;
  Value FinishOne(Item& item) const;

  AssetArchivePtr _archive;
  Text _key;
  const TypeInfo& _type;
  mutable AssetArchivePtr _making;  // where the asset that is being made lies: its references look there first
  mutable std::map<std::pair<std::string, const TypeInfo*>, std::unique_ptr<Item>> _items;
  mutable std::recursive_mutex _mutex;  // whoever waits for the load finishes it while a worker may still prepare it
  std::vector<Item*> _unmade;           // in the order in which they were found needed
};

}  // namespace Engine
