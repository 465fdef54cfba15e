#pragma once

#include <functional>

#include "engine/core/array.h"
#include "engine/core/value.h"

namespace Engine {

/// Finds the assets that stored documents refer to.
class IAssetSource {
 public:
  virtual ~IAssetSource() = default;
  /// Gives the asset with this key as a `type`. When there is none, it gives none and writes a console line that names
  /// `place`.
  virtual Value Load(std::string_view key, const TypeInfo& type, std::string_view place) const = 0;
};

/// How files with some endings become assets of some type. A room adds the formats of its own assets:
///
///     const AssetFormat::Adder pictures{{.type = &TypeOf<Texture>(), .endings = {".png", ".jpg"}, .decode = &Decode}};
///
/// One file can be loaded as several types, a PNG as a texture or as a sprite: the format that fits the wanted type is
/// used. In a key, whatever follows a "[" names a part of the file.
struct AssetFormat {
  struct File {
    Text key;
    Bytes content;
    /// The content of the settings file, which has the asset's name with ".settings" added. None without such a file.
    Bytes settings;
  };
  struct Need {
    Text key;
    const TypeInfo* type;
  };
  struct Decoded {
    std::vector<Need> needs = {};  ///< The assets that this one refers to, so that they can be read ahead.
    /// Finishes the asset on the main thread.
    std::function<Value(const IAssetSource& source)> finish;
    /// Brings a part of the finished asset to the graphics device, ahead of its first use, and returns whether there is
    /// more. Formats whose assets aren't large have none.
    std::function<bool()> sendPart = {};
  };

  const TypeInfo* type;
  std::vector<std::string_view> endings;
  /// Reads and unpacks the file, on any thread. When the file is wrong, either this or `finish` throws.
  Decoded (*decode)(const File& file);
  /// The file itself says which type it has, so this format is tried for every type of engine object.
  bool fileTellsType = false;
  const TypeInfo* settings = nullptr;  ///< The type of the record in the settings file, if the format reads one.

  struct Adder {
    explicit Adder(AssetFormat format) { Add(std::move(format)); }
  };
  static void Add(AssetFormat format);
  /// In any case of its letters, since cameras and recorders write "IMG_0001.JPG".
  static bool HasEnding(std::string_view file, std::string_view ending);
  /// Finds the format that reads this file as a `type`; null when there is none.
  static const AssetFormat* Find(std::string_view key, const TypeInfo& type);
  /// All types that a file can be loaded as. The first one is used when nobody names a type: it belongs to the format
  /// added first, or is `TextAsset`.
  static std::vector<const TypeInfo*> TypesOfFile(std::string_view key);
};

}  // namespace Engine
