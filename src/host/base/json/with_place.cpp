/*
 * Puts a place before an error's message and keeps the rest: "bad value" at "Progress.level"
 * becomes "Progress.level: bad value".
 */
#include "host/base/json/with_place.h"

namespace Lumora::Corla {

using namespace Engine;

ErrorPtr WithPlace(const ErrorPtr& error, std::string_view place) {
  return error->With({.typeName = error->TypeName(),
                      .message = fmt::format("{}: {}", place, error->Message()),
                      .stackTrace = error->StackTrace(),
                      .inner = error->InnerException()});
}

}  // namespace Lumora::Corla
