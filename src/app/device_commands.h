#pragma once

#include "script.h"

namespace Engine {

/// Adds the commands for what a child does with the device, such as `tap`, `pause` and `size`. The app's help text explains
/// them.
void AddDeviceCommands(Script& script);

/// Reads a width and a height such as "1280x720". An error names what they are for.
std::pair<int32_t, int32_t> ReadScreenSize(std::string_view use, std::string_view size);

/// Writes what the screen shows as a PNG file.
void SaveScreenshot(const Text& path);

}  // namespace Engine
