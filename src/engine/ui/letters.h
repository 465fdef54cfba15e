#pragma once

#include <string_view>
#include <vector>

namespace Engine {

/// Whether a character belongs to the letter before it, as accents, joiners and what chooses a variant do.
bool ContinuesLetter(char32_t character);

/// A text's letters as readers count them: each with its accents, and an emoji that is joined of several as one.
std::vector<std::string_view> LettersOf(std::string_view text);

}  // namespace Engine
