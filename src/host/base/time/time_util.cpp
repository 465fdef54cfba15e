/*
 * Converts between date-times and unsigned 32-bit seconds since the Unix epoch, through universal
 * time on the way in and back to local time on the way out.
 */
#include "host/base/time/time_util.h"

#include <algorithm>

#include "engine/core/numbers.h"

namespace Lumora::Corla {

using namespace Engine;

uint32_t TimeUtil::ToTimeStamp(const DateTime& dt) {
  int64_t seconds = (dt.ToUniversal() - DateTime::UnixEpoch()).ticks / TimeSpan::kTicksPerSecond;
  // One second before 1970 is -1 here and becomes 4294967295. Times after the range stay at that
  // same largest value.
  return static_cast<uint32_t>(std::clamp<int64_t>(seconds, INT32_MIN, UINT32_MAX));
}

DateTime TimeUtil::FromTimeStamp(uint32_t timeStamp) {
  return (DateTime::UnixEpoch() + TimeSpan{timeStamp * TimeSpan::kTicksPerSecond}).ToLocal();
}

Text TimeUtil::TimeStampToString(const DateTime& dt) { return fmt::to_string(ToTimeStamp(dt)); }

DateTime TimeUtil::TimeStampFromString(const Text& timeStamp) { return FromTimeStamp(Numbers::ParseUInt32(timeStamp)); }

}  // namespace Lumora::Corla
