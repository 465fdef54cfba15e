#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/text.h"

/// The few things that this system needs to know about characters. Code units are those of UTF-16 wherever stored files
/// or peers count them.
namespace Engine::Unicode {

/// Takes the next code point off `text`; a broken byte gives U+FFFD, a lone surrogate gives itself.
char32_t Next(std::string_view& text);
void Append(std::string& out, char32_t codePoint);  ///< Surrogates are written in their three-byte form.

std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view units);  ///< Pairs become one character; a lone surrogate stays.
size_t Utf16Length(std::string_view text);
/// The beginning that has at most so many units. It never ends inside a pair.
std::string_view FirstUnits(std::string_view text, size_t count);

/// Tab to carriage return, space, U+0085, U+00A0 and the Unicode separators.
bool IsWhiteSpace(char32_t codePoint);
bool IsLetterOrDigit(char32_t codePoint);
std::string_view Trim(std::string_view text);

/// Invariant case mapping; what has no simple counterpart stays.
char32_t ToUpper(char32_t codePoint);
char32_t ToLower(char32_t codePoint);
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);

/// Ordinal order ignoring case: units compared after folding to upper case, so '_' comes after 'A' and 'a'.
int CompareIgnoreCase(std::string_view a, std::string_view b);
inline bool EqualsIgnoreCase(std::string_view a, std::string_view b) { return CompareIgnoreCase(a, b) == 0; }

/// Decodes file content: UTF-8 unless a byte-order mark selects UTF-8, UTF-16 or UTF-32, which is dropped. Invalid
/// bytes become U+FFFD.
std::string Decode(std::string_view bytes);
std::string DecodeUtf8(std::string_view bytes);  ///< Whatever they begin with: a mark stays, as U+FEFF.
/// Leaves out the byte-order mark that some editors write before a text in UTF-8.
std::string_view WithoutUtf8Mark(std::string_view bytes);

/// Lines end at LF, CR LF or CR; an end of line at the very end adds no empty line.
std::vector<Text> SplitLines(std::string_view text);

}  // namespace Engine::Unicode
