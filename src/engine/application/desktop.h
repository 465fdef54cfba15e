#pragma once

#include "engine/core/text.h"

/// Hands things to the user's other programs, through the tools of the desktop: wl-copy or xclip, and xdg-open.
///
///     Desktop::OpenUrl("https://example.org/help");
///
/// Nothing here waits for the other program. Without a desktop or without the tool, the text is written to the console as a
/// warning, so that the user can copy it from there.
namespace Engine::Desktop {

bool IsThere();  ///< Whether there is a display, and so perhaps somebody before it.
void CopyToClipboard(const Text& text);
void OpenUrl(const Text& url);  ///< Throws `ArgumentException` unless `url` is a web address.

}  // namespace Engine::Desktop
