#pragma once

#include <cstdint>

#include "engine/core/text.h"

/// The machine that the app runs on.
namespace Engine::Hardware {

/// What its maker calls it, with any characters; where the firmware doesn't say, the system's kind: "Linux x86_64".
Text Model();

enum class Connection { None, Carrier, Local };
/// How it is joined to other machines. What is only connected to itself counts as not connected.
Connection Network();

float BatteryLevel();  ///< 0 to 1. Below 0 without a battery, and where it doesn't say.
int32_t ProcessorCount();
int32_t ProcessorFrequency();  ///< In MHz; 0 where it doesn't say.
int32_t Memory();              ///< In megabytes of 2^20 bytes.

}  // namespace Engine::Hardware
