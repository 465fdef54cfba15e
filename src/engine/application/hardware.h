#pragma once

#include <cstdint>

#include "engine/core/text.h"

/// The machine that the app runs on.
namespace Engine::Hardware {

/// The maker's name for the device, which may hold any characters. Where the firmware has none, it is the kind of
/// system: "Linux x86_64".
Text Model();

enum class Connection { None, Carrier, Local };
/// How the device is connected to a network. A device that can only reach itself counts as not connected.
Connection Network();

float BatteryLevel();  ///< The charge from 0 to 1, or -1 when there is no battery or its charge isn't known.
int32_t ProcessorCount();
int32_t ProcessorFrequency();  ///< The frequency in MHz, or 0 when it isn't known.
int32_t Memory();              ///< The size of the main memory in megabytes of 2^20 bytes.

}  // namespace Engine::Hardware
