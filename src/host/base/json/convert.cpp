/*
 * Turns a reflected value into a bool, number, decimal, text or character. The numeric conversions
 * share one path: none gives zero, a text is parsed, and for the rest `WithNumber` reads the
 * stored number in its own type and hands it to a lambda that converts it. A value without a
 * number behind it ends in `Refuse`, which throws.
 */
#include "host/base/json/convert.h"

#include <utility>

#include "engine/core/numbers.h"
#include "engine/core/unicode.h"

namespace Lumora::Corla::Convert {

using namespace Engine;

void Refuse(const Value& value, std::string_view target) {
  const TypeInfo& type = *value.Type();
  // A container with a key type counts as a dictionary, one without as a list. Callers must deal
  // with none first, since the type is dereferenced here.
  const std::string_view kind = !type.container ? type.FullName() : type.container->key ? "A dictionary" : "A list";
  throw InvalidCastException(fmt::format("{} doesn't convert to {}.", kind, target));
}

namespace {

/// Hands the number behind a value to `use` in its own type. False when there is none.
template <class Use>
bool WithNumber(const Value& value, Use&& use) {
  const void* at = value.Instance();
  auto as = [&]<class T>(std::type_identity<T>) {
    use(*static_cast<const T*>(at));
    return true;
  };
  const TypeInfo* type = value.Type();
  // The kind decides which type the untyped pointer is cast to, so each case must match what is
  // stored. A type with an underlying type is read as that one.
  switch (type->underlying ? type->underlying->kind : type->kind) {
    case TypeKind::Bool: return as(std::type_identity<bool>());
    case TypeKind::Int8: return as(std::type_identity<int8_t>());
    case TypeKind::UInt8: return as(std::type_identity<uint8_t>());
    case TypeKind::Int16: return as(std::type_identity<int16_t>());
    case TypeKind::UInt16: return as(std::type_identity<uint16_t>());
    case TypeKind::Int32: return as(std::type_identity<int32_t>());
    case TypeKind::UInt32: return as(std::type_identity<uint32_t>());
    case TypeKind::Int64: return as(std::type_identity<int64_t>());
    case TypeKind::UInt64: return as(std::type_identity<uint64_t>());
    case TypeKind::Float: return as(std::type_identity<float>());
    case TypeKind::Double: return as(std::type_identity<double>());
    // A decimal arrives as a double, so the lambdas treat it as a floating-point number.
    // `ToDecimal` returns before this to keep the digits.
    case TypeKind::Decimal: use(static_cast<const Decimal*>(at)->ToDouble()); return true;
    default: return false;
  }
}

template <class T>
T Narrow(auto number) {
  // `std::in_range` doesn't accept bool, so true and false pass directly as 1 and 0.
  if constexpr (std::is_same_v<decltype(number), bool>) {
    return number;
  } else {
    // Compares by value across signed and unsigned types. For uint8_t, both 300 and -1 throw,
    // where a bare cast would give 44 and 255.
    if (!std::in_range<T>(number))
      throw OverflowException("Value was either too large or too small for the integer type.");
    return static_cast<T>(number);
  }
}

}  // namespace

bool ToBool(const Value& value) {
  if (value.IsNone()) return false;
  if (value.Type()->kind == TypeKind::Text) return Numbers::ParseBool(value.HeldText());
  bool result = false;
  // Every number except zero is true, so 0.5 is, and NaN too.
  if (!WithNumber(value, [&](auto number) { result = number != 0; })) Refuse(value, "a bool");
  return result;
}

template <class T>
T ToInteger(const Value& value) {
  if (value.IsNone()) return 0;
  const TypeInfo& type = *value.Type();
  if (type.kind == TypeKind::Int64)
    return Narrow<T>(*static_cast<const int64_t*>(value.Instance()));  // what texts hold
  // `WithNumber` has no case for characters, and `std::in_range` refuses char16_t, so the code
  // unit goes on as uint16_t: 'A' gives 65.
  if (type.kind == TypeKind::Char) return Narrow<T>(uint16_t{*static_cast<const char16_t*>(value.Instance())});
  if (type.kind == TypeKind::Text) {
    // Numbers above 9223372036854775807 fit uint64_t but not the int64_t that the other types
    // parse into first.
    if constexpr (std::is_same_v<T, uint64_t>) return Numbers::ParseUInt64(value.HeldText());
    else return Narrow<T>(Numbers::ParseInt64(value.HeldText()));
  }
  T result = 0;
  auto convert = [&](auto number) {
    if constexpr (std::is_floating_point_v<decltype(number)>) result = Numbers::Round<T>(number);
    else result = Narrow<T>(number);
  };
  if (!WithNumber(value, convert)) Refuse(value, "an integer");
  return result;
}

// The template's body is visible in this file only, so an integer type that other files convert to
// needs its instantiation here.
template int8_t ToInteger(const Value&);
template uint8_t ToInteger(const Value&);
template int16_t ToInteger(const Value&);
template uint16_t ToInteger(const Value&);
template int32_t ToInteger(const Value&);
template uint32_t ToInteger(const Value&);
template int64_t ToInteger(const Value&);
template uint64_t ToInteger(const Value&);

double ToDouble(const Value& value) {
  if (value.IsNone()) return 0;
  if (value.Type()->kind == TypeKind::Text) return Numbers::ParseDouble(value.HeldText());
  double result = 0;
  // Integers beyond 2^53 can lose their last digits: 9007199254740993 becomes 9007199254740992.
  if (!WithNumber(value, [&](auto number) { result = static_cast<double>(number); })) Refuse(value, "a number");
  return result;
}

float ToFloat(const Value& value) {
  if (value.IsNone()) return 0;
  if (value.Type()->kind == TypeKind::Text) return Numbers::ParseFloat(value.HeldText());
  float result = 0;
  // Straight from the value's own type: by way of a double, large integers would be rounded twice.
  if (!WithNumber(value, [&](auto number) { result = static_cast<float>(number); })) Refuse(value, "a number");
  return result;
}

Decimal ToDecimal(const Value& value) {
  if (value.IsNone()) return {};
  const TypeInfo& type = *value.Type();
  if (type.kind == TypeKind::Decimal) return value.As<Decimal>();
  if (type.kind == TypeKind::Text) return Decimal::Parse(value.HeldText());
  Decimal result;
  auto convert = [&](auto number) {
    if constexpr (std::is_floating_point_v<decltype(number)>) result = Decimal::FromDouble(number);
    else if constexpr (std::is_same_v<decltype(number), uint64_t>) result = Decimal::FromUnsigned(number);
    else result = Decimal(static_cast<int64_t>(number));
  };
  if (!WithNumber(value, convert)) Refuse(value, "a decimal number");
  return result;
}

Text ToText(const Value& value) {
  // None has no type to look at, so it must skip the container check.
  if (!value.IsNone() && value.Type()->container) Refuse(value, "a text");
  return value.ToText();
}

char16_t ToChar(const Value& value) {
  if (value.IsNone()) return 0;
  const TypeInfo& type = *value.Type();
  if (type.kind == TypeKind::Char) return value.As<char16_t>();
  if (type.kind == TypeKind::Text) {
    std::u16string units = Unicode::ToUtf16(value.HeldText());
    // Counts UTF-16 units, so an emoji outside the basic plane has two and is refused, as is an
    // empty text.
    if (units.size() != 1) throw FormatException("String must be exactly one character long.");
    return units[0];
  }
  // Relies on `TypeKind` keeping the integer kinds in one run from Int8 to UInt64. A code above
  // 65535 or below 0 then overflows in `ToInteger`.
  if (type.kind < TypeKind::Int8 || type.kind > TypeKind::UInt64) Refuse(value, "a character");
  return static_cast<char16_t>(ToInteger<uint16_t>(value));
}

}  // namespace Lumora::Corla::Convert
