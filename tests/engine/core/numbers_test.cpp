/*
 * Checks how numbers are turned into text and back, and how doubles are brought into integer
 * types. Writing has a short general form, a form that reads back to the same value and one with
 * fixed decimals. Reading comes in Try functions, which return nothing on failure, and Parse
 * functions, which throw. Besides the tables of cases, a run over random numbers compares the
 * writer with the standard library.
 */
#include "engine/core/numbers.h"

#include <bit>
#include <charconv>
#include <cmath>
#include <limits>
#include <random>

#include <gtest/gtest.h>

#include "engine/core/exception.h"

namespace Engine {
namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(Numbers, TheGeneralFormHasFifteenDigitsOrSeven) {
  // The exponent form starts below 0.0001 and at 1E+15, judged after rounding: 999999999999999.9
  // has sixteen digits, rounds up and so becomes 1E+15. The minus of a negative zero is dropped.
  const std::pair<double, const char*> cases[] = {
      {0, "0"},
      {-0.0, "0"},
      {2, "2"},
      {0.1, "0.1"},
      {-1234.5, "-1234.5"},
      {0.1 + 0.2, "0.3"},
      {1.0 / 3, "0.333333333333333"},
      {0.0001, "0.0001"},
      {0.00001, "1E-05"},
      {0.0000123, "1.23E-05"},
      {999999999999999, "999999999999999"},
      {1e15, "1E+15"},
      {999999999999999.9, "1E+15"},
      {-1.5e300, "-1.5E+300"},
      {NAN, "NaN"},
      {-kInfinity, "-Infinity"},
  };
  for (const auto& [value, text] : cases) EXPECT_EQ(Numbers::General(value), text);
  EXPECT_EQ(Numbers::General(1.0f / 3), "0.3333333");
  EXPECT_EQ(Numbers::General(1e7f), "1E+07");
  // Three digits can't fill the four places before the point, so the exponent form is used.
  EXPECT_EQ(Numbers::General(1234.5, 3), "1.23E+03");
}

TEST(Numbers, RoundTripTakesMoreDigitsOnlyWhenNeeded) {
  // Fifteen digits are taken if they read back to the same value, and seventeen if not. That is
  // why 0.1 stays short and 0.1 + 0.2 shows its tail. Negative zero keeps its sign here, unlike in
  // the general form.
  const std::pair<double, const char*> doubles[] = {
      {1, "1"},
      {-0.0, "-0"},
      {0.1, "0.1"},
      {0.1 + 0.2, "0.30000000000000004"},
      {1.1234567890123457, "1.1234567890123457"},
      {5e-324, "4.94065645841247E-324"},
      {1.7976931348623157e308, "1.7976931348623157E+308"},
      {1e15, "1E+15"},
      {1234567890123456, "1234567890123456"},  // needs 17 digits, so it may have 17 before the point
      {100.25, "100.25"},
  };
  for (const auto& [value, text] : doubles) EXPECT_EQ(Numbers::RoundTrip(value), text);

  // For floats it is seven digits or nine. 16777216 would be 16777220 with seven, so it takes nine
  // and needs no exponent.
  const std::pair<float, const char*> floats[] = {
      {0.1f, "0.1"},
      {1e-5f, "1E-05"},
      {16777216, "16777216"},
      {1.0f / 3, "0.333333343"},
      {3.4028235e38f, "3.40282347E+38"},
  };
  for (const auto& [value, text] : floats) EXPECT_EQ(Numbers::RoundTrip(value), text);
}

TEST(Numbers, TruncatesWhateverItGets) {
  // A plain cast is undefined for values out of range, so these go to the nearer end, and NaN to
  // 0.
  const std::pair<double, int32_t> cases[] = {
      {2.9, 2}, {-2.9, -2}, {3e9, INT32_MAX}, {-kInfinity, INT32_MIN}, {std::nan(""), 0}};
  for (const auto& [value, whole] : cases) EXPECT_EQ(Numbers::Truncate(value), whole) << value;
}

// The library's exact conversion, with no regard to time.
template <class T>
std::string ExactDigits(T value, int digits) {
  char text[40];
  // The precision counts the digits after the point, hence one less.
  return std::string(text, std::to_chars(text, std::end(text), value, std::chars_format::scientific, digits - 1).ptr);
}

template <class T, class Bits>
void CheckRandomNumbers(int shortDigits, T (*parse)(std::string_view)) {
  // A fixed seed, so that a failure comes again in the next run.
  std::mt19937_64 random(7);
  for (int i = 0; i < 100'000; ++i) {
    // Odd rounds take raw bits, which reach the tiniest and the largest values, and those that
    // aren't finite are skipped. Even rounds take fractions with three or six decimals, for which
    // the short form is often enough.
    const T any = std::bit_cast<T>(static_cast<Bits>(random()));
    const T fraction = static_cast<T>(random() % 10'000'000) / (i % 4 ? 1000 : 1'000'000);
    const T value = i % 2 ? any : fraction;
    if (!std::isfinite(value)) continue;
    const std::string text = Numbers::RoundTrip(value);
    ASSERT_EQ(parse(text), value) << text;

    const std::string brief = ExactDigits(value, shortDigits);
    // The same choice as the writer should make, but by the library's exact digits.
    const std::string exact = parse(brief) == value ? brief : ExactDigits(value, shortDigits + 2);
    // Both texts are read and written alike again, so that only their digits count and not their
    // layout, as in 1E-05 and 1e-05.
    ASSERT_EQ(ExactDigits(std::stold(text), shortDigits + 2), ExactDigits(std::stold(exact), shortDigits + 2));
  }
}

TEST(Numbers, RandomNumbersReadBackFromTheRightDigits) {
  CheckRandomNumbers<double, uint64_t>(15, Numbers::ParseDouble);
  CheckRandomNumbers<float, uint32_t>(7, Numbers::ParseFloat);
}

TEST(Numbers, FixedRoundsHalvesAwayFromZero) {
  // 1.005 is a little less than that as a double and still gives 1.01, so rounding goes by the
  // decimal digits and not by the exact binary value. A result of zero has no minus.
  const std::tuple<double, int, const char*> cases[] = {
      {0.5, 3, "0.500"},      {1, 3, "1.000"},     {0.0625, 3, "0.063"},
      {-0.0625, 3, "-0.063"}, {1.005, 2, "1.01"},  {2.5, 0, "3"},
      {999.96, 1, "1000.0"},  {-0.001, 2, "0.00"}, {1e20, 1, "100000000000000000000.0"},
      {1e-30, 2, "0.00"},     {0, 2, "0.00"},
  };
  for (const auto& [value, decimals, text] : cases) EXPECT_EQ(Numbers::Fixed(value, decimals), text);
}

TEST(Numbers, RealNumbersAreReadLeniently) {
  // Commas are passed over, and a number too large becomes infinity instead of failing. The long
  // fraction is 1e-39, which its exponent brings back to 1, so the range can only be judged with
  // both taken together.
  const std::pair<const char*, double> cases[] = {
      {" 12 ", 12},
      {"+1,234,567.5", 1234567.5},
      {"-.5", -0.5},
      {"5.", 5},
      {"1.5e3", 1500},
      {"1E+2", 100},
      {"007", 7},
      {"1e400", kInfinity},
      {"-1e400", -kInfinity},
      {"1e-400", 0},
      {"0.000000000000000000000000000000000000001e39", 1},
      {"-Infinity", -kInfinity},
  };
  for (const auto& [text, value] : cases) EXPECT_EQ(Numbers::TryDouble(text), value) << text;
  for (const char* text : {"", " ", "-", ".", "1e", "1e+", "1 2", ",1", "1.2.3", "0x10", "inf", "nan", "--1", "1.5f"}) {
    EXPECT_EQ(Numbers::TryDouble(text), std::nullopt) << text;
  }
  EXPECT_THROW(Numbers::ParseDouble("one"), FormatException);
  // Above the largest float, about 3.4e38, though a double would hold it.
  EXPECT_EQ(Numbers::ParseFloat("1e39"), std::numeric_limits<float>::infinity());
}

TEST(Numbers, IntegersKeepToTheirRange) {
  EXPECT_EQ(Numbers::ParseInt32(" -2147483648\n"), INT32_MIN);
  EXPECT_EQ(Numbers::ParseUInt64("18446744073709551615"), UINT64_MAX);
  // The sign alone is no error for an unsigned type, only a value below zero is, and that counts
  // as overflow.
  EXPECT_EQ(Numbers::ParseUInt32("-0"), 0u);
  EXPECT_EQ(Numbers::TryInt64("-9223372036854775808"), INT64_MIN);
  EXPECT_EQ(Numbers::TryInt64("9223372036854775808"), std::nullopt);
  EXPECT_THROW(Numbers::ParseInt32("2147483648"), OverflowException);
  EXPECT_THROW(Numbers::ParseUInt32("-1"), OverflowException);
  EXPECT_THROW(Numbers::ParseUInt64("99999999999999999999"), OverflowException);
  // The last one is too large as well, but the x makes it no number at all, so the whole text has
  // to be looked at before the range is.
  for (const char* text : {"", "-", "+-1", "1.0", "1,000", "1e5", "99999999999999999999x"}) {
    EXPECT_THROW(Numbers::ParseInt64(text), FormatException) << text;
  }
}

TEST(Numbers, BoolsAreWordsInAnyCase) {
  EXPECT_TRUE(Numbers::ParseBool(" TRUE "));
  EXPECT_FALSE(Numbers::ParseBool("False"));
  EXPECT_THROW(Numbers::ParseBool("1"), FormatException);
}

TEST(Numbers, RoundTakesHalvesToTheEvenNeighbour) {
  EXPECT_EQ(Numbers::Round<int32_t>(2.5), 2);
  EXPECT_EQ(Numbers::Round<int32_t>(3.5), 4);
  EXPECT_EQ(Numbers::Round<uint8_t>(255.4), 255);
  // The range is checked after rounding: -0.5 goes to 0 and fits, while 255.5 goes to 256 and
  // doesn't.
  EXPECT_EQ(Numbers::Round<uint8_t>(-0.5), 0);
  EXPECT_EQ(Numbers::Round<int64_t>(-0x1p63), INT64_MIN);
  EXPECT_THROW(Numbers::Round<uint8_t>(255.5), OverflowException);
  // 2 to the 63rd is one more than INT64_MAX, which a double can't hold exactly, so a comparison
  // with that limit turned into a double would let it through.
  EXPECT_THROW(Numbers::Round<int64_t>(0x1p63), OverflowException);
  EXPECT_THROW(Numbers::Round<uint32_t>(-1), OverflowException);
  EXPECT_THROW(Numbers::Round<int32_t>(NAN), OverflowException);
}

}  // namespace
}  // namespace Engine
