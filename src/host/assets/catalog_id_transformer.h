#pragma once

#include "engine/content/resource_location.h"

namespace Lumora::Nimbra::Assets {

/// Decides from which path or URL a location is loaded.
class ICustomIdTransormer {
  REFLECT()
 public:
  virtual ~ICustomIdTransormer() = default;
  /// Gives the path or URL. An absent or empty text leaves the decision to other transformers.
  virtual Engine::Text Transform(const Engine::ResourceLocationPtr& location) = 0;
};
using ICustomIdTransormerPtr = std::shared_ptr<ICustomIdTransormer>;

/// The transformers that are asked before anything is loaded from the content catalogs. The first answer counts. Without
/// one, the location's internal id is the path. Transformers of a sub-app's code are forgotten when the sub-app ends.
class CatalogIdTransformer {
  REFLECT()
 public:
  /// Adds a transformer at the end, even when it is there already. The running sub-app uses it from then on.
  static void AddTransformer(ICustomIdTransormerPtr transformer);
  /// Removes a transformer. One that was added twice stays there once.
  static void RemoveTransformer(const ICustomIdTransormerPtr& transformer);
  static Engine::Text Transform(const Engine::ResourceLocationPtr& location);
};

}  // namespace Lumora::Nimbra::Assets
