#include "engine/content/content_catalog.h"
#include "engine/core/exception.h"

using namespace Engine;

/// A text is a whole catalog, in which every key leads somewhere, or an error.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  try {
    const ContentLocatorPtr locator = ContentLocator::Parse({data, size}, "catalog.json");
    for (const Value& key : locator->Keys()) {
      for (const ResourceLocationPtr& location : locator->Locate(key)) {
        if (!location || !location->resourceType) abort();
      }
    }
  } catch (const FormatException&) {
  }
  return 0;
}
