#pragma once

#include "engine/core/text.h"

/// Hands things to the user's other programs, through the tools of the desktop: wl-copy or xclip, and xdg-open.
///
///     Desktop::OpenUrl("https://example.org/help");
///
/// Neither waits. Where there is no desktop, or it lacks the tool, the text goes to the console as a warning, for the
/// user to take it from there.
namespace Engine::Desktop {

void CopyToClipboard(const Text& text);
void OpenUrl(const Text& url);  ///< `ArgumentException` unless it is an address on the web.

}  // namespace Engine::Desktop
