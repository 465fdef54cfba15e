#pragma once

#include "engine/content/resource_location.h"

namespace Lumora::Nimbra::Assets {

/// Says what a location is loaded from.
class ICustomIdTransormer {
  REFLECT()
 public:
  virtual ~ICustomIdTransormer() = default;
  /// The path or URL in place of the location's internal id; absent or empty to leave it to others.
  virtual Engine::Text Transform(const Engine::ResourceLocationPtr& location) = 0;
};
using ICustomIdTransormerPtr = std::shared_ptr<ICustomIdTransormer>;

/// The transformers that every location of the content catalogs goes through. The first that has an answer counts; without
/// one the internal id stays. Those of a sub-app's code go with it.
class CatalogIdTransformer {
  REFLECT()
 public:
  /// Puts it last, even when it is there already, and has the running sub-app's catalogs use them all.
  static void AddTransformer(ICustomIdTransormerPtr transformer);
  static void RemoveTransformer(const ICustomIdTransormerPtr& transformer);  ///< Once, when it was added twice.
  static Engine::Text Transform(const Engine::ResourceLocationPtr& location);
};

}  // namespace Lumora::Nimbra::Assets
