/*
 * Splits text into what readers see as single letters, by deciding for each character whether it
 * joins the one before.
 */
#include "engine/ui/letters.h"

#include <hb.h>

#include "engine/core/unicode.h"

namespace Engine {

bool ContinuesLetter(char32_t character) {
  switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), character)) {
    case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_FORMAT: return true;
    default: return false;
  }
}

std::vector<std::string_view> LettersOf(std::string_view text) {
  constexpr char32_t kJoiner = 0x200D;
  const auto isSkinColor = [](char32_t character) { return character >= 0x1F3FB && character <= 0x1F3FF; };
  const auto isHalfFlag = [](char32_t character) { return character >= 0x1F1E6 && character <= 0x1F1FF; };
  std::vector<std::string_view> letters;
  char32_t before = 0;
  while (!text.empty()) {
    std::string_view rest = text;
    char32_t next = Unicode::Next(rest);
    const size_t length = text.size() - rest.size();
    const bool endsFlag = isHalfFlag(before) && isHalfFlag(next);
    if (!letters.empty() && (ContinuesLetter(next) || before == kJoiner || isSkinColor(next) || endsFlag)) {
      // The pieces lie next to each other in the same text, so the letter grows by making its view
      // longer.
      letters.back() = {letters.back().data(), letters.back().size() + length};
    } else {
      letters.push_back(text.substr(0, length));
    }
    // Two half flags make one flag. Forgetting the second half here makes a third one begin a new
    // letter, so four halves give two flags.
    before = endsFlag ? 0 : next;
    text = rest;
  }
  return letters;
}

}  // namespace Engine
