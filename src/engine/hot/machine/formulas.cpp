// Instructions for several operations that programs often write in one expression.

#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

using enum Op;

// A product that is an operand itself, so that it can be nested in a larger tree.
template <class A, class B>
using Product = Calculated<Multiply, A, B>;

// Fields and items are listed by hand, in a few pairings only, because every product here is
// multiplied by the leaves and operations of `kPolynomials`.
template <class T>
constexpr auto kProducts =
    Each<Product>(kVariables<T>, kPlain<T>) +
    List<Product<Accumulator<T>, Accumulator<T>>, Product<Field<T>, Register<T>>, Product<Field<T>, Field<T>>,
         Product<Item<T>, Register<T>>, Product<Item<T>, Item<T>>>();

// Two registers, which needn't be the same one. Sums of two products take both from this single
// form, or the combinations would multiply.
template <class T>
constexpr auto kSquares = List<Product<Register<T>, Register<T>>>();

/// `a + b * c`, `a * b - c`, `a * b + c * d`, `(a + b) * c`, `a + b + c`
template <class T>
constexpr auto kPolynomials =
    Each<Binary>(kOperations<T, Add, Subtract>, kProducts<T>, kLeaves<T>) +
    Each<Binary>(kOperations<T, Subtract>, kVariables<T>, kProducts<T>) +
    Each<Binary>(kOperations<T, Add, Subtract>, kSquares<T>, kSquares<T>) +
    Each<Binary>(kOperations<T, Add, Multiply>, Each<Binary>(kOperations<T, Add, Subtract>, kVariables<T>, kPlain<T>),
                 kPlain<T>) +
    Each<Binary>(kOperations<T, Multiply>, Each<Product>(kVariables<T>, kPlain<T>), List<Register<T>>());

// The right shift comes in both kinds: 0x80000000 >> 4 is 0x08000000 for the unsigned type and
// 0xF8000000 for the signed one. A left shift gives the same bits for both.
template <class T>
constexpr auto kShifted =
    Each<Binary>(kOperations<T, ShiftLeft, ShiftRight> + kOperations<std::make_signed_t<T>, ShiftRight>, kVariables<T>,
                 List<Constant<uint32_t>>());

/// `a ^ a << 13`, `a >> 8 & 255`, `(a + b) & mask`
template <class T>
constexpr auto kBits =
    Each<Binary>(kOperations<T, Or, Xor>, kShifted<T>, kVariables<T>) +
    Each<Binary>(kOperations<T, And>, kShifted<T> + Each<Binary>(kOperations<T, Add, Xor>, kVariables<T>, kPlain<T>),
                 List<Constant<T>>());

// Adds a 32-bit variable, extended with its sign, to a 64-bit register.
constexpr auto kWideSums = Each<Binary>(kOperations<Word, Add>, List<Register<Word>>(),
                                        Each<Unary>(List<Conversion<int32_t, int64_t>>(), kVariables<uint32_t>));

// The unsigned forms serve signed arithmetic too, as the low 32 bits agree: -1 * 3 + 5 is
// 0xFFFFFFFF * 3 = 0xFFFFFFFD, plus 5 gives 2.
const Catalog formulas(Each<Assign>(kPolynomials<uint32_t> + kBits<uint32_t>), Each<Assign>(kBits<Word> + kWideSums),
                       Each<Assign>(kPolynomials<float>), Each<Assign>(kPolynomials<double>));

}  // namespace
}  // namespace Engine::Hot::Threaded
