#pragma once

#include "engine/core/delegate.h"
#include "engine/core/text.h"

/// The OpenGL context, and the display where it can show windows. It needs neither a window nor a graphics card: without
/// one, or where its driver offers too little, the software renderer draws.
namespace Engine::Gpu::Context {

/// Begins to make it on another thread, for an app with a window. Where that fails, `fail` is told why, on that thread,
/// before `MakeCurrent` learns of it.
void Prepare(Delegate<void(const Text&)> fail);
/// Does the same for a window that is there already, unless it has been done. Wayland knows windows only by the connection
/// that has made them, so `Prepare` leaves it to the window there. Without a connection, the window is one of X11.
void PrepareForWindow(void* waylandConnection);

bool IsEs();  ///< Whether it speaks OpenGL ES, as tablets do. Known once it has been made.
/// What the environment variable NIMBRA_GPU asks for: "es", "least" for OpenGL ES 3.1 without anything that it needn't have,
/// or "d3d-class" for one that draws as those devices do.
std::string_view WantedKind();

/// Passes on whether a call of EGL has succeeded. A driver may drop the context when the device has slept or its chip was
/// reset. All textures are gone then, so the app saves everything and begins anew.
bool Succeeded(bool result);
bool IsLost();         ///< Whether that is known to have happened.
void CheckPictures();  ///< `InvalidOperationException` where it has, even if nobody knew until now.

/// Waits until nobody makes it any more. A process that ended meanwhile would crash in the driver.
void Finish();

/// Makes it the thread's current one, and waits until it is there. `InvalidOperationException` where there is none.
void MakeCurrent();

}  // namespace Engine::Gpu::Context
