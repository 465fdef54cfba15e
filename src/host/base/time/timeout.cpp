/*
 * Turns time-outs in float seconds into whole milliseconds and sets cancel sources to fire after
 * them, either linked to a caller's token or in place of a missing one.
 */
#include "host/base/time/timeout.h"

#include <limits>

namespace Lumora::Corla {

using namespace Engine;

int32_t Timeout::ToMilliseconds(float seconds) {
  using Limits = std::numeric_limits<int32_t>;
  const double milliseconds = seconds * 1000.0f;
  // The comparison is negated so that NaN, for which every comparison is false, also takes this
  // way.
  if (!(milliseconds < Limits::max())) return Limits::max();
  return static_cast<int32_t>(std::max<double>(milliseconds, Limits::min()));
}

void Timeout::CancelAfter(const CancelSource& source, int32_t milliseconds) {
  if (milliseconds < -1) throw ArgumentOutOfRangeException("millisecondsDelay");
  source.CancelAfter(milliseconds / 1000.0);
}

CancelSource Timeout::Start(float seconds, const CancelToken& token) {
  CancelSource source = CancelSource::Linked({token});
  // A time that comes to -2 milliseconds or less throws here.
  CancelAfter(source, ToMilliseconds(seconds));
  return source;
}

CancelToken Timeout::TokenOr(const CancelToken& token, float seconds) {
  return token.CanBeCanceled() ? token : Start(seconds).Token();
}

}  // namespace Lumora::Corla
