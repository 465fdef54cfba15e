#pragma once

#include <functional>

#include "engine/core/array.h"
#include "engine/core/value.h"

namespace Engine {

/// Where references in stored documents lead.
class IAssetSource {
 public:
  virtual ~IAssetSource() = default;
  /// The asset of this key that is a `type`. None, with a console line that names `place`, when there is none.
  virtual Value Load(std::string_view key, const TypeInfo& type, std::string_view place) const = 0;
};

/// How files with some endings become assets of some type. A room adds the formats of its own assets:
///
///     const AssetFormat::Adder pictures{{.type = &TypeOf<Texture>(), .endings = {".png", ".jpg"}, .decode = &Decode}};
///
/// One file can be several things: of two formats the one that fits the wanted type is taken, so a PNG can be loaded as a
/// texture or as a sprite. Whatever follows a "[" in a key names a part of the file.
struct AssetFormat {
  struct File {
    Text key;
    Bytes content;
    Bytes settings;  ///< Of the file beside it with ".settings" added to its name; none when there is none.
  };
  struct Need {
    Text key;
    const TypeInfo* type;
  };
  struct Decoded {
    std::vector<Need> needs = {};  ///< What it refers to, so that this can be read ahead.
    /// The rest of the work, on the main thread.
    std::function<Value(const IAssetSource& source)> finish;
  };

  const TypeInfo* type;
  std::vector<std::string_view> endings;
  /// Reads and unpacks, on any thread. An error is an exception of this or of `finish`.
  Decoded (*decode)(const File& file);
  bool fileTellsType = false;  ///< For every engine object, and not only a `type`.

  struct Adder {
    explicit Adder(AssetFormat format) { Add(std::move(format)); }
  };
  static void Add(AssetFormat format);
  /// For a file that is wanted as a `type`; null when there is none.
  static const AssetFormat* Find(std::string_view key, const TypeInfo& type);
  /// All that a file can be loaded as. What it is when nobody says comes first: the format added first, or a `TextAsset`.
  static std::vector<const TypeInfo*> TypesOfFile(std::string_view key);
};

}  // namespace Engine
