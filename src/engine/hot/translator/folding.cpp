#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

#include "engine/hot/translator/steps.h"

namespace Engine::Hot::Translation {
namespace {

using Folded = std::optional<uint64_t>;

template <class T>
T As(const Operand& constant) {
  T value;
  std::memcpy(&value, &constant.bits, sizeof value);
  return value;
}

template <class T>
uint64_t BitsOf(T value) {
  const std::conditional_t<sizeof(T) < sizeof(int32_t), int32_t, T> wide = value;
  uint64_t bits = 0;
  std::memcpy(&bits, &wide, sizeof wide);
  return bits;
}

/// Calls `work` with a zero of the kind's type.
template <class Work>
Folded WithType(Kind kind, const Work& work) {
  switch (kind) {
    case Kind::Int8: return work(int8_t());
    case Kind::UInt8: return work(uint8_t());
    case Kind::Int16: return work(int16_t());
    case Kind::UInt16: return work(uint16_t());
    case Kind::Int32: return work(int32_t());
    case Kind::UInt32: return work(uint32_t());
    case Kind::Int64: return work(int64_t());
    case Kind::Float: return work(float());
    case Kind::Double: return work(double());
    default: return work(uint64_t());
  }
}

template <class T>
bool Holds(const Step& step, T a, T b) {
  if (a != a || b != b) return step.isUnordered;
  const bool answers[] = {a == b, a != b, (a < b), a <= b, (a > b), a >= b};
  return answers[static_cast<int>(step.relation)];
}

template <std::floating_point T>
Folded Calculate(const Step& step, T a, T b) {
  switch (step.op) {
    case Op::Add: return BitsOf(a + b);
    case Op::Subtract: return BitsOf(a - b);
    case Op::Multiply: return BitsOf(a * b);
    case Op::Divide: return b == 0 ? Folded() : BitsOf(a / b);
    case Op::Negate: return BitsOf(-a);
    case Op::SquareRoot: return BitsOf(std::sqrt(a));
    default: return {};
  }
}

template <std::integral T>
Folded Calculate(const Step& step, T a, T b) {
  T result;
  auto unless = [&](bool overflows) { return overflows && step.isChecked ? Folded() : BitsOf(result); };
  const int shift = step.b.bits % (8 * sizeof(T));
  switch (step.op) {
    case Op::Add: return unless(__builtin_add_overflow(a, b, &result));
    case Op::Subtract: return unless(__builtin_sub_overflow(a, b, &result));
    case Op::Multiply: return unless(__builtin_mul_overflow(a, b, &result));
    case Op::Negate: return unless(__builtin_sub_overflow(T(), a, &result));
    case Op::Divide: return b > 0 ? BitsOf<T>(a / b) : Folded();
    case Op::Remainder: return b > 0 ? BitsOf<T>(a % b) : Folded();
    case Op::And: return BitsOf<T>(a & b);
    case Op::Or: return BitsOf<T>(a | b);
    case Op::Xor: return BitsOf<T>(a ^ b);
    case Op::Not: return BitsOf<T>(~a);
    case Op::ShiftLeft: return BitsOf<T>(static_cast<uint64_t>(a) << shift);
    case Op::ShiftRight: return BitsOf<T>(a >> shift);
    default: return {};
  }
}

template <class To, class From>
Folded Converted(From value, bool isChecked) {
  if constexpr (std::integral<To> && std::floating_point<From>) {
    // What becomes of the others is for the machine to say.
    if (!(std::abs(value) < 1e9 && std::in_range<To>(static_cast<int64_t>(value)))) return {};
  } else if constexpr (std::integral<To>) {
    if (isChecked && !std::in_range<To>(value)) return {};
  }
  return BitsOf(static_cast<To>(value));
}

void PutConstantLast(Step& step) {
  using enum Cil::Relation;
  constexpr Cil::Relation kMirrored[] = {Equal, NotEqual, Greater, GreaterOrEqual, Less, LessOrEqual};
  switch (step.op) {
    case Op::Compare:
    case Op::JumpIf: step.relation = kMirrored[static_cast<int>(step.relation)]; [[fallthrough]];
    case Op::Add:
    case Op::Multiply:
    case Op::And:
    case Op::Or:
    case Op::Xor: std::swap(step.a, step.b); break;
    default: break;
  }
}

bool LeavesAsItIs(Op op, uint64_t bits) {
  if (op == Op::Multiply || op == Op::Divide) return bits == 1;
  return bits == 0 && (op == Op::Add || op == Op::Subtract || (op >= Op::Or && op <= Op::ShiftRight));
}

void ReduceIntegers(Step& step) {
  const uint64_t bits = step.b.bits;
  if (LeavesAsItIs(step.op, bits)) {
    step = {.op = Op::Move, .kind = Widened(step.kind), .result = step.result, .a = step.a, .site = step.site};
  } else if (!IsSigned(step.kind) && std::has_single_bit(bits) && step.op == Op::Divide) {
    step.op = Op::ShiftRight;
    step.b.bits = std::countr_zero(bits);
  } else if (!IsSigned(step.kind) && std::has_single_bit(bits) && step.op == Op::Remainder) {
    step.op = Op::And;
    step.kind = Widened(step.kind);
    step.b.bits = bits - 1;
  }
}

/// By a power of two, the one division that a multiplication does to the last bit.
template <class T>
void ReduceDivision(Step& step) {
  int exponent;
  const T divisor = As<T>(step.b);
  if (std::frexp(divisor, &exponent) != T(0.5) || !std::isnormal(1 / divisor)) return;
  step.op = Op::Multiply;
  step.b.bits = BitsOf(1 / divisor);
}

}  // namespace

Folded Fold(const Step& step) {
  const bool compares = step.op == Op::Compare || step.op == Op::JumpIf;
  if (compares && step.a == step.b && !IsReal(step.kind)) return Holds(step, 0, 0);
  if (!step.a.IsConstant() || step.b.IsRegister() || step.op < Op::Add || step.op > Op::JumpIf) return {};
  return WithType(step.kind, [&]<class T>(T) -> Folded {
    if (step.op == Op::Convert)
      return WithType(step.from, [&]<class From>(From) { return Converted<T>(As<From>(step.a), step.isChecked); });
    if (step.op >= Op::Compare) return Holds(step, As<T>(step.a), As<T>(step.b));
    return Calculate(step, As<T>(step.a), As<T>(step.b));
  });
}

void Reduce(Step& step) {
  if (step.a.IsConstant() && step.b.IsRegister()) PutConstantLast(step);
  if (!step.b.IsConstant() || step.op < Op::Add || step.op > Op::ShiftRight) return;
  if (IsInteger(step.kind)) ReduceIntegers(step);
  else if (step.op == Op::Divide) step.kind == Kind::Float ? ReduceDivision<float>(step) : ReduceDivision<double>(step);
}

}  // namespace Engine::Hot::Translation
