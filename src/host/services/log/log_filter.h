#pragma once

#include "engine/core/reflect.h"

namespace Lumora::Nimbra {

/// The channels of what is printed on the screen, for `Log::PrintScreenOptions::filter`.
enum class MARK(Flags) LogFilter { Common = 1, UMeng = 2, Talvane = 4, Orvane = 8 };

}  // namespace Lumora::Nimbra
