// Instructions that write a number or a reference to memory.

#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

using enum Op;

// Places reached straight from a reference in a register. The list is short because it is combined
// with many values and operators below.
template <class T>
constexpr List<Member<Reference>, typename Sized<sizeof(T)>::template Element<Reference, Integer>> kNear;

// The selector loads a reference by its held kind but stores it as Object, so for a pointer the
// fetched value is a Word while Put keeps T.
template <class T>
constexpr auto kStores = Each<Put>(List<T>(), kLeaves<Held<T>>, kAddresses<T>) +
                         Each<Put>(List<T>(), kFetched<std::conditional_t<std::is_pointer_v<T>, Word, T>>, kNear<T>);

// The right side of updates such as x.f += a * b.
template <class T>
constexpr auto kProducts = Each<Binary>(kOperations<T, Multiply>, kVariables<T> + List<Field<T>>(), kPlain<T>);

// The Keep form serves a stored result that is also needed later. Constant addresses come from
// members of known objects.
template <class T>
constexpr auto kCalculating =
    Each<Put>(List<T>(), Each<Binary>(kOperations<T, Add, Subtract, Multiply>, kVariables<T>, kLeaves<T>), kNear<T>) +
    Each<Put>(List<T>(), Each<Keep>(Each<Binary>(kOperations<T, Add, Subtract>, kVariables<T>, kLeaves<T>)),
              List<Member<Reference>>()) +
    Each<Update>(kOperations<T, Add, Subtract, Multiply>, kNear<T> + List<Member<Accumulator<Word>>, Constant<Word>>(),
                 kPlain<T>) +
    Each<Update>(kOperations<T, Add, Subtract>, List<Member<Reference>>(), kProducts<T> + List<Field<T>>());

constexpr auto kFitting = Each<Fitting>(kVariables<Word> + List<Field<Word>>());
// The value is always a plain register, because the selector gives up when the tested value is a
// constant or was calculated in the same run.
constexpr auto kChecked = Each<Put>(
    List<Object*>(), List<Reference>(),
    Each<Sized<sizeof(Word)>::Element>(kFitting, kLeaves<uint32_t>) +
        List<Grid<Fitting<Reference>, Integer, Integer>>());

const Catalog stores(kStores<uint8_t>, kStores<uint16_t>, kStores<uint32_t>, kStores<Word>, kStores<float>,
                     kStores<double>, kStores<Object*>, kChecked, kCalculating<uint32_t>, kCalculating<Word>,
                     kCalculating<float>, kCalculating<double>);

}  // namespace
}  // namespace Engine::Hot::Threaded
