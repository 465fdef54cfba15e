#pragma once

#include "engine/core/value.h"

/// What values turn into where a number, a bool or a text is asked for. None gives zero, false, or absent text; a text is
/// read; a kind that doesn't convert is an `InvalidCastException`.
namespace Lumora::Corla::Convert {

bool ToBool(const Engine::Value& value);
/// Converts a value to an integer of 8 to 64 bits. It rounds to the nearest integer, and halves to the even neighbour.
/// Throws `OverflowException` for a number outside the range.
template <class T>
T ToInteger(const Engine::Value& value);
double ToDouble(const Engine::Value& value);
float ToFloat(const Engine::Value& value);  ///< Infinity beyond the range.
Engine::Decimal ToDecimal(const Engine::Value& value);
[[noreturn]] void Refuse(const Engine::Value& value, std::string_view target);  ///< "A list doesn't convert to a bool."
char16_t ToChar(const Engine::Value& value);      ///< Converts a character's code, or a text of one character.
Engine::Text ToText(const Engine::Value& value);  ///< Lists and dictionaries have none.

}  // namespace Lumora::Corla::Convert
