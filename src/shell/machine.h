#pragma once

#include "engine/core/text.h"

/// What a device's system would tell its shell.
namespace Shell::Machine {

Engine::Text Language();   ///< For instance "zh". It is empty when the user has chosen none.
Engine::Text Country();    ///< For instance "CN". It is empty when the user has chosen none.
int64_t FreeBytes();       ///< The free space on the disk where the app keeps its data.
Engine::Text TotalSize();  ///< The size of that disk: "512 GB".
bool IsShortOfMemory();

}  // namespace Shell::Machine
