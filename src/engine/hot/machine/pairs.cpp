// Instructions that are so short and so common that a dispatch would be much of their cost, two at a time.

#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

using enum Cil::Relation;

using Number = Constant<uint32_t>;
using Increased = Calculated<Op::Add, Integer, Number>;

constexpr auto kMoves =
    Each<Assign>(kLeaves<uint32_t> + kLeaves<Word> + kPlain<double> + kPlain<float> +
                 List<Increased, InFrame, Field<uint32_t>, Field<Word>, Field<double>, Field<float>>());

constexpr auto kJumps =
    List<Goto>() + Each<Branch>(Each<Binary>(List<Test<Less, int32_t>, Test<LessOrEqual, int32_t>>(),
                                             List<Keep<Increased>>(), kPlain<uint32_t>));

template <class T>
constexpr auto kFieldStores = Each<Put>(List<T>(), kLeaves<Held<T>>, List<Member<Reference>>());
template <class T>
constexpr auto kItemStores =
    Each<Put>(List<T>(), kLeaves<Held<T>>, List<typename Sized<sizeof(T)>::template Element<Reference, Integer>>());

constexpr auto kStores = kFieldStores<uint32_t> + kFieldStores<Object*> + kFieldStores<double> + kFieldStores<float> +
                         kItemStores<uint8_t> + kItemStores<uint32_t> + kItemStores<double>;
constexpr auto kPlainFieldStores = Each<Put>(List<uint32_t>(), kPlain<uint32_t>, List<Member<Reference>>()) +
                                   Each<Put>(List<Object*>(), kPlain<Word>, List<Member<Reference>>());

/// What a list's indexer does: the test of the size, and the access to the array in a field.
constexpr auto kSizeTests =
    Each<Branch>(Each<Binary>(List<Test<LessOrEqual, uint32_t>>(), List<Field<uint32_t>>(), kVariables<uint32_t>));
template <class T>
constexpr auto kListPlaces = Each<Sized<sizeof(T)>::template Element>(List<Field<Word>>(), kVariables<uint32_t>);
template <class... T>
constexpr auto kListAccesses =
    ((Each<Assign>(Each<Load>(List<T>(), kListPlaces<T>)) + Each<Put>(List<T>(), kLeaves<T>, kListPlaces<T>)) + ...);

const Catalog pairs(Each<Then>(kSizeTests, kListAccesses<uint32_t, Word, float, double>),
                    Each<Then>(kMoves, kMoves + kJumps),
                    Each<Then>(kStores, kJumps + List<ReturnNothing, Assign<Increased>>()),
                    Each<Then>(kFieldStores<uint32_t> + kFieldStores<Object*>, kPlainFieldStores));

}  // namespace
}  // namespace Engine::Hot::Threaded
