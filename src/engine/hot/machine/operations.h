/*
 * Does the arithmetic, comparisons and conversions of instructions. `Binary` and `Unary` fetch
 * operands through the nodes they are given and hand the plain values to an `Apply`, which either
 * sets the result or gives false through `cpu.Fail`. Division by a constant goes another way:
 * `Divisor::Of` works out its numbers beforehand, and `ByConstant` takes them from the code and
 * multiplies. The heads pack op, kind and variant into the shape.
 */
#pragma once

#include <cmath>
#include <limits>

#include "engine/hot/machine/operands.h"

/// The nodes that calculate. `T` is signed only where the sign matters.
namespace Engine::Hot::Threaded {

template <Op op, class T, bool isChecked = false>
struct Operation {
  using Type = Held<T>;
  static constexpr Shape kHead = Head(op, kKindOf<T>, isChecked);

  HOT_INLINE static bool Apply(Cpu& cpu, T a, T b, Type& result) {
    if constexpr (isChecked) {
      T exact;
      // Whatever isn't an addition or a subtraction is multiplied here, so only these three
      // operations can be checked.
      const bool overflows = op == Op::Add        ? __builtin_add_overflow(a, b, &exact)
                             : op == Op::Subtract ? __builtin_sub_overflow(a, b, &exact)
                                                  : __builtin_mul_overflow(a, b, &exact);
      result = exact;
      return !overflows || cpu.Fail<Stop::Overflow>();
    } else {
      if constexpr (std::is_integral_v<T> && (op == Op::Divide || op == Op::Remainder)) {
        if (b == 0) [[unlikely]]
          return cpu.Fail<Stop::DivideByZero>();
        // The lowest number has no positive counterpart: -2147483648 / -1 would be 2147483648,
        // which C++ leaves undefined for `int32_t`. The remainder stops in the same way.
        if (std::is_signed_v<T> && b == T(-1) && a == std::numeric_limits<T>::min()) return cpu.Fail<Stop::Overflow>();
      }
      result = Calculate(a, b);
      return true;
    }
  }

  // Shift counts are cut to the width of `T`, so shifting 32 bits by 33 shifts by 33 & 31 = 1. For
  // floating point, everything after division is taken as a remainder.
  HOT_INLINE static T Calculate(T a, T b) {
    if constexpr (op == Op::Add) return a + b;
    else if constexpr (op == Op::Subtract) return a - b;
    else if constexpr (op == Op::Multiply) return a * b;
    else if constexpr (op == Op::Divide) return a / b;
    else if constexpr (std::is_floating_point_v<T>) return std::fmod(a, b);
    else if constexpr (op == Op::Remainder) return a % b;
    else if constexpr (op == Op::And) return a & b;
    else if constexpr (op == Op::Or) return a | b;
    else if constexpr (op == Op::Xor) return a ^ b;
    else if constexpr (op == Op::ShiftLeft) return a << (b & (8 * sizeof(T) - 1));
    else return a >> (b & (8 * sizeof(T) - 1));
  }
};

template <class T, Op... ops>
constexpr List<Operation<ops, T>...> kOperations;

constexpr Shape TestHead(Cil::Relation relation, Kind kind, bool isUnordered) {
  // Each relation gets two neighbouring numbers: relation 3 is 6 when ordered and 7 when
  // unordered.
  return Head(Op::Compare, kind, 2 * static_cast<int>(relation) + isUnordered);
}

template <Cil::Relation relation, class T, bool isUnordered = false>
struct Test {
  using Type = uint32_t;
  static constexpr Shape kHead = TestHead(relation, kKindOf<T>, isUnordered);

  HOT_INLINE static bool Apply(Cpu&, T a, T b, Type& result) {
    using enum Cil::Relation;
    // Unordered tests are true when an operand is NaN. Negating the opposite test does that, as
    // each ordered comparison with NaN is false: `1 < NaN` is false, but `!(1 >= NaN)` is true.
    if constexpr (relation == Equal) result = isUnordered ? !(a < b || a > b) : a == b;
    else if constexpr (relation == NotEqual) result = isUnordered ? a != b : a < b || a > b;
    else if constexpr (relation == Less) result = isUnordered ? !(a >= b) : a < b;
    else if constexpr (relation == LessOrEqual) result = isUnordered ? !(a > b) : a <= b;
    else if constexpr (relation == Greater) result = isUnordered ? !(a <= b) : a > b;
    else result = isUnordered ? !(a < b) : a >= b;
    return true;
  }
};

/// Applies an `Operation` or a `Test` to two operands.
template <class What, class A, class B>
struct Binary {
  using Type = What::Type;
  static constexpr Shape kShape = ShapeOf<A, B>(What::kHead);
  HOT_INLINE static bool Get(Cpu& cpu, Type& result) {
    typename A::Type a;
    typename B::Type b;
    // `&&` fixes the order of the operands and stops at the first that fails, so `Apply` never
    // sees an unset value.
    return A::Get(cpu, a) && B::Get(cpu, b) && What::Apply(cpu, a, b, result);
  }
};

template <Op op, class A, class B>
using Calculated = Binary<Operation<op, typename A::Type>, A, B>;

/// Divides by a constant of at least 2 with a multiplication (Granlund and Montgomery, 1994).
template <class T>
struct [[gnu::packed]] Divisor {
  uint64_t factor;
  T value;
  uint8_t shift;

  static Divisor Of(T value) {
    // Rounds the logarithm up. For a signed 7 that is 3, the scale is 31 + 3 = 34, and the factor
    // is 17179869184 / 7 rounded down plus 1, or 2454267027.
    const int bits = std::bit_width(static_cast<uint64_t>(value) - 1);
    const int scale = std::is_unsigned_v<T> ? 64 : std::numeric_limits<T>::digits + bits;
    return {static_cast<uint64_t>((__uint128_t{1} << scale) / value + 1), value, static_cast<uint8_t>(scale % 64)};
  }

  // With that factor, -15 gives -36814005405, the shift by 34 rounds down to -3, and adding 1 for
  // a negative `a` makes it -2, rounded toward zero. A signed 64-bit factor has its top bit set
  // and so reads as 2^64 too small; adding `a` to the high half makes up for it.
  HOT_INLINE T Quotient(T a) const {
    if constexpr (std::is_unsigned_v<T>) return __uint128_t{factor} * a >> 64;
    else if constexpr (sizeof(T) == 4) return (static_cast<int64_t>(factor * a) >> shift) + (a < 0);
    else return (static_cast<T>((__int128_t{static_cast<T>(factor)} * a >> 64) + a) >> shift) + (a < 0);
  }
};

template <Op op, class T>
struct Division {
  template <class A>
  struct ByConstant {
    using Type = Held<T>;
    static constexpr Shape kShape = ShapeOf<A>(Head(Tag::ByConstant, kKindOf<T>, op == Op::Remainder));
    HOT_INLINE static bool Get(Cpu& cpu, Type& result) {
      Type a;
      if (!A::Get(cpu, a)) return false;
      // Braces guarantee that the three are taken from left to right, as factor, value and shift.
      const Divisor<T> divisor{cpu.Take<uint64_t>(), cpu.Take<T>(), cpu.Take<uint8_t>()};
      result = divisor.Quotient(a);
      // For -15 and 7 this is -15 - (-2 * 7) = -1, with the sign of the dividend.
      if constexpr (op == Op::Remainder) result = a - result * divisor.value;
      return true;
    }
  };
};

/// Applies an operation or a conversion to one operand.
template <class What, class A>
struct Unary {
  using Type = What::Type;
  static constexpr Shape kShape = ShapeOf<A>(What::kHead);
  HOT_INLINE static bool Get(Cpu& cpu, Type& result) {
    typename A::Type a;
    return A::Get(cpu, a) && What::Apply(cpu, a, result);
  }
};

template <Op op, class T>
struct Function {
  using Type = T;
  static constexpr Shape kHead = Head(op, kKindOf<T>);

  HOT_INLINE static bool Apply([[maybe_unused]] Cpu& cpu, T a, T& result) {
    // An op that isn't named here is the test for a finite number: it passes the value on, and
    // stops at infinity or NaN.
    if constexpr (op == Op::Negate) result = -a;
    else if constexpr (op == Op::Not) result = ~a;
    else if constexpr (op == Op::SquareRoot) result = __builtin_elementwise_sqrt(a);
    else if constexpr (op == Op::Absolute) result = std::fabs(a);
    else if constexpr (op == Op::Floor) result = std::floor(a);
    else if (std::isfinite(a)) result = a;
    else return cpu.Fail<Stop::NotFinite>();
    return true;
  }
};

constexpr Shape ConversionHead(Kind from, Kind to, bool isChecked) {
  return Head(Op::Convert, to, 2 * static_cast<int>(from) + isChecked);
}

template <class From, class To, class IsChecked = std::false_type>
struct Conversion {
  using Type = Held<To>;
  static constexpr Shape kHead = ConversionHead(kKindOf<From>, kKindOf<To>, IsChecked::value);

  HOT_INLINE static bool Apply([[maybe_unused]] Cpu& cpu, From a, Type& result) {
    if constexpr (IsChecked::value) {
      if (!Fits(a)) [[unlikely]]
        return cpu.Fail<Stop::Overflow>();
    }
    // Integers keep their low bits: 300 becomes 44 as a `uint8_t`. Floating point goes to
    // `uint32_t` through 64 bits, since 3000000000 doesn't fit in `int32_t`, and to `uint64_t`
    // directly where it fits, otherwise through `int64_t`, so -1.0 gives 2^64 - 1.
    if constexpr (std::is_integral_v<From> || std::is_floating_point_v<To>) result = static_cast<To>(a);
    else if constexpr (std::is_same_v<To, uint64_t>) result = a >= 0 && a < 0x1p64 ? To(a) : Truncated<int64_t>(a);
    else if constexpr (sizeof(To) == 8 || std::is_same_v<To, uint32_t>) result = Truncated<int64_t>(a);
    else result = static_cast<To>(Truncated<int32_t>(a));
    return true;
  }

 private:
  // The fraction is dropped first, so -128.9 fits in an `int8_t`. The upper bound is built as (127
  // / 2 + 1) * 2 = 128, a power of two that floating point holds exactly, unlike the highest
  // `int32_t` in a `float`. NaN fails both comparisons.
  HOT_INLINE static bool Fits(From a) {
    using Limits = std::numeric_limits<To>;
    if constexpr (std::is_integral_v<From>) return std::in_range<To>(a);
    else return std::trunc(a) >= From(Limits::min()) && a < From(Limits::max() / 2 + 1) * 2;
  }

  /// What doesn't fit gives the lowest number, as on the processors that programs are written for.
  template <class Whole>
  HOT_INLINE static Whole Truncated(From a) {
    constexpr Whole kLowest = std::numeric_limits<Whole>::min();
    // The lowest number itself also falls through, and gets the right result that way. So does
    // NaN, for which the comparison is false.
    if (std::fabs(a) < -From(kLowest)) [[likely]]
      return static_cast<Whole>(a);
    return kLowest;
  }
};

}  // namespace Engine::Hot::Threaded
