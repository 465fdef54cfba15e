#pragma once

#include "engine/core/text.h"

/// What a device's system would tell its shell.
namespace Shell::Machine {

Engine::Text Language();   ///< "zh"; empty when the user has none set.
Engine::Text Country();    ///< "CN"; the same.
int64_t FreeBytes();       ///< Where the app keeps its data.
Engine::Text TotalSize();  ///< "512 GB"
bool IsShortOfMemory();

}  // namespace Shell::Machine
