// Instructions that bring a value or an address into a register.

#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

// What an index may be besides a plain leaf: an index plus a constant, the sum of two, or a field.
constexpr auto kNeighbours =
    List<Calculated<Op::Add, Integer, Constant<uint32_t>>, Calculated<Op::Add, Integer, Integer>, Field<uint32_t>>();

// Loads of elements with such an index, as in `a[i + 1]`, take the array only from a register or a
// field.
template <class T>
constexpr auto kLoads = Each<Assign>(Each<Load>(
    List<T>(), kAddresses<T> + Each<Sized<sizeof(T)>::template Element>(List<Reference, Field<Word>>(), kNeighbours)));

// Of these forms only the one with `Exactly` compares the array's element class before it gives an
// address.
constexpr auto kPlaces =
    List<InFrame, Grid<Reference, Integer, Integer>, Strided<Exactly<Reference>, Integer>>() +
    Each<Member>(kVariables<Word> + List<Field<Word>>()) +
    Each<Strided>(kVariables<Word> + List<Field<Word>>(), kLeaves<uint32_t>);

const Catalog loads(Each<Assign>(kLeaves<uint32_t> + kLeaves<Word> + kLeaves<float> + kLeaves<double> + kPlaces),
                    kLoads<int8_t>, kLoads<uint8_t>, kLoads<int16_t>, kLoads<uint16_t>, kLoads<uint32_t>, kLoads<Word>,
                    kLoads<float>, kLoads<double>);

}  // namespace
}  // namespace Engine::Hot::Threaded
