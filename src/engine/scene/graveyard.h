#pragma once

#include "engine/core/delegate.h"

/// Keeps what was destroyed during a frame until the frame's end.
namespace Engine::Graveyard {

void Bury(Action<> lastRites);  ///< What `lastRites` holds lives until then.
void Run();                     ///< Also what is destroyed meanwhile.

}  // namespace Engine::Graveyard
