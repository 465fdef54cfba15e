/*
 * Keeps one ordered list of transformers for the whole program and asks them in turn for a
 * location's path. Adding one also sets `Transform` on the current content system, so
 * `ContentCatalogs` must have started one by then.
 */
#include "host/assets/catalog_id_transformer.h"

#include <algorithm>

#include "engine/core/stand_in.h"
#include "host/assets/content_catalogs.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;

namespace {
auto& Transformers() {
  static auto& transformers = *new std::vector<ICustomIdTransormerPtr>();
  return transformers;
}
}  // namespace

void CatalogIdTransformer::AddTransformer(ICustomIdTransormerPtr transformer) {
  if (!transformer) throw ArgumentNullException("transformer");
  if (const auto content = ContentCatalogs::Current()) content->SetIdTransform(&Transform);
  Transformers().push_back(std::move(transformer));
}

void CatalogIdTransformer::RemoveTransformer(const ICustomIdTransormerPtr& transformer) {
  const auto found = std::ranges::find(Transformers(), transformer);
  if (found != Transformers().end()) Transformers().erase(found);
}

Text CatalogIdTransformer::Transform(const ResourceLocationPtr& location) {
  // Those whose sub-app has ended go first, so that the loop doesn't call them.
  std::erase_if(Transformers(), [](const auto& transformer) { return !IsAlive(transformer); });
  const auto transformers = Transformers();  // one may change the list
  // The copied list shares ownership, so a transformer that is removed meanwhile stays alive for
  // this round.
  for (const auto& transformer : transformers) {
    if (Text id = transformer->Transform(location); !id.IsEmpty()) return id;
  }
  return location->internalId;
}

}  // namespace Lumora::Nimbra::Assets
