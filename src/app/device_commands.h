#pragma once

#include "script.h"

namespace Engine {

/// Adds the commands for what a child does with the device: `tap`, `drag`, `see`, `key`, `pause` and `screenshot`. The app's
/// help text explains them.
void AddDeviceCommands(Script& script);

/// Writes what the screen shows as a PNG file.
void SaveScreenshot(const Text& path);

}  // namespace Engine
