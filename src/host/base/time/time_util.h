#pragma once

#include "engine/core/date_time.h"
#include "engine/core/reflect.h"

namespace Lumora::Corla {

/// Converts times to and from whole seconds since 1970 in universal time. Times before 1970 wrap around, because stored
/// files have them in that form.
class TimeUtil {
  REFLECT()
 public:
  static uint32_t ToTimeStamp(const Engine::DateTime& dt);
  static Engine::DateTime FromTimeStamp(uint32_t timeStamp);  ///< The local time for a time stamp.
  static Engine::Text TimeStampToString(const Engine::DateTime& dt);
  /// Reads a time stamp. Throws `FormatException` or `OverflowException` when the text isn't one.
  static Engine::DateTime TimeStampFromString(const Engine::Text& timeStamp);
};

}  // namespace Lumora::Corla
