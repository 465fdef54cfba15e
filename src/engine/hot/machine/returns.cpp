// Instructions that return a number or a reference.

#include "engine/hot/machine/operations.h"

namespace Engine::Hot::Threaded {
namespace {

template <class Value>
struct Return {
  static constexpr Shape kShape = ShapeOf<Value>(Head(Op::Return));
  HOT_INLINE static bool Run(Cpu& cpu) {
    typename Value::Type value;
    if (!Value::Get(cpu, value)) return false;
    cpu.Yield(cpu.Leave(), value);
    return true;
  }
};

struct ReturnNothing {
  static constexpr Shape kShape = Head(Op::Return);
  HOT_INLINE static bool Run(Cpu& cpu) {
    cpu.Leave();
    return true;
  }
};

template <class T>
constexpr auto kReturns =
    Each<Return>(kLeaves<T> + List<Field<T>>() +
                 Each<Binary>(kOperations<T, Op::Add, Op::Subtract, Op::Multiply>, kVariables<T>, kLeaves<T>));

const Catalog returns(List<ReturnNothing>(), kReturns<uint32_t>, kReturns<Word>, kReturns<float>, kReturns<double>);

}  // namespace
}  // namespace Engine::Hot::Threaded
