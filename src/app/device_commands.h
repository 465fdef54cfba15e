#pragma once

#include "script.h"

namespace Engine {

/// What a child does with the device: `tap`, `drag`, `key`, `pause` and `screenshot`, as the app's help text has them.
void AddDeviceCommands(Script& script);

/// Writes what the screen shows as a PNG file.
void SaveScreenshot(const Text& path);

}  // namespace Engine
