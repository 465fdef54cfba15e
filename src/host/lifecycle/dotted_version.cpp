/*
 * Reads a version in one pass, a number and then its dot on each round; places without a number
 * keep their -1.
 */
#include "host/lifecycle/dotted_version.h"

#include <charconv>

#include "engine/core/exception.h"
#include "engine/core/unicode.h"

namespace App::Main {

using namespace Engine;

DottedVersion DottedVersion::Parse(const Text& text) {
  if (text == nullptr) throw ArgumentNullException("version");
  DottedVersion version;
  const std::string_view numbers = Unicode::Trim(text);
  const char* next = numbers.data();
  const char* const end = next + numbers.size();
  size_t count = 0;
  for (bool goesOn = true; goesOn; ++next) {
    const bool isDigit = next != end && *next >= '0' && *next <= '9';  // not "-"
    // A fifth number takes the error branch before parts is indexed, and from_chars reports a
    // number too big for int32_t.
    const auto [after, error] = isDigit && count < 4 ? std::from_chars(next, end, version.parts[count++])
                                                     : std::from_chars_result{next, std::errc::invalid_argument};
    goesOn = after != end;
    if (error != std::errc() || (goesOn && *after != '.')) {
      throw FormatException(fmt::format("\"{}\" is no version.", text));
    }
    next = after;
  }
  // A lone "7" passes the loop with count 1 and is refused here.
  if (count < 2) throw FormatException(fmt::format("\"{}\" is no version.", text));
  return version;
}

}  // namespace App::Main
