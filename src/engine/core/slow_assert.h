#pragma once

#include "engine/core/assert.h"

/// An `ENGINE_ASSERT` for what takes long to check, or stands where everything comes by: only builds that run tests look.
///
///     ENGINE_ASSERT_SLOW(std::ranges::is_sorted(keys));
#ifdef NDEBUG
#define ENGINE_ASSERT_SLOW(condition) static_cast<void>(sizeof(!(condition)))
#else
#define ENGINE_ASSERT_SLOW(condition) ENGINE_ASSERT(condition)
#endif
