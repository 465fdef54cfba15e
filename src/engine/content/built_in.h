#pragma once

#include "engine/core/value.h"

namespace Engine {

/// Assets and templates that ship with the app, by their path without its ending: "SceneTrans/SceneTransPrefab".
class BuiltIn {
  REFLECT()
 public:
  /// Gives none, and writes a console line, when there is no such asset.
  static Value Load(const TypeInfo& type, const Text& path);
  template <class T>
  static std::shared_ptr<T> Load(const Text& path) {
    return Load(TypeOf<T>(), path).template As<std::shared_ptr<T>>();
  }
};

}  // namespace Engine
