#pragma once

#include "engine/core/date_time.h"
#include "engine/core/reflect.h"

namespace Lumora::Corla {

/// Whole seconds since 1970 in universal time. Earlier times wrap around, as stored files have them.
class TimeUtil {
  REFLECT()
 public:
  static uint32_t ToTimeStamp(const Engine::DateTime& dt);
  static Engine::DateTime FromTimeStamp(uint32_t timeStamp);  ///< In local time.
  static Engine::Text TimeStampToString(const Engine::DateTime& dt);
  /// `FormatException` or `OverflowException` for what is no time stamp.
  static Engine::DateTime TimeStampFromString(const Engine::Text& timeStamp);
};

}  // namespace Lumora::Corla
