/*
 * Checks a decimal number that keeps its digits and the place of its point, so that 2.50 is
 * written as 2.50 and still equals 2.5. The cases go from text, doubles and integers into a
 * Decimal and back, with most weight on the largest value, the smallest step and the rounding
 * between them.
 */
#include "engine/core/decimal.h"

#include <cmath>

#include <gtest/gtest.h>

#include "engine/core/exception.h"

namespace Engine {
namespace {

TEST(Decimal, KeepsTheDigitsItWasMadeWith) {
  // At most 28 decimals are kept, and fewer if the digits would pass the largest value.
  // 7.92281625142643375935439503359 rounded to 28 decimals would end in 50336, one too many, so it
  // keeps 27 and ends in 5034.
  const std::pair<const char*, const char*> cases[] = {
      {"2.50", "2.50"},
      {" -1,234.5 ", "-1234.5"},
      {"0.10", "0.10"},
      {"-0", "0"},
      {"1.5e3", "1500"},
      {"25E-3", "0.025"},
      {"79228162514264337593543950335", "79228162514264337593543950335"},
      {"0.0000000000000000000000000001", "0.0000000000000000000000000001"},
      {"0.00000000000000000000000000005", "0.0000000000000000000000000000"},  // halves to the even neighbour
      {"0.000000000000000000000000000051", "0.0000000000000000000000000001"},
      {"1.23456789012345678901234567895", "1.2345678901234567890123456790"},
      {"7.92281625142643375935439503359", "7.922816251426433759354395034"},
      {"1e-1000000000", "0.0000000000000000000000000000"},
      {"0e1000000000", "0"},
  };
  for (const auto& [text, kept] : cases) EXPECT_EQ(Decimal::Parse(text).ToText(), kept) << text;
}

TEST(Decimal, RefusesWhatItCannotHold) {
  for (const char* text : {"", "-", "1..2", "a"}) EXPECT_THROW(Decimal::Parse(text), FormatException) << text;
  // The first is one more than the largest value.
  for (const char* text : {"79228162514264337593543950336", "1e29", "-1e1000000000"}) {
    EXPECT_THROW(Decimal::Parse(text), OverflowException) << text;
  }
  EXPECT_THROW(Decimal::FromDouble(1e30), OverflowException);
  EXPECT_THROW(Decimal::FromDouble(NAN), OverflowException);
}

TEST(Decimal, MeetsTheOtherNumbers) {
  // The sum is 0.30000000000000004 as a double, and that tail has to go on the way in.
  EXPECT_EQ(Decimal::FromDouble(0.1 + 0.2), Decimal::Parse("0.3"));
  EXPECT_EQ(Decimal::FromDouble(-2.5e20).ToText(), "-250000000000000000000");
  EXPECT_EQ(Decimal(INT64_MIN).ToText(), "-9223372036854775808");
  EXPECT_EQ(Decimal::FromUnsigned(UINT64_MAX).ToText(), "18446744073709551615");
  EXPECT_EQ(Decimal::Parse("-2.50").ToDouble(), -2.5);
  EXPECT_EQ(Decimal::Parse("0.1").ToDouble(), 0.1);
}

TEST(Decimal, EqualityLooksAtTheValue) {
  EXPECT_EQ(Decimal::Parse("2.5"), Decimal::Parse("2.50"));
  EXPECT_EQ(Decimal::Parse("-0.0"), Decimal());
  EXPECT_NE(Decimal::Parse("2.5"), Decimal::Parse("-2.5"));
  // The digits are the same and only the point differs, so comparing digits alone wouldn't do.
  EXPECT_NE(Decimal::Parse("2.5"), Decimal(25));
}

}  // namespace
}  // namespace Engine
