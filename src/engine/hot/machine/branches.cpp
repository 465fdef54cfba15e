// Instructions that compare, and mostly jump.

#include "engine/hot/machine/operations.h"

namespace Engine::Hot::Threaded {
namespace {

using enum Cil::Relation;

template <class Condition>
struct Branch {
  static constexpr Shape kShape = ShapeOf<Condition>(Head(Op::JumpIf));
  HOT_INLINE static bool Run(Cpu& cpu) {
    uint32_t holds;
    if (!Condition::Get(cpu, holds)) return false;
    const Pc target = cpu.Take<Pc>();
    return !holds || cpu.Jump(target);
  }
};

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
    kOrders<std::make_signed_t<T>> + List<Test<NotEqual, T>>(),
    Each<Keep>(Each<Binary>(kOperations<T, Op::Add>, List<Register<T>>(), kPlain<T>)), kPlain<T> + List<Field<T>>());

constexpr auto kFlags = Each<Binary>(
    kEqualities<uint32_t>,
    List<Field<uint8_t>, Item<uint8_t>, Item<uint16_t>, Static<uint32_t>>() +
        Each<Binary>(kOperations<uint32_t, Op::And>, kVariables<uint32_t>, kPlain<uint32_t>),
    kPlain<uint32_t>);

const Catalog branches(Comparisons<uint32_t>(kWhole<uint32_t>), Comparisons<Word>(kWhole<Word>),
                       Comparisons<float>(kReal<float>), Comparisons<double>(kReal<double>),
                       Each<Branch>(kLoops<uint32_t> + kLoops<Word> + kFlags + kOdd<float> + kOdd<double>),
                       Each<Assign>(kOdd<float> + kOdd<double>));

}  // namespace
}  // namespace Engine::Hot::Threaded
