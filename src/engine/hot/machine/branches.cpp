// Instructions that compare, and mostly jump.

#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

using enum Cil::Relation;

template <class T, bool isUnordered = false>
constexpr List<Test<Less, T, isUnordered>, Test<LessOrEqual, T, isUnordered>, Test<Greater, T, isUnordered>,
               Test<GreaterOrEqual, T, isUnordered>>
    kOrders;
template <class T>
constexpr List<Test<Equal, T>, Test<NotEqual, T, std::is_floating_point_v<T>>> kEqualities;

template <class T>
constexpr auto kWhole = kEqualities<T> + kOrders<T> + kOrders<std::make_signed_t<T>>;
template <class T>
constexpr auto kReal = kEqualities<T> + kOrders<T> + kOrders<T, true>;

/// All that `tests` can be asked for; the selector turns a comparison round where that helps.
template <class T>
constexpr auto Comparisons(auto tests) {
  return Each<Branch>(Each<Binary>(tests, kVariables<T> + kFetched<T>, kLeaves<T>) +
                      Each<Binary>(tests, List<Field<T>>(), List<Field<T>>())) +
         Each<Assign>(Each<Binary>(tests, kVariables<T>, kPlain<T>));
}

template <class T>
constexpr auto kOdd =
    Each<Binary>(List<Test<Equal, T, true>, Test<NotEqual, T>>(), List<Register<T>>(), List<Register<T>>());

/// The end of a loop: `(i += step) < limit`.
template <class T>
constexpr auto kLoops = Each<Binary>(
    kOrders<std::make_signed_t<T>> + kEqualities<T>,
    Each<Keep>(Each<Binary>(kOperations<T, Op::Add>, List<Register<T>>(), kPlain<T>)), kPlain<T> + List<Field<T>>());

constexpr auto kFlags = Each<Binary>(
    kEqualities<uint32_t>,
    List<Field<uint8_t>, Item<uint8_t>, Item<uint16_t>, Static<uint32_t>>() +
        Each<Binary>(kOperations<uint32_t, Op::And>, kVariables<uint32_t>, kPlain<uint32_t>),
    kPlain<uint32_t>);

/// What was just loaded and is needed again, and sums.
constexpr auto kOnResults =
    Each<Binary>(kWhole<uint32_t>, Each<Keep>(kFetched<uint32_t>), kPlain<uint32_t>) +
    Each<Binary>(kEqualities<Word>, Each<Keep>(kFetched<Word>), kPlain<Word>) +
    Each<Binary>(kEqualities<uint32_t> + kOrders<int32_t>,
                 Each<Binary>(kOperations<uint32_t, Op::Add, Op::Subtract>, List<Integer>(), List<Integer>()) +
                     List<Calculated<Op::Add, Integer, Constant<uint32_t>>, Item<uint32_t, Field<Word>>>(),
                 kLeaves<uint32_t>);

const Catalog branches(List<Goto>(), Each<Branch>(kOnResults), Comparisons<uint32_t>(kWhole<uint32_t>),
                       Comparisons<Word>(kWhole<Word>), Comparisons<float>(kReal<float>),
                       Comparisons<double>(kReal<double>),
                       Each<Branch>(kLoops<uint32_t> + kLoops<Word> + kFlags + kOdd<float> + kOdd<double>),
                       Each<Assign>(kOdd<float> + kOdd<double>));

}  // namespace
}  // namespace Engine::Hot::Threaded
