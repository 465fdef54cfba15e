#include <algorithm>
#include <bit>
#include <vector>

#include "engine/hot/errors.h"
#include "engine/hot/natives/natives.h"

/// The arithmetic under `BigInteger`: unsigned numbers as arrays of 64-bit limbs, the lowest first and the highest not 0.
namespace Engine::Hot {
namespace {

using Limb = uint64_t;
using uint128_t = unsigned __int128;
using Limbs = std::span<const Limb>;
using Room = std::span<Limb>;

/// A native can't be aborted, so none may take long. These are over a million decimal digits.
constexpr size_t kMostLimbs = 1 << 16;
/// Below this many limbs, splitting a product costs more than it saves.
constexpr size_t kSplitsFrom = 32;

Limbs Trimmed(Limbs limbs) {
  while (!limbs.empty() && limbs.back() == 0) limbs = limbs.first(limbs.size() - 1);
  return limbs;
}

Limbs Of(ArrayObject* array) { return Trimmed(array->Items<Limb>()); }

/// Zeroed limbs to work in. A native has one at a time; the memory is kept for the next.
Room Workspace(size_t size) {
  if (size > 2 * kMostLimbs + 2) throw OverflowException("The number is too large.");
  thread_local std::vector<Limb> limbs;
  limbs.assign(size, 0);
  return limbs;
}

ArrayObject* Store(Thread& thread, ArrayObject* like, Limbs limbs) {
  limbs = Trimmed(limbs);
  if (limbs.size() > kMostLimbs) throw OverflowException("The number is too large.");
  ArrayObject* array = thread.runtime.heap->NewArray(*like->type, std::ssize(limbs));
  std::ranges::copy(limbs, array->Data<Limb>());
  return array;
}

/// `to` is at least as long as `limbs`. What it can't hold is lost.
void AddTo(Room to, Limbs limbs) {
  unsigned long long carry = 0;
  size_t i = 0;
  for (; i < limbs.size(); ++i) to[i] = __builtin_addcll(to[i], limbs[i], carry, &carry);
  for (; carry && i < to.size(); ++i) carry = ++to[i] == 0;
}

void TakeFrom(Room from, Limbs limbs) {
  unsigned long long borrow = 0;
  size_t i = 0;
  for (; i < limbs.size(); ++i) from[i] = __builtin_subcll(from[i], limbs[i], borrow, &borrow);
  for (; borrow && i < from.size(); ++i) borrow = from[i]-- == 0;
}

std::vector<Limb> Sum(Limbs a, Limbs b) {
  std::vector<Limb> sum(std::max(a.size(), b.size()) + 1);
  std::ranges::copy(a, sum.begin());
  AddTo(sum, b);
  return sum;
}

void MultiplyPlainly(Room product, Limbs a, Limbs b) {
  for (size_t j = 0; j < b.size(); ++j) {
    uint128_t carry = 0;
    for (size_t i = 0; i < a.size(); ++i, carry >>= 64) {
      carry += uint128_t{a[i]} * b[j] + product[i + j];
      product[i + j] = static_cast<Limb>(carry);
    }
    product[a.size() + j] = static_cast<Limb>(carry);
  }
}

/// By Karatsuba's method. `product` is zero, and as long as both together.
void MultiplyInto(Room product, Limbs a, Limbs b) {
  if (a.size() < b.size()) std::swap(a, b);
  if (b.size() < kSplitsFrom) return MultiplyPlainly(product, a, b);
  const size_t cut = a.size() / 2;
  const Limbs aLow = a.first(cut), aHigh = a.subspan(cut);
  std::vector<Limb> middle;
  if (b.size() <= cut) {
    MultiplyInto(product.first(cut + b.size()), aLow, b);
    middle.resize(aHigh.size() + b.size());
    MultiplyInto(middle, aHigh, b);
  } else {
    const Room low = product.first(2 * cut), high = product.subspan(2 * cut);
    MultiplyInto(low, aLow, b.first(cut));
    MultiplyInto(high, aHigh, b.subspan(cut));
    const std::vector<Limb> aSum = Sum(aLow, aHigh), bSum = Sum(b.first(cut), b.subspan(cut));
    middle.resize(aSum.size() + bSum.size());
    MultiplyInto(middle, aSum, bSum);
    TakeFrom(middle, Trimmed(low));
    TakeFrom(middle, Trimmed(high));
  }
  AddTo(product.subspan(cut), Trimmed(middle));
}

/// Shifts by fewer bits than a limb has, and returns the bits that leave at the top.
Limb ShiftUp(Room to, Limbs limbs, int bits) {
  Limb carry = 0;
  for (size_t i = 0; i < limbs.size(); ++i) {
    to[i] = limbs[i] << bits | carry;
    carry = bits ? limbs[i] >> (64 - bits) : 0;
  }
  return carry;
}

void ShiftDown(Room to, Limbs limbs, int bits) {
  for (size_t i = 0; i < limbs.size(); ++i) {
    to[i] = limbs[i] >> bits | (bits && i + 1 < limbs.size() ? limbs[i + 1] << (64 - bits) : 0);
  }
}

/// Takes `divisor` from `window`, which is a limb longer, as often as it goes. The divisor's highest bit is set.
Limb DivideStep(Room window, Limbs divisor) {
  const size_t size = divisor.size();
  const uint128_t top = uint128_t{window[size]} << 64 | window[size - 1];
  Limb guess = window[size] >= divisor.back() ? ~Limb{0} : static_cast<Limb>(top / divisor.back());
  Limb borrow = 0;
  for (size_t i = 0; i < size; ++i) {
    const uint128_t part = uint128_t{divisor[i]} * guess + borrow;
    borrow = static_cast<Limb>(part >> 64) + (window[i] < static_cast<Limb>(part));
    window[i] -= static_cast<Limb>(part);
  }
  // The guess is too high by two at most, and then the window is negative.
  for (window[size] -= borrow; window[size] != 0; --guess) AddTo(window, divisor);
  return guess;
}

int32_t Compare(ArrayObject* left, ArrayObject* right) {
  const Limbs a = Of(left), b = Of(right);
  const auto order =
      a.size() != b.size() ? a.size() <=> b.size()
                           : std::lexicographical_compare_three_way(a.rbegin(), a.rend(), b.rbegin(), b.rend());
  return order < 0 ? -1 : order > 0;
}

template <auto Operation>
ArrayObject* Combine(Thread& thread, ArrayObject* left, ArrayObject* right) {
  const Limbs a = Of(left), b = Of(right);
  const Room result = Workspace(std::max(a.size(), b.size()) + 1);
  std::ranges::copy(a, result.begin());
  Operation(result, b);
  return Store(thread, left, result);
}

ArrayObject* Multiply(Thread& thread, ArrayObject* left, ArrayObject* right) {
  const Limbs a = Of(left), b = Of(right);
  const Room product = Workspace(a.size() + b.size());
  MultiplyInto(product, a, b);
  return Store(thread, left, product);
}

/// `remainder` is a local of the caller's.
ArrayObject* Divide(Thread& thread, ArrayObject* left, ArrayObject* right, ArrayObject** remainder) {
  const Limbs a = Of(left), b = Of(right);
  if (b.empty()) throw ArgumentException("The divisor is zero.");
  *remainder = left;
  if (a.size() < b.size()) return Store(thread, left, {});
  const Room room = Workspace(2 * a.size() + 2);
  const Room rest = room.first(a.size() + 1), divisor = room.subspan(rest.size(), b.size());
  const Room quotient = room.last(a.size() - b.size() + 1);
  const int shift = std::countl_zero(b.back());
  ShiftUp(divisor, b, shift);
  rest.back() = ShiftUp(rest, a, shift);
  for (size_t i = quotient.size(); i-- > 0;) quotient[i] = DivideStep(rest.subspan(i, b.size() + 1), divisor);
  ShiftDown(divisor, rest.first(b.size()), shift);
  *remainder = Store(thread, left, divisor);
  return Store(thread, left, quotient);
}

/// Down where `bits` is negative.
ArrayObject* Shift(Thread& thread, ArrayObject* value, int64_t bits) {
  const Limbs limbs = Of(value);
  const uint64_t distance = bits < 0 ? 0 - static_cast<uint64_t>(bits) : static_cast<uint64_t>(bits);
  const size_t whole = distance / 64;
  const auto part = static_cast<int>(distance % 64);
  if (limbs.empty() || (bits < 0 && whole >= limbs.size())) return Store(thread, value, {});
  const Room result = Workspace(bits < 0 ? limbs.size() - whole : limbs.size() + whole + 1);
  if (bits < 0) ShiftDown(result, limbs.subspan(whole), part);
  else result.back() = ShiftUp(result.subspan(whole), limbs, part);
  return Store(thread, value, result);
}

const Natives magnitudes("System.Numerics.Magnitude",
                         {{"Compare", Native<Compare>},
                          {"Add", Native<Combine<AddTo>>},
                          {"Subtract", Native<Combine<TakeFrom>>},
                          {"Multiply", Native<Multiply>},
                          {"Divide", Native<Divide>},
                          {"Shift", Native<Shift>}});

}  // namespace
}  // namespace Engine::Hot
