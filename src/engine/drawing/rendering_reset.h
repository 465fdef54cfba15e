#pragma once

namespace Engine {

/// Gives `Rendering` and the values and keywords of all shaders their standards back, so that the next game begins as the
/// first one did. The quality level stays.
void ResetRendering();

}  // namespace Engine
