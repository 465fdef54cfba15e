#pragma once

#include "engine/tasks/cancellation.h"

/// Time-outs as callers give them: in seconds of any size, of which whole milliseconds count. -1 millisecond is never.
///
///     CancelSource source = Timeout::Start(settings.timeOut, token);
namespace Lumora::Corla::Timeout {

/// Towards zero. What is too large for the type, or no number, is the longest time.
int32_t ToMilliseconds(float seconds);
/// `ArgumentOutOfRangeException` below -1.
void CancelAfter(const Engine::CancelSource& source, int32_t milliseconds);
/// A source that fires after that time, or with `token`.
Engine::CancelSource Start(float seconds, const Engine::CancelToken& token = {});
/// The caller's token alone; where there is none, one that fires after that time.
Engine::CancelToken TokenOr(const Engine::CancelToken& token, float seconds);

}  // namespace Lumora::Corla::Timeout
