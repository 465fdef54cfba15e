#pragma once

#include "engine/core/value.h"

namespace Brannock {

class HalvUtil {
  REFLECT()
 public:
  /// The namespace of the base classes that hot code brings along.
  static constexpr std::string_view Namespace = "Brannock";
  static Engine::Text GetClassFullName(std::string_view name);

  static bool CheckSObject(const Engine::Value& o);  ///< Whether the object can tell that it is destroyed.
  /// What can't tell counts as destroyed.
  static bool CheckObjectDestroyed(const Engine::Value& o);
};

}  // namespace Brannock
