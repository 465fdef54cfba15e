#pragma once

#include "engine/core/array.h"
#include "engine/math/color.h"

/// Reads what the screen shows, for the window and for picture files.
namespace Engine::ScreenPicture {

/// Begins to load the graphics driver, on another thread. Otherwise the first picture waits for that. When nothing can be
/// drawn here, `fail` is told why, on that thread. Whoever draws meanwhile waits until it returns.
void Prepare(Delegate<void(const Text&)> fail = {});
/// Waits until that is through. Call it before the process ends, or the driver may crash then.
void Finish();

/// Reads the pixels from the top row down. Returns false when nothing has been drawn at the screen's present size yet.
bool Read(std::vector<Color32>& pixels);

/// Another number whenever the picture may be another one; 0 while nothing has been drawn at the screen's present size.
uint64_t Version();

/// Call this after functions of a window system's library, which may draw by itself, before the engine draws again.
void Resume();

// The picture as a file. It is black when nothing has been drawn yet.
Bytes ToPng();
Bytes ToJpeg(int32_t quality);  ///< From 1 to 100.

}  // namespace Engine::ScreenPicture
