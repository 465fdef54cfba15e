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

const Catalog pairs(Each<Then>(kMoves, kMoves + kJumps),
                    Each<Then>(kStores, kJumps + List<ReturnNothing, Assign<Increased>>()),
                    Each<Then>(kFieldStores<uint32_t> + kFieldStores<Object*>, kPlainFieldStores));

}  // namespace
}  // namespace Engine::Hot::Threaded
