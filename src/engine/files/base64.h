#pragma once

#include "engine/core/array.h"
#include "engine/core/text.h"

/// Bytes as text of letters, digits, "+" and "/", padded with "=".
namespace Engine::Base64 {

Text Encode(std::span<const uint8_t> bytes);
/// Decodes a text. White space is ignored; any other wrong character is a `FormatException`.
Bytes Decode(std::string_view text);

}  // namespace Engine::Base64
