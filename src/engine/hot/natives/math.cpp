#include <bit>
#include <cmath>

#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

template <class T, T (*Function)(T)>
constexpr NativeBody kUnary = Leaf<Function>;
template <class T, T (*Function)(T, T)>
constexpr NativeBody kBinary = Leaf<Function>;

/// Unlike `std::pow` it knows no power of one with an exponent that is no number.
template <class T>
T Power(T base, T exponent) {
  return std::isnan(exponent) ? exponent : std::pow(base, exponent);
}

template <class T>
Natives MathOf(std::string_view className) {
  return Natives(
      className,
      {{"Sqrt", kUnary<T, std::sqrt>},      {"Cbrt", kUnary<T, std::cbrt>},
       {"Pow", kBinary<T, Power<T>>},       {"Exp", kUnary<T, std::exp>},
       {"Log", kUnary<T, std::log>},        {"Log10", kUnary<T, std::log10>},
       {"Sin", kUnary<T, std::sin>},        {"Cos", kUnary<T, std::cos>},
       {"Tan", kUnary<T, std::tan>},        {"Asin", kUnary<T, std::asin>},
       {"Acos", kUnary<T, std::acos>},      {"Atan", kUnary<T, std::atan>},
       {"Sinh", kUnary<T, std::sinh>},      {"Cosh", kUnary<T, std::cosh>},
       {"Tanh", kUnary<T, std::tanh>},      {"Asinh", kUnary<T, std::asinh>},
       {"Acosh", kUnary<T, std::acosh>},    {"Atanh", kUnary<T, std::atanh>},
       {"Atan2", kBinary<T, std::atan2>},   {"IEEERemainder", kBinary<T, std::remainder>},
       {"Abs", kUnary<T, std::fabs>},       {"Floor", kUnary<T, std::floor>},
       {"Truncate", kUnary<T, std::trunc>}, {"Round", kUnary<T, std::rint>},
       {"RoundAway", kUnary<T, std::round>}});
}

const Natives doubles = MathOf<double>("System.Math");
const Natives floats = MathOf<float>("System.MathF");

template <class To, class From>
To SameBits(From value) {
  return std::bit_cast<To>(value);
}

const Natives bits("System.BitConverter", {{"DoubleToInt64Bits", Native<SameBits<int64_t, double>>},
                                           {"Int64BitsToDouble", Native<SameBits<double, int64_t>>},
                                           {"SingleToInt32Bits", Native<SameBits<int32_t, float>>},
                                           {"Int32BitsToSingle", Native<SameBits<float, int32_t>>}});

constexpr NativeBody kUnchanged = Native<SameBits<int64_t, int64_t>>;
const Natives pointers("System.IntPtr", {{"FromBits", kUnchanged}, {"ToBits", kUnchanged}});
const Natives unsignedPointers("System.UIntPtr", {{"FromBits", kUnchanged}, {"ToBits", kUnchanged}});

}  // namespace
}  // namespace Engine::Hot
