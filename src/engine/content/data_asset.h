#pragma once

#include "engine/core/array.h"
#include "engine/core/ref.h"

namespace Engine {

/// A stored object that stands on no scene object: settings, a list of levels. Derive, also in hot code, and write a file
/// `{"type": "Game.Levels", "names": ["Meadow", "Beach"]}`, which templates and scenes refer to by its key.
class DataAsset : public Object {
  REFLECT()
 public:
  /// Called after loading, when all fields are set.
  virtual void OnLoad() {}
};

/// The text and the bytes of a file that is no other kind of asset.
class TextAsset : public Object {
  REFLECT()
 public:
  TextAsset() = default;
  explicit TextAsset(Bytes bytes) : _bytes(std::move(bytes)) {}

  PROPERTY Text GetText() const { return ViewOf(_bytes); }
  PROPERTY const Bytes& GetBytes() const { return _bytes; }

 private:
  Bytes _bytes;
};

}  // namespace Engine
