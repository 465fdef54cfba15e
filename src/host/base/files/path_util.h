#pragma once

#include "engine/core/array.h"
#include "engine/core/text.h"

namespace Lumora::Corla {

/// Joins parts of paths with "/". A part that begins with "/" replaces what stands before it.
///
///     PathUtil::Combine(root, "catalog.json");
///     PathUtil::Build(root, {"scenes", "map.json"});
class PathUtil {
 public:
  static Engine::Text Combine(const Engine::Text& path1, const Engine::Text& path2);
  /// Joins the parts, and turns every "\\" into "/".
  static Engine::Text Build(const Engine::Text& path, const Engine::Array<Engine::Text>& paths);
};

}  // namespace Lumora::Corla
