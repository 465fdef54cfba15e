// Instructions that put the result of one operation into a register.

#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

using enum Op;

template <class T>
constexpr auto kLeft = kVariables<T> + kFetched<T>;
template <class T>
constexpr auto kRight = kLeaves<T> + kFetched<T>;

// Add and Multiply give the same when their operands change places, so the left side makes do with
// kLeft. Subtract doesn't, so both of its sides take kRight.
template <class T>
constexpr auto kCommon = Each<Binary>(kOperations<T, Add, Multiply>, kLeft<T>, kRight<T>) +
                         Each<Binary>(kOperations<T, Subtract>, kRight<T>, kRight<T>);

// Real numbers have no unsigned variant, so their division stands here and not in kBySign. A
// remainder takes its left side only from a register.
template <class T>
constexpr auto kReal =
    kCommon<T> + Each<Binary>(kOperations<T, Divide>, kLeaves<T> + List<Field<T>>(), kLeaves<T> + List<Field<T>>()) +
    Each<Binary>(kOperations<T, Remainder>, List<Register<T>>(), kPlain<T>) +
    Each<Unary>(List<Function<Negate, T>, Function<SquareRoot, T>, Function<Absolute, T>, Function<Floor, T>,
                     Function<CheckFinite, T>>(),
                kVariables<T>);

/// What is different for signed and unsigned numbers.
template <class T, class H = Held<T>>
constexpr auto kBySign =
    Each<Binary>(kOperations<T, Divide, Remainder>, kVariables<H>, kPlain<H> + List<Field<H>>()) +
    Each<Binary>(kOperations<T, ShiftRight>, kVariables<H> + List<Field<H>>(), kLeaves<uint32_t>) +
    Each<Binary>(List<Operation<Add, T, true>, Operation<Subtract, T, true>, Operation<Multiply, T, true>>(),
                 List<Register<H>>(), kPlain<H>);

// With two's complement, the operations listed here directly give the same bits for signed and
// unsigned numbers, so T serves both. Those of kBySign can differ: 0xFFFFFFFE / 2 is 0x7FFFFFFF
// unsigned, but -1 signed.
template <class T>
constexpr auto kWhole =
    kCommon<T> + kBySign<T> + kBySign<std::make_signed_t<T>> +
    Each<Binary>(kOperations<T, And, Or, Xor>, kLeft<T>, kLeaves<T>) +
    Each<Binary>(kOperations<T, ShiftLeft>, kLeaves<T>, kLeaves<uint32_t>) +
    Each<Unary>(List<Function<Negate, T>, Function<Not, T>>(), kVariables<T>);

template <class T>
constexpr auto kByConstant = Each<Division<Divide, T>::template ByConstant>(kVariables<Held<T>>) +
                             Each<Division<Remainder, T>::template ByConstant>(kVariables<Held<T>>);

// The lists are constexpr and therefore ready when this object is built during static
// initialization. Division by a constant has no list for uint64_t.
const Catalog arithmetic(Each<Assign>(kWhole<uint32_t>), Each<Assign>(kWhole<Word>), Each<Assign>(kReal<float>),
                         Each<Assign>(kReal<double>),
                         Each<Assign>(kByConstant<int32_t> + kByConstant<uint32_t> + kByConstant<int64_t>));

}  // namespace
}  // namespace Engine::Hot::Threaded
