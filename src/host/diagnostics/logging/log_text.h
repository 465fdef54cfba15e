#pragma once

#include "engine/core/text.h"

/// What is done to texts on their way into the log. They come from anywhere and have any length: each function takes
/// one pass and no stack.
///
///     LogText::Plain("<b>Won</b>\r\n");     // "Won\n"
namespace Lumora::Nimbra::LogText {

/// The text without the tags `</?(b|i|size|color)=?[\d\w#'"]*?>`, and with line feeds for all ends of lines.
Engine::Text Plain(const Engine::Text& text);

/// Makes "at $1 (at $2)" of each `  at (.+) \(.+\) \[[\dx]+\] in (.+:\d+)`.
std::string WithShortFrames(std::string_view text);

/// A text of more than 4000 UTF-16 units ends after them, with the marker.
Engine::Text Truncated(const Engine::Text& text, std::string_view marker);

std::string Replaced(std::string_view text, std::string_view what, std::string_view by);

}  // namespace Lumora::Nimbra::LogText
