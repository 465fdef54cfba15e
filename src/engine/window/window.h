#pragma once

/// Opens the app's window, as large as the screen. It shows the screen after every frame, and tells `Hands` what mouse,
/// fingers and keys do there. Minimised, it pauses the app; when it is closed, the app quits.
///
/// SDL, which does the work, brings some forty libraries along. So programs don't link this one: they load it where there
/// is a display.
extern "C" void OpenWindow(const char* title);
