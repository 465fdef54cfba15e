#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// Numbers as text and back, by rules of our own: stored files and peers depend on them, and the C locale has no say.
namespace Engine::Numbers {

/// The general form with at most `digits` significant digits: "0.1", "100", "1E+15", "1E-05". Scientific when there are
/// more integer digits than that or the magnitude is below 0.0001. "NaN", "Infinity", "-Infinity".
std::string General(double value, int digits = 15);
std::string General(float value);  ///< 7 digits.
/// The same form with enough digits to read back the exact number: 15 or else 17 for a double, 7 or else 9 for a float.
std::string RoundTrip(double value);
std::string RoundTrip(float value);
/// These write to `out`, which must have room for this many bytes, and return the end of the text.
constexpr size_t kRoundTripRoom = 48;
char* WriteRoundTrip(char* out, double value);
char* WriteRoundTrip(char* out, float value);
/// Writes to `out`, which must have room for 20 bytes, and returns the end of the text.
char* WriteInteger(char* out, uint64_t number);
/// The number with this many decimals, as C# writes it for "F3": "0.500". Halves are rounded away from zero.
std::string Fixed(double value, int decimals);

/// These read a number with a sign, decimal digits and white space around them. They throw `FormatException` or
/// `OverflowException`.
int32_t ParseInt32(std::string_view text);
int64_t ParseInt64(std::string_view text);
uint32_t ParseUInt32(std::string_view text);
uint64_t ParseUInt64(std::string_view text);
/// These also read "," between groups of digits, a fraction after "." and an exponent.
double ParseDouble(std::string_view text);
float ParseFloat(std::string_view text);
bool ParseBool(std::string_view text);  ///< "true" and "false" in any letter case, white space around them.

std::optional<int64_t> TryInt64(std::string_view text);
std::optional<double> TryDouble(std::string_view text);

/// Rounds to the nearest integer, and halves to the even neighbour. Throws `OverflowException` outside the range of `T`
/// and for NaN.
template <class T>
T Round(double value);
/// Rounds toward zero. A number outside of the range gives the nearest end of it, and NaN gives 0.
int32_t Truncate(double value);

}  // namespace Engine::Numbers
